import { kept, type Environment } from '@/store'
import { settings } from './settings'

/** The path of each service behind the tenant's gateway. */
const prefixes = {
  basicPort: '/basicdata',
  inventoryPort: '/invenhub',
  mPlan: '/mplan',
  invrePort: '/invreport',
  omsPort: '/oms',
  crmPort: '/crm',
  mcOuPrice: '/market',
  dataPlatformPort: '/datapf',
  retailPort: '/retail',
  pay: '/pay',
  arap: '/arap',
  messagePort: '/msg',
  audit: '/audit',
  retailreport: '/retailreport',
  settlementPort: '/settleaccount',
  report: '/report',
  auv: '/auv',
  scre: '/scrpt',
  sale: '/sale',
  storeterminal: '/st',
  scm: '/scm',
  scmrpt: '/scmrpt',
  elecinvoice: '/ei',
  logPort: '/log',
} as const

export type ServicePrefix = keyof typeof prefixes | 'image' | 'wx' | 'tpf'

function configOf({ baseIP, loginIP, pictrueIP, GrossMarginIP, version, iosUpdate }: Environment = {}) {
  return {
    base: {
      ...prefixes,
      grossMarginIp: GrossMarginIP || settings.grossMarginIp,
      ip: baseIP,
      crmIP: baseIP,
      pictrueIP,
      loginIP,
      image: `${baseIP}/image`,
      wx: `${baseIP}/ewms`,
      tpf: `${baseIP}/tpf`,
      originalAPPID: settings.originalAPPID,
      mall: kept.guiderMess.get()?.mallUrl,
    },
    CdnUrl: settings.CdnUrl,
    store_id: '390',
    ou_id: '9',
    group_id: '3',
    IsAudit: true,
    is_cloud_store: '0',
    version,
    iosUpdate,
  }
}

/** The tenant's addresses. Read for each request, since a sign-in may change the tenant. */
export function config(environment?: Environment) {
  if (environment) kept.apiUrl.set(environment)
  return configOf(environment ?? kept.apiUrl.get())
}

/** The address of a service's method: `serviceUrl('basicPort', 'OuManagement/Get')`. */
export function serviceUrl(service: ServicePrefix, method: string, environment = kept.apiUrl.get()) {
  const { base } = configOf(environment)
  const prefix = base[service]
  return `${prefix.startsWith('/') ? `${base.ip}${prefix}` : prefix}/api/services/app/${method}`
}

/** The address of a stored picture: complete addresses stay as they are, paths are on the picture host. */
export function pictureUrl(path: string | undefined, fallback = '') {
  if (!path) return fallback
  if (path.startsWith('http')) return path
  // A path contains the file's original name, such as "100%棉 #2.jpg".
  const name = path.replace(/^\//, '').replace(/%(?![\da-f]{2})/gi, '%25')
  return `${config().base.pictrueIP}/${name.replaceAll('#', '%23')}`
}

/** The address of a smaller version, where the installation has a service that makes them; else of the picture itself. */
export function smallPictureUrl(path: string | undefined) {
  const address = pictureUrl(path)
  return address && settings.imageProxy ? `${settings.imageProxy}?url=${encodeURIComponent(address)}` : address
}
