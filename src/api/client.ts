import { toast, type HttpReply } from '@/platform'
import { clockFault } from './clockFault'
import { askerOf, refused, currentUserKey, type AskedBy } from './askers'
import { config } from './environment'
import { messageOf, serviceMessage, ReportedError, ServerError } from './errors'
import { reachable } from './hosts'
import { packText } from './packText'
import { timed } from './serverClock'
import { waitForSettings } from './settings'

export interface RequestOptions extends AskedBy {
  /** In ms. */
  timeout?: number
  signal?: AbortSignal
  /** Shows no message when the connection fails; the caller does, or works without the answer. */
  quiet?: boolean
  /** Called with the percentage of an upload that has been sent. */
  progress?: (percent: number) => void
  /** Returns the answer as a Blob, for a worker to parse. Needs `unwrap: 'body'`. */
  unread?: boolean
  /** The answer has thousands of rows: it is parsed without freezing the screen. */
  long?: boolean
  /** Called with the reply's headers, such as the server's time. */
  headers?: (headers: Headers) => void
  /** The "Router" header, where the body can't have the field that sets it: files and deletions. */
  router?: string
  /** Sends the fields of a DELETE in its body, not in its address. */
  inBody?: boolean
}

type Method = 'GET' | 'POST' | 'PUT' | 'DELETE'
type Fields = Record<string, unknown>

/** Fields of a request that also set its "Router" header; the last one wins. */
const routers: Record<string, string> = {
  appWdz: 'appWdz',
  appFirstScreen: 'appFirstScreen',
  confirmGoodsBusiness: 'confirmGoodsBusiness',
  PreOpeningShopAddHeader: 'PreOpeningShop',
  ShopDecorateApplyFormAddHeader: 'ShopDecorateApplyForm',
  ShopDecoratePlanFormAddHeader: 'ShopDecoratePlanForm',
  appFirstScreenHeader: 'appFirstScreen',
  ShopDecorateAcceptanceFormHeader: 'ShopDecorateAcceptanceForm',
  receiptConfirmMobile: 'receiptConfirmMobile',
  goodsProductApprove: 'goodsProductApprove',
}
/** The field that sets this header. */
export const routerFieldOf = (router: string) => Object.keys(routers).find((field) => routers[field] === router)!

function headersFor(address: string, fields: Fields, options: RequestOptions): Record<string, string> {
  const { tokens, isPlain } = askerOf(options)
  if (isPlain) return tokens(address, options)
  const headers: Record<string, string> = {
    Router: 'customerBinding',
    isApp: 'true',
    ...tokens(address, options),
  }
  for (const [field, chosen] of Object.entries(routers)) if (fields[field]) headers.Router = chosen
  if (options.router) headers.Router = options.router
  if (Array.isArray(fields.customerIds)) headers.customerId = fields.customerIds.join(',')
  if (fields.messagecode) headers.messagecode = String(fields.messagecode)
  if (fields.updateEnv) headers.env = String(fields.updateEnv)
  return headers
}

/** Writes parameters as a query: lists repeat their name, empty values are left out, dates are written as in JSON. */
function queryText(parameters: Record<string, unknown>) {
  const query = new URLSearchParams()
  for (const [name, value] of Object.entries(parameters)) {
    for (const item of Array.isArray(value) ? value : [value]) {
      if (item !== undefined && item !== null)
        query.append(name, item instanceof Date ? item.toISOString() : String(item))
    }
  }
  return query.toString()
}

/** A request's address and body: the fields of a GET, and usually of a DELETE, are in its address. */
function sentFor(method: Method, address: string, data: unknown, fields: Fields, { inBody }: RequestOptions) {
  const { ip, mPlan } = config().base
  const absolute = /^https?:/.test(address) ? address : `${ip ?? ''}${mPlan}${address}`
  const inAddress = method === 'GET' || (method === 'DELETE' && data !== undefined && !inBody)
  const query = inAddress ? queryText(fields) : ''
  return {
    absolute,
    url: reachable(query ? `${absolute}${absolute.includes('?') ? '&' : '?'}${query}` : absolute),
    body: inAddress ? undefined : fields.goodsProductApprove ? fields.list : data,
  }
}

