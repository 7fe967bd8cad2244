import { randomBytes } from 'node:crypto'
import {
  createServer,
  request,
  type IncomingHttpHeaders,
  type IncomingMessage,
  type OutgoingHttpHeaders,
} from 'node:http'
import type { AddressInfo, Server } from 'node:net'
import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { createAdaptorServer } from '@hono/node-server'
import { Hono } from 'hono'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { createServer as createApp } from './app'
import { relay } from './relay'

interface Asked {
  method?: string
  url?: string
  headers: IncomingHttpHeaders
  length: number
  text: string
}
interface Answer {
  status?: number
  headers?: OutgoingHttpHeaders
  body?: string | Buffer
}

const servers: Server[] = []
async function listen(server: Server, host = '127.0.0.1') {
  servers.push(server)
  await new Promise<void>((resolve) => server.listen(0, host, resolve))
  return (server.address() as AddressInfo).port
}

/** The requests that have reached the gateway, and its answer. */
let asked: Asked[] = []
let answer: Answer = {}
/** The paths of requests that the gateway never answers; each is removed when its connection ends. */
let open: (string | undefined)[] = []
const gateway = createServer((message, reply) => {
  if (message.url?.startsWith('/slow/')) {
    open.push(message.url)
    reply.on('close', () => (open = open.filter((url) => url !== message.url)))
    return
  }
  const pieces: Buffer[] = []
  message.on('data', (piece: Buffer) => pieces.push(piece))
  message.on('end', () => {
    const { method, url, headers } = message
    const body = Buffer.concat(pieces)
    asked.push({ method, url, headers, length: body.length, text: body.toString('utf8', 0, 2000) })
    reply.writeHead(answer.status ?? 200, answer.headers).end(answer.body ?? '{}')
  })
})

/** How many bytes have reached the mall, which stores none of them. */
let taken = 0
const mallServer = createServer((message, reply) => {
  message.on('data', (piece: Buffer) => void (taken += piece.length))
  message.on('end', () => reply.end('mall'))
})

let port: number
beforeAll(async () => {
  const [erp, mall] = [await listen(gateway), await listen(mallServer)]
  const hosts = [`http://127.0.0.1:${erp}`, `http://127.0.0.1:${mall}`]
  const { app } = createApp({ relay: { hosts, clientSecret: 'S3cret' }, settings: { clientId: 'till' } })
  port = await listen(createAdaptorServer({ fetch: app.fetch }) as Server)
  return () => servers.forEach((server) => server.close())
})
beforeEach(() => {
  asked = []
  answer = {}
  taken = 0
  open = []
})
afterEach(() => void vi.useRealTimers())

interface Sent {
  method?: string
  headers?: OutgoingHttpHeaders
  body?: string | Buffer
}
/** Sends a request exactly as written, without a library that would normalise its path or headers. */
async function ask(path: string, { method = 'GET', headers, body }: Sent = {}) {
  const reply = await new Promise<IncomingMessage>((resolve, reject) => {
    const sent = request({ port, path, method, headers, agent: false }, resolve)
    sent.on('error', reject).end(body)
  })
  const pieces: Buffer[] = []
  for await (const piece of reply) pieces.push(piece as Buffer)
  return { status: reply.statusCode, headers: reply.headers, text: Buffer.concat(pieces).toString() }
}
const post = (path: string, body: string | Buffer, headers?: OutgoingHttpHeaders) =>
  ask(path, { method: 'POST', body, headers })

test.each([
  ['/relay/0//elsewhere.test/Ou/Get?id=3', 200, '//elsewhere.test/Ou/Get?id=3'],
  // Text after the number would turn "http://127.0.0.1" into another host.
  ['/relay/0%30/x', 404, undefined],
  ['/relay/0@elsewhere.test/x', 404, undefined],
  ['/relay/7/x', 404, undefined],
])('a request to %s reaches a host from the settings, or none', async (path, status, reached) => {
  const reply = await ask(path)
  expect([reply.status, asked[0]?.url]).toEqual([status, reached])
})

