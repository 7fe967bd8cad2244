import { getConnInfo } from '@hono/node-server/conninfo'
import { Hono, type Context } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { clientAddress } from './clientAddress'

export interface RelayOptions {
  /** The only origins that requests are passed on to; the first is the chain's gateway. */
  hosts: string[]
  /** Those among them that sign users in: the first, where nobody says so. */
  signInHosts?: string[]
  /** Added here to each sign-in at one of these, so that no browser ever sees it. */
  clientSecret?: string
  /** What stands between the users and this server, as addresses or networks. */
  proxies?: string[]
}

const ownHeaders = [
  // They belong to one connection.
  ...[
    'host',
    'connection',
    'keep-alive',
    'proxy-connection',
    'proxy-authorization',
    'te',
    'trailer',
    'transfer-encoding',
    'upgrade',
    'expect',
  ],
  ...['content-length', 'accept-encoding'],
  // They would tell the gateway that it talks to a browser.
  ...['origin', 'referer', 'cookie'],
  // Anybody can claim to be somebody else in these.
  ...['forwarded', 'x-forwarded-for', 'x-real-ip'],
]

/** What the app may learn of an answer beside its content. Others could steer the browser on the app's own address. */
const answerHeaders = [
  // The token of a shopping guide who signs in.
  'authorization',
  'miniauthorization',
  'cache-control',
  'content-language',
  'date',
  'etag',
  'last-modified',
  'retry-after',
]

/**
 * Answers come from the app's own address. Data is all that the app wants of them: as a page or a script, a file that
 * somebody has stored at the gateway could read the user's tokens.
 */
function dataOnly(reply: Response) {
  const headers = new Headers({
    'Content-Type': 'application/octet-stream',
    'Content-Disposition': 'attachment',
    'Content-Security-Policy': "sandbox; default-src 'none'",
    'X-Content-Type-Options': 'nosniff',
  })
  const type = reply.headers.get('content-type') ?? ''
  if (/^(application\/([\w.-]+\+)?json|text\/(json|plain))\b/i.test(type)) headers.set('Content-Type', type)
  for (const name of answerHeaders) if (reply.headers.has(name)) headers.set(name, reply.headers.get(name)!)
  return new Response(reply.body, { status: reply.status, headers })
}

/** The secret vouches for the app, so it goes with a user's sign-in and with nothing that the app itself could ask for. */
function withSecret(body: ArrayBuffer, clientSecret: string) {
  const form = new URLSearchParams(new TextDecoder().decode(body))
  const [kind, ...more] = form.getAll('grant_type')
  if (more.length || !['password', 'refresh_token'].includes(kind)) return body
  form.set('client_secret', clientSecret)
  return form
}

/** More than the largest attachment that the app sends. What is longer would fill this machine's memory. */
const maxSize = 64 * 1024 * 1024

/** Passes requests on to gateways that browsers may not call: `/relay/0/basicdata/…` goes to the first host. */
export function relay({ hosts, signInHosts = hosts.slice(0, 1), clientSecret, proxies = [] }: RelayOptions) {
  const app = new Hono()
  const whose = clientAddress(proxies)
  /** The gateway shuts out an address after too many wrong passwords: everybody needs his own. */
  const clientOf = (context: Context) =>
    whose(getConnInfo(context).remote.address ?? '', context.req.header('X-Forwarded-For'))
  const tooLarge = bodyLimit({
    maxSize,
    onError: (context) => context.json({ success: false, error: { message: '文件太大，服务器不接收' } }, 413),
  })
  app.all('/:host{[0-9]+}/*', tooLarge, async (context) => {
    const host = hosts[Number(context.req.param('host'))]
    if (!host) return context.json({ success: false, error: { message: '此地址不在转发名单内' } }, 404)
    const url = new URL(context.req.url)
    const path = url.pathname.replace(/^\/relay\/\d+/, '')
    const headers = new Headers(context.req.raw.headers)
    for (const name of ownHeaders) headers.delete(name)
    headers.set('X-Forwarded-For', clientOf(context))
    let body: BodyInit | undefined
    if (!['GET', 'HEAD'].includes(context.req.method)) {
      const sent = await context.req.arrayBuffer()
      const signsIn = path === '/connect/token' && signInHosts.includes(host)
      body = signsIn && clientSecret ? withSecret(sent, clientSecret) : sent
    }
    try {
      // Joined as texts: a path that begins with "//" would name another host.
      const reply = await fetch(host + path + url.search, {
        method: context.req.method,
        headers,
        body,
        // A redirect could lead off the list.
        redirect: 'manual',
        signal: AbortSignal.timeout(120_000),
      })
      return dataOnly(reply)
    } catch (error) {
      console.error(`relay: ${host}${path}`, error instanceof Error ? error.message : error)
      return context.json({ success: false, error: { message: '网关没有应答' } }, 502)
    }
  })
  return app
}