/** Addresses of requests with `debounce` that are on their way: tapping "save" twice must not save twice. */
const pending = new Set<string>()

async function once<T>(address: string, isFlagged: boolean, run: () => Promise<T>) {
  if (!isFlagged) return run()
  if (pending.has(address)) {
    toast(packText('HomePageAPP', 'DuplicateRequest', '重复请求！'))
    throw new ReportedError('重复请求', 'refused', 0)
  }
  pending.add(address)
  return run().finally(() => pending.delete(address))
}

const failures: Record<number, [key: string, text: string]> = {
  0: ['AbnormalNetworkConnection', '网络连接异常！'],
  1: ['Requesttimeout', '请求超时，请重试！'],
  401: ['RequestErrorPrompt', '用户未登录或登录失效！'],
  404: ['RequestInterfaceError', '请求接口错误！'],
  500: ['ServerInternalError', '服务器内部错误！'],
}

/**
 * The statuses with which a gateway turns requests away. A service that refuses with one of them says why; the chain's
 * own add a code.
 */
const turnedAway = [403, 404, 408, 425, 429]
const isUnheard = ({ status, data }: HttpReply) =>
  turnedAway.includes(status) && !serviceMessage(data) && !(data as { code?: unknown } | null)?.code

/** Returns a good reply. Otherwise it shows the error and throws `ReportedError`, or throws a `ServerError` for the caller to show. */
function judged(reply: HttpReply, { as, quiet }: RequestOptions, signInAgain: () => void) {
  const { status, data } = reply
  if (status === -1) throw new DOMException('The caller gave up', 'AbortError')
  // The guides' sign-in service explains in plain text why it is closed.
  if (status === 503 && as === 'nobody' && data && typeof data === 'string')
    throw new ServerError(data, data, 'unknown')
  // It also lists the accounts of a number under any status.
  const accounts = as === 'nobody' && status > 400 && (data as { result?: unknown } | null)?.result
  if (Array.isArray(accounts) && accounts.length > 1) return reply
  const wasUnheard = isUnheard(reply)
  if (status in failures || status >= 500 || wasUnheard) {
    const [key, fallback] = failures[status] ?? failures[500]
    // A gateway that is closed may say why.
    const text =
      (status > 500 && serviceMessage(data)) || (!status && clockFault()) || packText('HomePageAPP', key, fallback)
    const isTold = !quiet || status === 401
    if (isTold) toast(text)
    if (status === 401) signInAgain()
    // After a status of 500 or more, or no answer, the work may have been done all the same.
    const outcome = status < 100 || status >= 500 ? 'unknown' : wasUnheard ? 'unheard' : 'refused'
    throw new ReportedError(text, outcome, status, isTold)
  }
  if (status >= 400) throw new ServerError(messageOf(data) ?? failures[500][1], data)
  return reply
}

/** Sends a request with the tokens of whoever makes it. Errors are handled as in `judged`. */
export function request(
  method: Method,
  address: string,
  data: unknown,
  options: RequestOptions = {},
): Promise<HttpReply> {
  const fields = (data && typeof data === 'object' && !Array.isArray(data) ? data : {}) as Fields
  return once(address, !!fields.debounce, async () => {
    await waitForSettings()
    const asker = askerOf(options)
    await asker.ready?.()
    const { absolute, url, body } = sentFor(method, address, data, fields, options)
    const { timeout, signal, progress, unread, long } = options
    const headersNow = () => headersFor(absolute, fields, options)
    let headers = headersNow()
    const user = currentUserKey()
    const ask = () => timed({ method, url, headers, body, timeout, signal, progress, unread, long })
    let reply = await ask()
    for (const token of asker.renewable?.(absolute) ?? []) {
      if (reply.status !== 401) break
      const isSame = () => token.in(headersNow()) === token.in(headers)
      // A host that got no token hasn't refused any.
      if (token.in(headers) !== undefined) await token.renew(isSame)
      // What one user has sent must not be done in the name of the next.
      if (currentUserKey() !== user) break
      if (isSame() || !token.in(headersNow())) continue
      // The old token had expired, so nothing has been done yet: try again with the new one.
      headers = headersNow()
      reply = await ask()
    }
    judged(reply, options, () => refused(absolute, headers, options))
    options.headers?.(reply.headers)
    return reply
  })
}
