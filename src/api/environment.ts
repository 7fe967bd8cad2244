import { kept, type Environment } from '@/store'
import { settings } from './settings'

/** Each service answers under a path of its own behind the tenant's gateway. */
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

/** The tenant's addresses. Read anew for each request, since a sign-in may change the tenant. */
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

/** Where a stored picture can be seen: complete addresses stay, paths belong to the picture host. */
export function pictureUrl(path: string | undefined, fallback = '') {
  if (!path) return fallback
  if (path.startsWith('http')) return path
  // It holds the name of a file as somebody has written it: "100%棉 #2.jpg".
  const name = path.replace(/^\//, '').replace(/%(?![\da-f]{2})/gi, '%25')
  return `${config().base.pictrueIP}/${name.replaceAll('#', '%23')}`
}

/** Pictures may come by way of a service that makes them small; without one they come from where they lie. */
export function smallPictureUrl(path: string | undefined) {
  const address = pictureUrl(path)
  return address && settings.imageProxy ? `${settings.imageProxy}?url=${encodeURIComponent(address)}` : address
}