test.each([
  ['text/html; charset=utf-8', 'application/octet-stream'],
  ['text/javascript', 'application/octet-stream'],
  ['image/svg+xml', 'application/octet-stream'],
  ['text/plain, text/javascript', 'text/plain'],
  ['application/json; charset=utf-8', 'application/json; charset=utf-8'],
])("an answer of type %s can't run in the app, and no browser caches it", async (type, passed) => {
  const date = 'Wed, 23 Dec 2026 08:00:00 GMT'
  answer = {
    headers: {
      'Content-Type': type,
      Date: date,
      'Set-Cookie': 'a=1',
      Refresh: '0;url=https://elsewhere.test',
      Location: 'https://elsewhere.test',
      'Cache-Control': 'private, max-age=300',
      ETag: '"1"',
    },
    body: '<script>',
  }
  const { headers, text } = await ask('/relay/0/files/1')
  expect(headers).toMatchObject({
    'content-type': passed,
    'content-disposition': 'attachment',
    'content-security-policy': "sandbox; default-src 'none'",
    'x-content-type-options': 'nosniff',
    'cache-control': 'no-store',
    date,
  })
  for (const name of ['set-cookie', 'refresh', 'location', 'etag']) expect(headers).not.toHaveProperty(name)
  expect(text).toBe('<script>')
})

const user = { client_id: 'till', client_secret: 'S3cret', username: '李@demo.com' }
test.each([
  [
    'a password',
    'client_id=x&grant_type=password&isApp=true&type=&username=李@demo.com&password=p%26q',
    { ...user, grant_type: 'password', isApp: 'true', type: '', password: 'p&q' },
  ],
  [
    'a code from a text message',
    'grant_type=password&type=3&username=李@demo.com&password=1234',
    { ...user, grant_type: 'password', type: '3', password: '1234' },
  ],
  [
    'a refresh token',
    'grant_type=refresh_token&username=李@demo.com&refresh_token=R',
    { ...user, grant_type: 'refresh_token', refresh_token: 'R' },
  ],
  [
    'fields that the host could read first',
    'Grant_Type=client_credentials&grant_type=password&grant_type=client_credentials&scope=all&username=李@demo.com',
    { ...user, grant_type: 'password' },
  ],
  ['a token for the app itself', 'grant_type=client_credentials', undefined],
  ['nothing', '', undefined],
])('a sign-in with %s is refused, or passed on with only known fields and the secret', async (_what, body, form) => {
  const query = '?grant_type=client_credentials&scope=all'
  const reply = await post(`/relay/0/connect/token${query}`, body, { 'Content-Type': 'text/plain' })
  expect(reply.status).toBe(form ? 200 : 400)
  const reached = asked.map(({ url, text, headers }) => [
    url,
    headers['content-type'],
    [...new URLSearchParams(text)].sort(([one], [other]) => (one < other ? -1 : 1)),
  ])
  const expected = Object.entries(form ?? {}).sort(([one], [other]) => (one < other ? -1 : 1))
  expect(reached).toEqual(form ? [['/connect/token', 'application/x-www-form-urlencoded;charset=UTF-8', expected]] : [])
})

test('a request to revoke a token gets the secret only at the address that the host names for it', async () => {
  const [token, elsewhere] = ['/oauth/end', '/oauth/other']
  const type = { 'Content-Type': 'application/x-www-form-urlencoded' }
  // An error from a busy host isn't remembered as its answer.
  answer = { status: 503 }
  await post(`/relay/0${token}`, 'token=T', type)
  asked = []
  const { port: erp } = gateway.address() as AddressInfo
  answer = { body: JSON.stringify({ revocation_endpoint: `http://127.0.0.1:${erp}${token}` }) }
  for (const path of [token, elsewhere])
    await post(`/relay/0${path}?x=1`, 'client_id=x&token=T&token_type_hint=refresh_token', type)
  expect(asked.map(({ url, text }) => [url, text])).toEqual([
    ['/.well-known/openid-configuration', ''],
    [token, 'client_id=till&client_secret=S3cret&token=T&token_type_hint=refresh_token'],
    [`${elsewhere}?x=1`, 'client_id=x&token=T&token_type_hint=refresh_token'],
  ])
})

test("a request to an address that only resembles the sign-in's gets no secret", async () => {
  const form = 'grant_type=password&username=li'
  await post('/relay/0/Connect/Token', form)
  await post('/relay/0/connect/token/', form)
  expect(asked.map(({ text }) => text)).toEqual([form, form])
})

