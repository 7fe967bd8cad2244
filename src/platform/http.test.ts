import { expect, test, vi } from 'vitest'
import { send } from './http'

test('a long answer is read in pieces, without breaking characters at their borders', async () => {
  const names = Array.from({ length: 30_000 }, (_, index) => `羊毛大衣${index}`)
  vi.stubGlobal(
    'fetch',
    async () => new Response(JSON.stringify(names), { headers: { 'Content-Type': 'application/json' } }),
  )
  const { data } = await send({ method: 'GET', url: '/names', long: true })
  vi.unstubAllGlobals()
  expect(data).toEqual(names)
})
