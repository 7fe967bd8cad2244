import { learnTime } from '@/common'
import { send, stored, toast, type HttpReply } from '@/platform'
import { kept, type Environment } from '@/store'
import { config } from './environment'
import { mayReceiveGuide, mayReceiveToken, reachable } from './hosts'
import { packText } from './packText'
import { settingsKnown } from './settings'
import type { Grant } from './token'

/** "refused": nothing has happened. "unknown": no answer came, and the work may have been done. */
export type Outcome = 'refused' | 'unknown'

/** The user has been told already: stay silent. */
export class ReportedError extends Error {
  constructor(
    message: string,
    readonly outcome: Outcome,
    readonly status: number,
  ) {
    super(message)
  }
}

/** A refusal by the back end, in its own words; or an answer that makes no sense, which leaves the outcome open. */
export class ServerError extends Error {
  constructor(
    message: string,
    readonly details?: unknown,
    readonly outcome: Outcome = 'refused',
  ) {
    super(message)
  }

  /** The back end's number for a refusal that an app may take in a way of its own. */
  get code() {
    return (this.details as { error?: { code?: number } } | undefined)?.error?.code
  }
}

/** A sign-in under way. Its tenant and token serve only the requests that name it, and are kept nowhere. */
export interface SignIn {
  environment?: Environment
  grant?: Grant
}

export interface RequestOptions {
  /** Sent for a sign-in under way, and not for the user whose work may be open. */
  signIn?: SignIn
  /**
   * In whose name it goes out, where it isn't both that of the user and that of the shopping guide he is: the token of
   * one of them alone, that of the cashier at the till, or none.
   */
  as?: 'user' | 'guide' | 'cashier' | 'nobody'
  /** In ms. */
  timeout?: number
  signal?: AbortSignal
  /** Says nothing about a failed connection; the caller does, or goes on with what it has. */
  quiet?: boolean
  /** Hears how much of an upload has gone out, from 0 to 100. */
  progress?: (percent: number) => void
  /** The reply comes as a file, for a worker to read. Goes with `unwrap: 'body'`. */
  unread?: boolean
  /** The answer has thousands of rows, and is read without holding up the screen. */
  long?: boolean
  /** Hears the reply's headers, such as the server's time. */
  headers?: (headers: Headers) => void
  /** The "Router" header, where the body has no place for the field that chooses it: a file, a deletion. */
  router?: string
  /** Some of the chain's services want the token without "Bearer". */
  bareToken?: boolean
  /** A deletion whose fields stand in its body, not in its address. */
  inBody?: boolean
}

type Method = 'GET' | 'POST' | 'PUT' | 'DELETE'

/** A device that is further off (ms) has its user told, once. */
const longestOff = 10 * 60_000
const clockIsOff = stored<boolean>('clockIsOff', { in: 'local', until: 'removed' })

/** Sends it, and learns from the answer what time it is. */
async function timed(request: Parameters<typeof send>[0]) {
  const askedAt = Date.now()
  const reply = await send(request)
  const off = learnTime(reply.headers.get('date'), askedAt)
  const isOff = off === undefined ? clockIsOff.get() : Math.abs(off) > longestOff || undefined
  if (isOff === clockIsOff.get()) return reply
  clockIsOff.set(isOff)
  const text = packText(
    'HomePageAPP',
    'ClockIsOff',
    '设备时间不准，收银和交班按服务器时间记录。请在系统设置中校准时间。',
  )
  if (isOff) toast(text, { duration: 10_000 })
  return reply
}

/** Fields of a request that also choose its "Router" header; the last one set wins. */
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
/** The field that chooses this header. */
export const flagOf = (router: string) => Object.keys(routers).find((field) => routers[field] === router)!

function headersFor(
  address: string,
  flags: Record<string, unknown>,
  { signIn, as, router, bareToken }: RequestOptions,
): Record<string, string> {
  // Her service and her mall want nothing else of such a request.
  if (as === 'nobody') return {}
  if (as === 'cashier') return mayReceiveToken(address) ? { Authorization: kept.CrmWxToken.get() ?? '' } : {}
  if (as === 'guide') return mayReceiveGuide(address) ? { Authorization: kept.Authorization.get() ?? '' } : {}
  const headers: Record<string, string> = { Router: 'customerBinding', isApp: 'true' }
  if (signIn) {
    if (signIn.grant && mayReceiveToken(address, signIn.environment))
      headers.Authorization = `Bearer ${signIn.grant.access_token}`
  } else if (mayReceiveToken(address)) {
    const token = kept.aliToken.get()
    const guide = kept.newminiauthorization.get() || kept.Authorization.get()
    if (token) headers.Authorization = bareToken ? token.replace(/^Bearer /, '') : token
    if (guide && as !== 'user') headers.miniauthorization = guide
  }
  for (const [field, chosen] of Object.entries(routers)) if (flags[field]) headers.Router = chosen
  if (router) headers.Router = router
  if (Array.isArray(flags.customerIds)) headers.customerId = flags.customerIds.join(',')
  if (flags.messagecode) headers.messagecode = String(flags.messagecode)
  if (flags.updateEnv) headers.env = String(flags.updateEnv)
  return headers
}

let signInNeeded = () => {}
let tokenReady: () => Promise<unknown> | undefined = () => undefined

