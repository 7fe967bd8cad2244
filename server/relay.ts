import { Hono } from 'hono'

export interface RelayOptions {
  /** The only origins that requests are passed on to; the first is the chain's gateway. */
  hosts: string[]
  /** Added to each token request here, so that no browser ever sees it. */
  clientSecret?: string
}

/** Headers that belong to one connection, or that would tell the gateway it talks to a browser. */
const ownHeaders = ['host', 'connection', 'content-length', 'accept-encoding', 'origin', 'referer', 'cookie']

/** Passes requests on to gateways that browsers may not call: `/relay/0/basicdata/…` goes to the first host. */
export function relay({ hosts, clientSecret }: RelayOptions) {
  const app = new Hono()
  app.all('/:host{[0-9]+}/*', async (context) => {
    const host = hosts[Number(context.req.param('host'))]
    if (!host) return context.json({ success: false, error: { message: '此地址不在转发名单内' } }, 404)
    const url = new URL(context.req.url)
    const path = url.pathname.replace(/^\/relay\/\d+/, '')
    const headers = new Headers(context.req.raw.headers)
    for (const name of ownHeaders) headers.delete(name)
    let body: BodyInit | undefined
    if (!['GET', 'HEAD'].includes(context.req.method)) body = await context.req.arrayBuffer()
    if (path === '/connect/token' && clientSecret) {
      const form = new URLSearchParams(new TextDecoder().decode(body as ArrayBuffer))
      form.set('client_secret', clientSecret)
      body = form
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
      const back = new Headers(reply.headers)
      for (const name of ['content-encoding', 'content-length', 'transfer-encoding', 'set-cookie']) back.delete(name)
      return new Response(reply.body, { status: reply.status, headers: back })
    } catch (error) {
      console.error(`relay: ${host}${path}`, error instanceof Error ? error.message : error)
      return context.json({ success: false, error: { message: '网关没有应答' } }, 502)
    }
  })
  return app
}
