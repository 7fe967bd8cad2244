import { beforeEach, expect, test, vi, type MockInstance } from 'vitest'
import { Hono } from 'hono'
import { relay } from './relay'

let fetched: MockInstance<typeof fetch>
const app = new Hono().route('/relay', relay({ hosts: ['https://erp.test'], clientSecret: 'S3cret' }))
beforeEach(() => void (fetched = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => new Response('{}'))))

test('a path that reads like another host stays with the gateway', async () => {
  await app.request('/relay/0//elsewhere.test/Ou/Get?id=3')
  expect(new URL(String(fetched.mock.lastCall![0])).href).toBe('https://erp.test//elsewhere.test/Ou/Get?id=3')
})

test.each([
  ['text/html; charset=utf-8', 'application/octet-stream'],
  ['text/javascript', 'application/octet-stream'],
  ['image/svg+xml', 'application/octet-stream'],
  ['application/json; charset=utf-8', 'application/json; charset=utf-8'],
])('what the gateway calls %s can’t run as a page or script of the app', async (type, passed) => {
  const headers = { 'Content-Type': type, Date: 'Wed, 23 Dec 2026 08:00:00 GMT', 'Set-Cookie': 'a=1', Refresh: '0;url=https://elsewhere.test', Location: 'https://elsewhere.test' }
  fetched.mockResolvedValue(new Response('<script>', { headers }))
  const reply = await app.request('/relay/0/files/1')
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
  await app.request('/relay/0/connect/token', { method: 'POST', body })
  const sent = new TextDecoder().decode(await new Response(fetched.mock.lastCall![1]!.body).arrayBuffer())
  expect(sent).toBe(gets ? `${body}&client_secret=S3cret` : body)
})

test('what is too long to read is refused before it is read', async () => {
  const reply = await app.request('/relay/0/files', { method: 'POST', body: 'x', headers: { 'Content-Length': String(65 * 1024 * 1024) } })
  expect([reply.status, fetched.mock.calls]).toEqual([413, []])
})

test('a shopping guide’s token comes through with her sign-in', async () => {
  fetched.mockResolvedValue(new Response('{}', { headers: { Authorization: 'G', 'X-Other': '1' } }))
  const { headers } = await app.request('/relay/0/ewms/api/services/app/GuiderV2Login/AppEmployeeLogin', { method: 'POST' })
  expect([headers.get('authorization'), headers.get('x-other')]).toEqual(['G', null])
})
