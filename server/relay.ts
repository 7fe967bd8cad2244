import { getConnInfo } from '@hono/node-server/conninfo'
import { Hono, type Context } from 'hono'
import { longestRequest } from '../src/platform/longestRequest'
import { BodyFault, LimitedBody } from './body'
import { clientAddress } from './clientAddress'
import { answerFor, headersFor, methods } from './relayHeaders'
import { signInForm, type Client } from './signIn'
import { signOutForm, signOutPaths } from './signOut'

export interface RelayOptions extends Partial<Client> {
  /** The only origins that requests are passed on to; the first is the chain's gateway. */
  hosts: string[]
  /** The hosts that sign users in, which alone get the secret. By default the first one. */
  signInHosts?: string[]
  /** The addresses or networks of the proxies in front of this server. */
  proxies?: string[]
}

/** More than the largest attachment that the app sends. */
const maxBodyBytes = 64 * 1024 * 1024
/** Sign-ins are the only bodies that are read into memory, also for strangers. They have less than 8 KB. */
const maxSignInBytes = 64 * 1024

const refusals = { 408: '上传中断，请重试', 413: '文件太大，服务器不接收' }
const sendRefusal = (context: Context, status: 400 | 403 | 404 | 405 | 408 | 413 | 502, message: string) =>
  context.json({ success: false, error: { message } }, status)

/** The host and path of a relayed address. It isn't decoded first, since that could change the host. */
function targetOf(address: string, hosts: string[]) {
  const { pathname, search } = new URL(address)
  const [, number, path] = /^\/relay\/(\d+)(\/.*)$/.exec(pathname) ?? []
  const host = hosts[Number(number)]
  // `new URL(path, host)` would let a path with "//" replace the host.
  const url = host && URL.canParse(host + path + search) ? new URL(host + path + search) : undefined
  return url && url.origin === host ? { host, path, url } : undefined
}

/** Whether a request can end with its device without loss. Some GETs change data too, such as `UpdateInvoiceStatus`. */
const onlyReads = (method: string, path: string) => method === 'GET' && /\/(Get|Query)[^/]*$/i.test(path)

/** Passes requests on to gateways that browsers may not call: `/relay/0/basicdata/…` goes to the first host. */
export function relay(options: RelayOptions) {
  const { hosts, signInHosts = hosts.slice(0, 1), clientId = 'app', clientSecret, proxies = [] } = options
  const app = new Hono()
  const findAddress = clientAddress(proxies)
  /** The gateway blocks an address after too many wrong passwords, so it must get each user's own address. */
  const clientOf = (context: Context) =>
    findAddress(getConnInfo(context).remote.address ?? '', context.req.header('X-Forwarded-For'))

  const signOutPath = signOutPaths()
  /** Builds the body of requests that need the secret: signing in and out. Other requests are passed on unchanged. */
  async function formFor({ host, url }: { host: string; url: URL }, { method, headers }: Request) {
    if (!signInHosts.includes(host)) return undefined
    if (url.pathname === '/connect/token') return signInForm
    // Only a sign-out is sent as such a form.
    const isForm = method === 'POST' && /^application\/x-www-form-urlencoded\b/i.test(headers.get('content-type') ?? '')
    return isForm && url.pathname === (await signOutPath(host)) ? signOutForm : undefined
  }

  app.all('/*', async (context) => {
    const request = context.req.raw
    // Another website could try passwords in the name of a shop that has it open, so its requests are refused. Old web
    // views don't send this header.
    if (!['same-origin', 'none', undefined].includes(context.req.header('Sec-Fetch-Site')))
      return sendRefusal(context, 403, '不接受其他网站的请求')
    const target = targetOf(request.url, hosts)
    if (!target) return sendRefusal(context, 404, '此地址不在转发名单内')
    if (!methods.includes(request.method)) return sendRefusal(context, 405, '不支持此请求方式')
    const headers = headersFor(request, clientOf(context))
    const form = await formFor(target, request)
    let requestBody: LimitedBody | undefined
    // The timeout ends with the first byte of the answer, because a long file may take as long as it needs.
    const timeout = new AbortController()
    const timer = setTimeout(() => timeout.abort(new Error('no answer in time')), longestRequest)
    const abortSignals = onlyReads(request.method, target.url.pathname)
      ? [timeout.signal, request.signal]
      : [timeout.signal]
    try {
      // A file may take as long as its connection needs, provided that data keeps moving.
      const isFile = /^multipart\//i.test(request.headers.get('content-type') ?? '')
      const onChunk = isFile ? () => void timer.refresh() : undefined
      if (request.method !== 'GET')
        requestBody = new LimitedBody(request, form ? maxSignInBytes : maxBodyBytes, onChunk)
      let body: BodyInit | undefined = requestBody?.stream
      if (form) {
        body = form(await new Response(body).text(), { clientId, clientSecret })
        if (!body) return sendRefusal(context, 400, '不支持此登录方式')
        headers.delete('Content-Type')
        // The host might prefer the fields in the address to those of the form.
        target.url.search = ''
        // Some gateways refuse uploads that don't say how long they are.
      } else if (requestBody?.length) headers.set('Content-Length', requestBody.length)
      await requestBody?.begun
      if (requestBody?.fault) throw requestBody.fault
      const reply = await fetch(target.url, {
        method: request.method,
        headers,
        body,
        // Streams the body.
        duplex: 'half',
        // With credentials fetch would repeat a request after a 401, but the streamed body can't be sent twice.
        credentials: 'omit',
        // A redirect could lead to a host that isn't allowed. With "manual", or with a window, fetch would also keep the
        // whole body in memory.
        redirect: 'error',
        window: null,
        signal: AbortSignal.any(abortSignals),
      } as RequestInit)
      return answerFor(reply, request)
    } catch (error) {
      const fault = error instanceof BodyFault ? error : requestBody?.fault
      if (fault) return sendRefusal(context, fault.status, refusals[fault.status])
      // The device no longer waits for the answer.
      if (abortSignals.includes(request.signal) && request.signal.aborted)
        return sendRefusal(context, 408, refusals[408])
      // The error itself only says that the request failed; the reason is in its cause.
      const { cause = error } = error as { cause?: unknown }
      // If none of a host's addresses answers, the error has only a code.
      const why = cause instanceof Error ? cause.message || (cause as NodeJS.ErrnoException).code : cause
      // Strangers choose the address, and could fill the disk with long ones.
      console.error(`relay: ${target.host}${target.path}`.slice(0, 200), why)
      return sendRefusal(context, 502, '网关没有应答')
    } finally {
      clearTimeout(timer)
    }
  })
  return app
}
