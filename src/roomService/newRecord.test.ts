import { expect, test, vi } from 'vitest'
import { useNewRecord } from './newRecord'

test('what was done without an answer is found by the next try, and not done again', async () => {
  const lost = Object.assign(new Error(), { outcome: 'unknown' })
  const rows = [{ id: 1 }]
  let isOnline = true
  const deed = {
    isOwn: () => true,
    list: async () => (isOnline ? [...rows] : Promise.reject(lost)),
    work: vi.fn(async () => {
      rows.unshift({ id: 2 })
      isOnline = false
      throw lost
    }),
  }
  const create = useNewRecord()
  expect(await create('', deed)).toBeUndefined()
  isOnline = true
  expect(await create('', deed)).toEqual({ id: 2 })
  expect(deed.work).toHaveBeenCalledTimes(1)
})
