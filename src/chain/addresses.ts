import { pictureUrl, ServerError, settings } from '@/api'
import { kept } from '@/store'

const ofTenant = (baseIP: string) => (baseIP.includes('uat') ? 'uat' : 'prod')
/** Which of the chain's installations a tenant belongs to. Its older services take the trial one for whoever says nothing. */
const segments = {
  accounts: (baseIP: string) => (baseIP.includes('prod') ? 'prod' : 'uat'),
  goods: ofTenant,
  basicData: ofTenant,
  images: ofTenant,
  /** The data warehouse. Some of it is the same for all tenants. */
  warehouse: () => 'prod',
  tenantsWarehouse: ofTenant,
}
export type ChainService = keyof typeof segments

const services = '/api/services/app'
const warehouse = '/mid/dw/data/api/project/'
const paths: Partial<Record<ChainService, string>> = { basicData: `/basicdata${services}`, images: `/image${services}`, warehouse, tenantsWarehouse: warehouse }

const baseIP = () => kept.apiUrl.get()?.baseIP ?? ''
export const segmentOf = (service: ChainService) => segments[service](baseIP())
/** The documents of the trial installation have numbers of their own. */
export const isTrial = () => ofTenant(baseIP()) === 'uat'

export const addressOf = (service: ChainService) => `${settings.chainGateway}/${segmentOf(service)}${paths[service] ?? `/extend/basicdata${services}`}` as `http${string}`

/** The address of one document. Its number comes from the page's own address, and nothing else may become part of this. */
export function withId(path: string, id: number | string) {
  if (!/^\d+$/.test(String(id))) throw new ServerError('单据不存在')
  return `${path}/${id}`
}

/** Where a picture of the chain's documents can be seen. */
export function chainPictureUrl(path: string) {
  const host = isTrial() ? settings.chainTrialPictures : settings.chainPictures
  return host && !/^https?:/.test(path) ? `${host}/${path}` : pictureUrl(path)
}
