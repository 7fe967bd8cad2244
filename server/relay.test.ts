import { createServer, request, type IncomingMessage } from 'node:http'
import type { AddressInfo } from 'node:net'
import { createAdaptorServer } from '@hono/node-server'
import { Hono } from 'hono'
import { beforeEach, expect, onTestFinished, test, vi, type MockInstance } from 'vitest'
import { createServer as createApp } from './app'
import { relay } from './relay'

let fetched: MockInstance<typeof fetch>
const passedOn = new Hono().route(
  '/relay',
  relay({ hosts: ['https://erp.test', 'https://mall.test'], clientSecret: 'S3cret', proxies: ['10.0.0.0/8'] }),
)
/** Asks from an address, as the server that listens would say. */
const ask = (path: string, init?: RequestInit, from = '::ffff:192.168.1.7') =>
  passedOn.request(path, init, { incoming: { socket: { remoteAddress: from } } })
beforeEach(() => void (fetched = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => new Response('{}'))))

test('a path that reads like another host stays with the gateway', async () => {
  await ask('/relay/0//elsewhere.test/Ou/Get?id=3')
  expect(new URL(String(fetched.mock.lastCall![0])).href).toBe('https://erp.test//elsewhere.test/Ou/Get?id=3')
})

test.each([
  ['text/html; charset=utf-8', 'application/octet-stream'],
  ['text/javascript', 'application/octet-stream'],
  ['image/svg+xml', 'application/octet-stream'],
  ['application/json; charset=utf-8', 'application/json; charset=utf-8'],
])('what the gateway calls %s can’t run as a page or script of the app', async (type, passed) => {
  const headers = {
    'Content-Type': type,
    Date: 'Wed, 23 Dec 2026 08:00:00 GMT',
    'Set-Cookie': 'a=1',
    Refresh: '0;url=https://elsewhere.test',
    Location: 'https://elsewhere.test',
  }
  fetched.mockResolvedValue(new Response('<script>', { headers }))
  const reply = await ask('/relay/0/files/1')
  expect(Object.fromEntries(reply.headers)).toEqual({
    'content-type': passed,
    'content-disposition': 'attachment',
    'content-security-policy': "sandbox; default-src 'none'",
    'x-content-type-options': 'nosniff',
    date: headers.Date,
  })
  expect(await reply.text()).toBe('<script>')
})

test.each([
  ['grant_type=password&username=li', true],
  ['grant_type=refresh_token&refresh_token=R', true],
  ['grant_type=client_credentials', false],
  ['grant_type=password&grant_type=client_credentials', false],
  ['', false],
])('a token request with "%s" gets the secret: %s', async (body, gets) => {
  await ask('/relay/0/connect/token', { method: 'POST', body })
  const sent = new TextDecoder().decode(await new Response(fetched.mock.lastCall![1]!.body).arrayBuffer())
  expect(sent).toBe(gets ? `${body}&client_secret=S3cret` : body)
})

test('no other host on the list gets the secret, whatever is asked there', async () => {
  await ask('/relay/1/connect/token', { method: 'POST', body: 'grant_type=password&username=li' })
  const sent = new TextDecoder().decode(await new Response(fetched.mock.lastCall![1]!.body).arrayBuffer())
  expect(sent).toBe('grant_type=password&username=li')
})

test.each([
  ['a browser that claims another', '::ffff:192.168.1.7', '1.2.3.4', '192.168.1.7'],
  ['a user behind a known proxy', '10.0.0.2', '1.2.3.4, 203.0.113.9, 10.0.0.1', '203.0.113.9'],
  ['a known proxy that names nobody', '10.0.0.2', '', '10.0.0.2'],
])('the gateway learns the address of %s', async (_who, from, claimed, told) => {
  await ask('/relay/0/Ou/Get', { headers: { 'X-Forwarded-For': claimed, 'X-Real-IP': '1.2.3.4' } }, from)
  const headers = fetched.mock.lastCall![1]!.headers as Headers
  expect([headers.get('x-forwarded-for'), headers.get('x-real-ip')]).toEqual([told, null])
})

test('what proxies write about their connection stops no request, and a long answer comes compressed', async () => {
  fetched.mockRestore()
  const gateway = createServer((_request, reply) =>
    reply.setHeader('Content-Type', 'application/json').end(JSON.stringify('行'.repeat(5000))),
  )
  const portOf = async (server: ReturnType<typeof createAdaptorServer>) => {
    await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
    onTestFinished(() => void server.close())
    return (server.address() as AddressInfo).port
  }
  const { app } = createApp({ relay: { hosts: [`http://127.0.0.1:${await portOf(gateway)}`] } })
  const port = await portOf(createAdaptorServer({ fetch: app.fetch }))
  const headers = {
    'Transfer-Encoding': 'chunked',
    'Keep-Alive': 'timeout=5',
    Upgrade: 'h2c',
    Expect: '100-continue',
    'Accept-Encoding': 'gzip',
  }
  const reply = await new Promise<IncomingMessage>((resolve) =>
    request({ port, path: '/relay/0/Ou/Get', method: 'POST', headers }, resolve).end('{}'),
  )
  reply.resume()
  expect([reply.statusCode, reply.headers['content-encoding']]).toEqual([200, 'gzip'])
})

test('what is too long to read is refused before it is read', async () => {
  const reply = await ask('/relay/0/files', {
    method: 'POST',
    body: 'x',
    headers: { 'Content-Length': String(65 * 1024 * 1024) },
  })
  expect([reply.status, fetched.mock.calls]).toEqual([413, []])
})

test('a shopping guide’s token comes through with her sign-in', async () => {
  fetched.mockResolvedValue(new Response('{}', { headers: { Authorization: 'G', 'X-Other': '1' } }))
  const { headers } = await ask('/relay/0/ewms/api/services/app/GuiderV2Login/AppEmployeeLogin', { method: 'POST' })
  expect([headers.get('authorization'), headers.get('x-other')]).toEqual(['G', null])
})
