import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { dialogs } from '@/platform'
import { useNewRecord } from './newRecord'

type Moved = { id: number; outQty: number }
/** The page as it is opened, or once more after a reload. */
const opened = () => effectScope().run(() => useNewRecord<Moved>('return'))!

test('what was done without an answer is found by the next try, after a reload too, and not done again', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const alert = vi.spyOn(dialogs, 'alert').mockResolvedValue(undefined)
  const lost = Object.assign(new Error(), { outcome: 'unknown' })
  const rows = [{ id: 1, outQty: 5 }]
  let isOnline = true
  const move = (outQty: number) => ({
    own: { outQty },
    list: async () => (isOnline ? [...rows] : Promise.reject(lost)),
    work: async () => {
      rows.unshift({ id: rows.length + 1, outQty })
      isOnline = false
      throw lost
    },
  })
  const tryOnce = async (create: ReturnType<typeof opened>, outQty: number) => {
    const made = await create('', move(outQty))
    isOnline = true
    return made
  }
  const first = opened()
  expect(await tryOnce(first, 5)).toBeUndefined()
  expect(await tryOnce(first, 5)).toEqual({ id: 2 })
  expect(await tryOnce(first, 5)).toBeUndefined()
  const reloaded = opened()
  expect(await tryOnce(reloaded, 5)).toEqual({ id: 3 })

  // Another amount isn't done because the first one was.
  expect(await tryOnce(reloaded, 5)).toBeUndefined()
  expect(await tryOnce(reloaded, 8)).toBeUndefined()
  expect(alert).toHaveBeenCalledOnce()
  expect(rows.map(({ id }) => id)).toEqual([4, 3, 2, 1])
})
