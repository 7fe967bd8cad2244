/**
 * The chain's own gateway, beside the ERP: wholesale accounts, applications and the store terminal live there.
 * `chain('accounts').post('/customer/send/phone/code', …)` gives what the gateway has found, and its words.
 */
import { call, ServerError, settings } from '@/api'
import { kept } from '@/store'

const ofTenant = (baseIP: string) => (baseIP.includes('uat') ? 'uat' : 'prod')
/** Which of the chain's installations a tenant belongs to. Its older services take the trial one for whoever says nothing. */
const segments = {
  accounts: (baseIP: string) => (baseIP.includes('prod') ? 'prod' : 'uat'),
  goods: ofTenant,
  /** The data warehouse. Some of it is the same for all tenants. */
  warehouse: () => 'prod',
  tenantsWarehouse: ofTenant,
}
export type ChainService = keyof typeof segments
const services = '/extend/basicdata/api/services/app'
const paths: Partial<Record<ChainService, string>> = { warehouse: '/mid/dw/data/api/project/', tenantsWarehouse: '/mid/dw/data/api/project/' }

interface Envelope<T> {
  code?: number | string
  message?: string
  data?: T & { isError?: boolean; message?: string }
}

export interface ChainAnswer<T> {
  data: T
  message: string
}

function opened<T>(reply: Envelope<T>): ChainAnswer<T> {
  if (Number(reply?.code) !== 200 || reply.data?.isError) throw new ServerError(reply?.data?.message || reply?.message || '操作失败,请稍后重试', reply)
  return { data: reply.data as T, message: reply.message ?? '' }
}

type Method = 'get' | 'post' | 'delete'

async function ask<T>(service: ChainService, method: Method, path: string, fields: object, signal?: AbortSignal) {
  const host = `${settings.chainGateway}/${segments[service](kept.apiUrl.get()?.baseIP ?? '')}`
  try {
    return opened(await call[method]<Envelope<T>>(`${host}${paths[service] ?? services}` as `http${string}`, path, fields, { unwrap: 'body', signal }))
  } catch (error) {
    // The gateway says why in a place of its own.
    const { message } = ((error as ServerError).details ?? {}) as Envelope<T>
    throw message && error instanceof ServerError ? new ServerError(message, error.details, error.outcome) : error
  }
}

/** Fields named `customerIds` and `messagecode` also go out as headers, by which the gateway knows whose code it was. */
export const chain = (service: ChainService) => ({
  get: <T>(path: string, fields: object) => ask<T>(service, 'get', path, fields),
  post: <T>(path: string, fields: object, { signal }: { signal?: AbortSignal } = {}) => ask<T>(service, 'post', path, fields, signal),
  delete: <T>(path: string, fields: object) => ask<T>(service, 'delete', path, fields),

  /** What the user may do on a page of the chain's own. */
  rights: (url: string) =>
    call.get<Partial<Record<string, boolean>>>(
      `${settings.chainGateway}/${segments[service](kept.apiUrl.get()?.baseIP ?? '')}` as `http${string}`,
      '/basicdata/api/services/app/ModuleManagement/GetButtonPermission', { url },
    ),
})
