import { expect, test } from 'vitest'
import { createServer } from './app'

const { app } = createServer({ dist: 'public' })

test.each([
  ['/legal/userXieyi.html', "script-src 'self';"],
  ['/check-device.js', "'unsafe-eval'"],
  ['/sandbox/compliance', "script-src 'self';"],
  ['/settings.json', "frame-ancestors 'self'"],
])('%s is sent with headers that limit what it may load and who may embed it', async (path, rule) => {
  const { status, headers } = await app.request(path)
  expect(status).toBe(200)
  expect(headers.get('Content-Security-Policy')).toContain(rule)
  expect(headers.get('Permissions-Policy')).toContain('camera=(self)')
  expect([headers.get('X-Content-Type-Options'), headers.get('X-Frame-Options')]).toEqual(['nosniff', 'SAMEORIGIN'])
})

test("the sandbox refuses a long request from somebody who isn't signed in", async () => {
  const long = new URLSearchParams({
    grant_type: 'password',
    username: 'manager@demo.com',
    password: 'x'.repeat(70_000),
  })
  const headers = { 'Content-Length': String(long.toString().length) }
  expect((await app.request('/connect/token', { method: 'POST', body: long, headers })).status).toBe(413)
})

test("an unchanged file, such as the service worker, isn't sent to a browser again", async () => {
  const first = await app.request('/check-device.js')
  const headers = { 'If-None-Match': first.headers.get('ETag')! }
  const again = await app.request('/check-device.js', { headers })
  expect([again.status, await again.text()]).toEqual([304, ''])
})