test('a 30 MB sign-in never reaches the gateway, but a 30 MB file does, with its declared length', async () => {
  const large = Buffer.alloc(30 * 1024 * 1024, 'a=1&')
  expect((await post('/relay/0/connect/token', large)).status).toBe(413)
  // The request doesn't say how long its body is.
  expect((await post('/relay/0/connect/token', large, { 'Transfer-Encoding': 'chunked' })).status).toBe(413)
  expect(asked).toEqual([])
  const upload = await post('/relay/0/files', large, { 'Content-Length': large.length })
  expect([upload.status, asked[0].length, asked[0].headers['content-length']]).toEqual([
    200,
    large.length,
    String(large.length),
  ])
  const declared = { method: 'POST', headers: { 'Content-Length': 65 * 1024 * 1024, Expect: '100-continue' } }
  const refused = await new Promise<number | undefined>((resolve) => {
    const sent = request({ port, path: '/relay/0/files', ...declared, agent: false }, (reply) => {
      resolve(reply.statusCode)
      sent.destroy()
    })
    sent.on('error', () => {}).flushHeaders()
  })
  expect(refused).toBe(413)
})

/** The memory that bodies take. */
function buffers() {
  setFlagsFromString('--expose-gc')
  ;(runInNewContext('gc') as () => void)()
  return process.memoryUsage().arrayBuffers
}

test('the relay frees the part of an upload that it has passed on before the upload ends', async () => {
  const [before, size] = [buffers(), 30 * 1024 * 1024]
  const headers = { 'Content-Length': size + 1 }
  const sent = request({ port, path: '/relay/1/files', method: 'POST', headers, agent: false })
  sent.on('error', () => {}).write(Buffer.alloc(size))
  await vi.waitUntil(() => taken === size, { timeout: 20_000 })
  // The sender's own copy is freed a little later.
  await vi.waitUntil(() => (buffers() - before) / size < 0.2, { timeout: 20_000, interval: 200 })
  sent.destroy()
})

test('a long answer waits at the gateway for a device that reads slowly', async () => {
  // Random bytes can't be compressed.
  const size = 20 * 1024 * 1024
  answer = { headers: { 'Content-Type': 'application/json' }, body: randomBytes(size) }
  const before = buffers()
  const slow = Array.from({ length: 4 }, () => {
    const headers = { 'Accept-Encoding': 'gzip' }
    return request({ port, path: '/relay/0/Ou/GetAll', headers, agent: false }, (reply) => reply.pause()).end()
  })
  await vi.waitUntil(() => asked.length === slow.length)
  await new Promise((resolve) => setTimeout(resolve, 500))
  // Without waiting, the relay would hold all four answers. What it has passed on is freed a little later.
  await vi.waitUntil(() => (buffers() - before) / size < 1, { timeout: 20_000, interval: 200 })
  for (const sent of slow) sent.on('error', () => {}).destroy()
})

test('the relay calls the gateway only after enough of the body has arrived', async () => {
  const headers = { 'Content-Length': 20_000 }
  const sent = request({ port, path: '/relay/0/slow/files', method: 'POST', headers, agent: false })
  sent.on('error', () => {}).write(Buffer.alloc(1000))
  await new Promise((resolve) => setTimeout(resolve, 200))
  expect(open).toEqual([])
  sent.write(Buffer.alloc(16_000))
  await vi.waitUntil(() => open.length === 1)
  sent.destroy()
})

test('a query ends at the gateway when its device disconnects, but a change of data goes on', async () => {
  const paths = ['/slow/Ou/GetAll', '/slow/SdPosOrder/UpdateInvoiceStatus']
  const given = paths.map((path) =>
    request({ port, path: `/relay/0${path}`, agent: false })
      .on('error', () => {})
      .end(),
  )
  await vi.waitUntil(() => open.length === 2)
  for (const sent of given) sent.destroy()
  await vi.waitUntil(() => open.length === 1)
  expect(open).toEqual(paths.slice(1))
})

