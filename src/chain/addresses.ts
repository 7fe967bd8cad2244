import { pictureUrl, ServerError, settings } from '@/api'
import { pageAddress } from '@/platform'
import { kept } from '@/store'

/**
 * Which of the chain's installations a service uses. fixed: the real one. tenant: the tenant's. marked: an older rule, which
 * uses the trial one unless the address names the real one.
 */
const ways = {
  fixed: () => 'prod',
  tenant: (baseIP: string) => (baseIP.includes('uat') ? 'uat' : 'prod'),
  marked: (baseIP: string) => (baseIP.includes('prod') ? 'prod' : 'uat'),
}

const methods = '/api/services/app'
const basicData = `/extend/basicdata${methods}`
const warehouse = '/mid/dw/data/api/project/'
const services = {
  accounts: ['marked', basicData],
  goods: ['tenant', basicData],
  basicData: ['tenant', `/basicdata${methods}`],
  /** `basicData`, always of the real installation. */
  masterData: ['fixed', `/basicdata${methods}`],
  /** The managers of each store: the same service, on the gateway's own host. */
  employees: ['fixed', `/basicdata${methods}`],
  /** The customers for whom a user acts, as the dashboards need them. */
  contacts: ['fixed', basicData],
  images: ['tenant', `/image${methods}`],
  /** The data warehouse. Some parts are the same for all tenants. */
  warehouse: ['fixed', warehouse],
  tenantsWarehouse: ['tenant', warehouse],
  /** The home pages of each user. */
  home: ['marked', basicData],
  /** The menus of the service square, and the partners' tokens. */
  owner: ['tenant', `/extend/owner${methods}`],
  /** The clerks' commissions. */
  commissions: ['tenant', `/extend/sc${methods}`],
  /** The people who are responsible for each of the chain's functions. */
  functions: ['fixed', '/nest/api'],
  /** Deliveries that customers confirm: a separate program with an address of its own. */
  receipts: ['fixed', ''],
  /** How the shops are run. */
  settings: ['fixed', basicData],
} satisfies Record<string, [way: keyof typeof ways, path: string]>
export type ChainService = keyof typeof services

const baseIP = () => kept.apiUrl.get()?.baseIP ?? ''
export const segmentOf = (service: ChainService) => ways[services[service][0] as keyof typeof ways](baseIP())
/** Whether the tenant uses the trial installation, whose documents have other numbers. */
export const isTrial = () => ways.tenant(baseIP()) === 'uat'

const host = (service?: ChainService) => (service !== 'employees' && settings.chainExtension) || settings.chainGateway
export function addressOf(service: ChainService) {
  if (service !== 'receipts') return `${host(service)}/${segmentOf(service)}${services[service][1]}` as `http${string}`
  if (!settings.receiptService) throw new ServerError('没有配置收货确认服务')
  return settings.receiptService as `http${string}`
}

/** The parameters that the chain's web pages may get, beside the user's. */
type PageFields = Partial<
  Record<
    | 'role'
    | 'ouId'
    | 'userId'
    | 'ouName'
    | 'userName'
    | 'userCode'
    | 'custId'
    | 'ymonth'
    | 'contactCode'
    | 'customerId'
    | 'areaId'
    | 'fromAppPage'
    | 'source',
    string | number
  >
>
const ownPages = () => settings.h5Address || `${host()}/prod/h5Extend/`
/** Whether an address belongs to the chain's own web pages. */
export const isChainPage = (address: string) => address.includes(ownPages())
/** The address of one of the chain's own web pages, such as "retailData". It always belongs to the real installation. */
export const chainPageAddress = (page: string, fields: PageFields = {}) =>
  pageAddress('/pages/h5Entry/h5Entry', { src: `${ownPages()}#/${page}`, ...fields })

/** The address of one document. The id comes from the page's address, so only a number is accepted. */
export function withId(path: string, id: number | string) {
  if (!/^\d+$/.test(String(id))) throw new ServerError('单据不存在')
  return `${path}/${id}`
}

/** The address of a picture in the chain's documents. */
export function chainPictureUrl(path: string) {
  const host = isTrial() ? settings.chainTrialPictures : settings.chainPictures
  return host && !/^https?:/.test(path) ? `${host}/${path}` : pictureUrl(path)
}
