import { expect, test, vi } from 'vitest'
import { Hono } from 'hono'
import { relay } from './relay'

test('a path that reads like another host stays with the gateway', async () => {
  const fetched = vi.spyOn(globalThis, 'fetch').mockResolvedValue(new Response('{}'))
  const app = new Hono().route('/relay', relay({ hosts: ['https://erp.test'] }))
  await app.request('/relay/0//elsewhere.test/Ou/Get?id=3')
  expect(new URL(String(fetched.mock.lastCall![0])).href).toBe('https://erp.test//elsewhere.test/Ou/Get?id=3')
})