/** The session keeps the token fresh, and hears when the back end no longer takes it. */
export function connectSession(session: { signInNeeded: typeof signInNeeded; tokenReady: typeof tokenReady }) {
  ;({ signInNeeded, tokenReady } = session)
}

let renewGuide: () => Promise<boolean> = async () => false

/** The guide's room renews her token once it has run out; false when it could not. */
export const connectGuide = (renew: typeof renewGuide) => void (renewGuide = renew)

/** A guide's own: what her token opens, and the ERP's sign-in doesn't. */
const isGuides = (address: string, { signIn, as }: RequestOptions) =>
  as === 'guide' || (!as && !signIn && !!kept.Authorization.get() && address.startsWith(`${config().base.wx}/`))

const failures: Record<number, [key: string, text: string]> = {
  0: ['AbnormalNetworkConnection', '网络连接异常！'],
  1: ['Requesttimeout', '请求超时，请重试！'],
  401: ['RequestErrorPrompt', '用户未登录或登录失效！'],
  404: ['RequestInterfaceError', '请求接口错误！'],
  500: ['ServerInternalError', '服务器内部错误！'],
}

/** Addresses of the flagged requests on their way: a second tap on "save" must not save twice. */
const pending = new Set<string>()

/** Query texts: lists repeat their name, absent values are left out, and dates read as in a body. */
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

function report(status: number, sentToken: string | undefined, quiet?: boolean): never {
  const [key, fallback] = failures[status] ?? failures[500]
  const text = packText('HomePageAPP', key, fallback)
  const silent = quiet && status !== 401
  if (!silent) toast(text)
  // A late answer to an old token says nothing of the one that has come since.
  if (status === 401) setTimeout(() => kept.aliToken.get() === sentToken && signInNeeded(), 500)
  // An answer of the 500s, or none at all, leaves open whether the work was done.
  throw new ReportedError(text, status < 100 || status >= 500 ? 'unknown' : 'refused', status)
}

/** Sends a request with the headers of the signed-in user. What goes wrong is told to the user, or thrown to be told. */
export async function request(
  method: Method,
  address: string,
  data: unknown,
  options: RequestOptions = {},
): Promise<HttpReply> {
  const flags = (data && typeof data === 'object' && !Array.isArray(data) ? data : {}) as Record<string, unknown>
  const guarded = !!flags.debounce
  if (guarded && pending.has(address)) {
    toast(packText('HomePageAPP', 'DuplicateRequest', '重复请求！'))
    throw new ReportedError('重复请求', 'refused', 0)
  }
  if (guarded) pending.add(address)
  try {
    await settingsKnown()
    const isUsers = !options.signIn && (!options.as || options.as === 'user')
    if (isUsers) await tokenReady()
    const { ip, mPlan } = config().base
    const absolute = /^https?:/.test(address) ? address : `${ip ?? ''}${mPlan}${address}`
    const inAddress = method === 'GET' || (method === 'DELETE' && data !== undefined && !options.inBody)
    const query = inAddress ? queryText(flags) : ''
    let headers = headersFor(absolute, flags, options)
    const ask = () =>
      timed({
        method,
        url: reachable(query ? `${absolute}${absolute.includes('?') ? '&' : '?'}${query}` : absolute),
        headers,
        body: inAddress ? undefined : flags.goodsProductApprove ? flags.list : data,
        timeout: options.timeout,
        signal: options.signal,
        progress: options.progress,
        unread: options.unread,
        long: options.long,
      })
    let reply = await ask()
    if (reply.status === 401 && isUsers) {
      await tokenReady()
      const renewed = headersFor(absolute, flags, options)
      // Its token ran out on the way, and nothing has been done: the next one serves.
      if (renewed.Authorization && renewed.Authorization !== headers.Authorization) {
        headers = renewed
        reply = await ask()
      }
    }
    const isHers = isGuides(absolute, options)
    if (reply.status === 401 && isHers) {
      const hers = ({ miniauthorization, Authorization }: Record<string, string>) => miniauthorization ?? Authorization
      // Another request may have renewed it already.
      if (hers(headersFor(absolute, flags, options)) !== hers(headers) || (await renewGuide())) {
        headers = headersFor(absolute, flags, options)
        reply = await ask()
      }
    }
    if (reply.status === -1) throw new DOMException('The caller gave up', 'AbortError')
    // Her sign-in says in plain words that it is closed.
    if (reply.status === 503 && options.as === 'nobody' && reply.data && typeof reply.data === 'string')
      throw new ServerError(reply.data, reply.data, 'unknown')
    if (reply.status in failures || reply.status >= 500) {
      const token = options.bareToken ? `Bearer ${headers.Authorization}` : headers.Authorization
      report(reply.status, isHers ? undefined : token, options.quiet)
    }
    if (reply.status >= 400) throw new ServerError(messageOf(reply.data) ?? failures[500][1], reply.data)
    options.headers?.(reply.headers)
    return reply
  } finally {
    if (guarded) pending.delete(address)
  }
}

export function messageOf(body: unknown): string | undefined {
  const error = (body as { error?: { message?: string } | string } | null)?.error
  return (typeof error === 'string' ? error : error?.message) || undefined
}