test("a request that another website sends through a user's browser is refused", async () => {
  const from = (site: string) => post('/relay/0/connect/token', 'a=1', { 'Sec-Fetch-Site': site })
  expect((await from('cross-site')).status).toBe(403)
  expect((await from('same-origin')).status).not.toBe(403)
})

test.each([
  ['keeps the end of its file back', 30_000],
  ['sends a byte now and then', 3000],
])('an upload is given up when its device %s', async (_what, pause) => {
  vi.useFakeTimers()
  const given = new AbortController()
  vi.spyOn(globalThis, 'fetch').mockImplementation((_url, init) =>
    new Response(init!.body).text().then(() => new Response()),
  )
  const body = new ReadableStream({
    start: (controller) => void setInterval(() => controller.enqueue(new Uint8Array(1)), pause),
  })
  const app = new Hono().route('/relay', relay({ hosts: ['https://erp.test'] }))
  const reply = app.request(
    '/relay/0/files',
    { method: 'POST', body, headers: { 'Content-Length': '99' }, duplex: 'half', signal: given.signal } as RequestInit,
    { incoming: { socket: { remoteAddress: '192.168.1.7' } } },
  )
  await vi.advanceTimersByTimeAsync(20_000)
  expect((await reply).status).toBe(408)
  vi.restoreAllMocks()
})

test("the relay passes on the app's own headers, and none of the others that a client sends", async () => {
  const own = {
    authorization: 'Bearer T',
    miniauthorization: 'G',
    router: 'customerBinding',
    isapp: 'true',
    customerid: '1,2',
    messagecode: '7',
    env: 'uat',
    'content-type': 'application/json',
    accept: 'application/json',
    'accept-language': 'zh-CN',
    range: 'bytes=0-3',
  }
  const others = {
    'X-Client-IP': '1.2.3.4',
    'X-Real-IP': '1.2.3.4',
    'X-Forwarded-For': '1.2.3.4',
    'X-Original-URL': '/admin',
    'X-HTTP-Method-Override': 'DELETE',
    Cookie: 'a=1',
    Origin: 'http://localhost',
  }
  await post('/relay/0/Ou/Get', '{}', { ...own, ...others })
  const { headers } = asked[0]
  expect(headers).toMatchObject({ ...own, 'x-forwarded-for': '127.0.0.1' })
  for (const name of Object.keys(others).filter((name) => name !== 'X-Forwarded-For'))
    expect(headers).not.toHaveProperty(name.toLowerCase())
  expect((await ask('/relay/0/Ou/Get', { method: 'PATCH' })).status).toBe(405)
})

test('a request for part of a file gets that part with its position and length', async () => {
  const headers = { 'Accept-Ranges': 'bytes', 'Content-Range': 'bytes 0-3/9', 'Content-Length': '4' }
  answer = { status: 206, headers: { 'Content-Type': 'application/pdf', ...headers }, body: '%PDF' }
  const reply = await ask('/relay/0/a.pdf', { headers: { Range: 'bytes=0-3', 'Accept-Encoding': 'gzip' } })
  expect([reply.status, reply.text, asked[0].headers.range]).toEqual([206, '%PDF', 'bytes=0-3'])
  expect(reply.headers).toMatchObject({
    'accept-ranges': 'bytes',
    'content-range': 'bytes 0-3/9',
    'content-length': '4',
  })
})

test("a chunked request with a proxy's headers gets its 401, and the long answer is compressed", async () => {
  answer = { status: 401, headers: { 'Content-Type': 'application/json' }, body: JSON.stringify('行'.repeat(5000)) }
  const reply = await post('/relay/0/Ou/Get', '{}', {
    'Transfer-Encoding': 'chunked',
    'Keep-Alive': 'timeout=5',
    Upgrade: 'h2c',
    Expect: '100-continue',
    'Accept-Encoding': 'gzip',
  })
  expect([reply.status, reply.headers['content-encoding']]).toEqual([401, 'gzip'])
})

test("the answer to a guide's sign-in keeps the guide's token, but no unknown header", async () => {
  answer = { headers: { Authorization: 'G', 'X-Other': '1' } }
  const { headers } = await post('/relay/0/ewms/api/services/app/GuiderV2Login/AppEmployeeLogin', '{}')
  expect([headers.authorization, headers['x-other']]).toEqual(['G', undefined])
})
