import { effectScope } from 'vue'
import { expect, test, vi } from 'vitest'
import { events, NoListener } from './events'

declare module './events' {
  interface AppEvents {
    counted: [code: string, pieces: number]
    enough: [skuId: number, answer: (enough: boolean) => void]
  }
}

test('a listener is removed with the page that added it', () => {
  const heard = vi.fn()
  const page = effectScope()
  page.run(() => events.on('counted', heard))
  events.emit('counted', 'A', 2)
  page.stop()
  events.emit('counted', 'B', 3)
  expect(heard.mock.calls).toEqual([['A', 2]])
})

test('ask() resolves with the first answer, and rejects when nobody listens', async () => {
  await expect(events.ask('enough', 5)).rejects.toThrow(NoListener)
  const stop = events.on('enough', (skuId, answer) => answer(skuId === 5))
  expect(await events.ask('enough', 5)).toBe(true)
  stop()
})

test('a listener that throws doesn’t keep the next one from being called', () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const heard = vi.fn()
  const stops = [
    events.on('counted', () => {
      throw new Error('broken')
    }),
    events.on('counted', heard),
  ]
  events.emit('counted', 'A', 1)
  expect(heard).toHaveBeenCalledOnce()
  for (const stop of stops) stop()
})
