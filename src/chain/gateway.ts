import { call, routerFieldOf, ServerError, settings, type Answer } from '@/api'
import { pages } from '@/platform'
import { addressOf, chainPageAddress, segmentOf, type ChainService } from './addresses'

interface Envelope {
  code?: number | string
  /** The result as a word; some answers have nothing else. */
  httpStatus?: string
  message?: string
  /** The error of a layer in front of the gateway. */
  error?: unknown
  data?: { isError?: boolean; message?: string }
}

export interface ChainAnswer<T> {
  data: Answer<T>
  message: string
}

/**
 * Only the gateway's own success code, or its word "OK", counts. With `mayLackCode` an answer without both counts, too.
 * Otherwise the outcome is unknown without a code.
 */
function opened<T>(reply: Envelope, service: ChainService, { isExact, mayLackCode }: Asking): ChainAnswer<T> {
  const isBare = !!mayLackCode && typeof reply === 'object' && !!reply && !reply.httpStatus && !reply.error
  const code = reply?.code ?? (isBare || reply?.httpStatus === 'OK' ? 200 : undefined)
  if ((isExact ? code : Number(code)) !== 200 || reply.data?.isError) {
    throw new ServerError(
      reply?.data?.message ||
        reply?.message ||
        (service === 'accounts' || service === 'receipts' ? '操作失败,请稍后重试' : '系统错误,请稍后重试'),
      reply,
      code === undefined ? 'unknown' : 'refused',
    )
  }
  return { data: reply.data as Answer<T>, message: reply.message ?? '' }
}

type Method = 'get' | 'post' | 'put' | 'delete'
type Options = NonNullable<Parameters<typeof call.post>[3]>
interface Asking {
  signal?: AbortSignal
  quiet?: boolean
  timeout?: number
  /** The answer has thousands of rows, and is parsed in pieces. */
  long?: boolean
  /** Without a network the last answer is used. */
  lastKnown?: boolean | object
  /** The "Router" header, where no field sets it. */
  router?: string
  /** Requires the success code as a number: a text doesn't count. */
  isExact?: boolean
  /** For a few queries whose answers lack the gateway's code. Never for requests that change anything. */
  mayLackCode?: boolean
}

async function ask<T>(
  service: ChainService,
  method: Method,
  path: string,
  fields: unknown,
  { isExact, mayLackCode, ...options }: Options & Asking = {},
) {
  try {
    return opened<T>(
      await call[method]<Envelope>(addressOf(service), path, fields as object, {
        ...(options as object),
        unwrap: 'body',
      }),
      service,
      { isExact, mayLackCode },
    )
  } catch (error) {
    // The gateway has a separate field for the reason.
    const { message } = ((error as ServerError).details ?? {}) as Envelope
    throw message && error instanceof ServerError ? new ServerError(message, error.details, error.outcome) : error
  }
}

/** Fields named `customerIds` and `messagecode` are also sent as headers, which the gateway needs to check the code. */
export const chain = (service: ChainService) => ({
  get: <T>(path: string, fields: object, options?: Asking) => ask<T>(service, 'get', path, fields, options),
  post: <T>(path: string, fields: object, options?: Asking) => ask<T>(service, 'post', path, fields, options),
  delete: <T>(path: string, fields: object) => ask<T>(service, 'delete', path, fields),

  /** The user's rights on one of the chain's own pages. */
  rights: (url: string) =>
    call.get<Partial<Record<string, boolean>>>(
      `${settings.chainGateway}/${segmentOf(service)}` as `http${string}`,
      '/basicdata/api/services/app/ModuleManagement/GetButtonPermission',
      { url },
    ),
})

export const chainEmployees = <T>(question: object) =>
  call.post<T>(addressOf('employees'), '/EmployeeManagement/GetAll', question, { quiet: true })

/** Opens one of the chain's own web pages: `openChainPage('retailData', { role: 1 })`. */
export const openChainPage = (...page: Parameters<typeof chainPageAddress>) => pages.openOwn(chainPageAddress(...page))

/** The chain's own documents, by their names in the gateway and the menu. */
export type ChainDocument =
  | 'ShopDecorateApplyForm'
  | 'ShopDecoratePlanForm'
  | 'ShopDecorateAcceptanceForm'
  | 'PreOpeningShop'
  | 'goodsProductApprove'

/**
 * Requests for one kind of the chain's documents: `chainDocuments('PreOpeningShop').post('/bas/pre/shop/query', …)`. The kind is
 * sent in a header, and usually also in a field.
 */
export function chainDocuments(document: ChainDocument) {
  const flag = routerFieldOf(document)
  // An application for goods is sent without that field.
  const isBare = document === 'goodsProductApprove'
  const flagged = (fields: unknown) =>
    isBare ? { [flag]: true, list: fields } : { ...(fields as object), [flag]: true }
  const send = <T>(method: Method, path: string, fields: unknown, options?: Options) =>
    ask<T>('goods', method, path, fields, options)
  return {
    get: <T>(path: string, fields: object = {}) => send<T>('get', path, isBare ? fields : flagged(fields)),
    post: <T>(path: string, fields: unknown, { signal }: { signal?: AbortSignal } = {}) =>
      send<T>('post', path, flagged(fields), { signal }),
    put: <T>(path: string, fields: unknown) => send<T>('put', path, flagged(fields), { bareToken: isBare }),
    delete: <T>(path: string, fields: object) =>
      send<T>('delete', path, fields, { inBody: true, router: document, bareToken: isBare }),
  }
}

/** The ERP's basic data in the installation that the chain's documents refer to: brands, units, areas. */
export const chainBasicData = <T>(method: string, fields?: object) =>
  call.get<T>(addressOf('basicData'), `/${method}`, fields)

/** The ERP's master data for the chain's dashboards, always from the real installation. */
export const chainMasterData = {
  get: <T>(method: string, fields: object) =>
    call.get<T>(addressOf('masterData'), `/${method}`, fields, { quiet: true }),
  post: <T>(method: string, fields: object) =>
    call.post<T>(addressOf('masterData'), `/${method}`, fields, { quiet: true }),
}
