import { expect, test, vi } from 'vitest'
import { storage } from '#test/storage'
import { clearFailedTasks, enqueuePrint, printQueue, takeUpPapers, takeUpReceipt } from './printQueue'
import type { NewTask } from './task'
import { state } from '@/store'

const lost = vi.hoisted(() => vi.fn())
vi.mock('../drivers', () => ({ driverOf: async () => lost, laneOf: () => 'all' }))

const receipt: NewTask = {
  billCode: 'XS1',
  paper: { kind: 'sale', blocks: [] },
  copies: 1,
  printerType: 8,
  ip: '10.0.0.1',
  priority: true,
}
const kept = () => Object.keys(storage.left()).filter((name) => name.startsWith('unprinted:'))

test('each paper that has failed is stored by itself, until all are given up', async () => {
  lost.mockRejectedValue(new Error('缺纸'))
  vi.spyOn(console, 'error').mockImplementation(() => {})
  enqueuePrint(receipt)
  enqueuePrint({ ...receipt, billCode: 'XS2' })
  await vi.waitFor(() => expect(printQueue.failed).toHaveLength(2))
  expect(kept()).toHaveLength(2)
  clearFailedTasks()
  expect(kept()).toEqual([])
})

test('a window takes up what another has left, in whichever form, but no old tickets of a kitchen', async () => {
  const now = Date.now()
  const task = (id: number, timestamp = now) => ({ ...receipt, id, billCode: `XS${id}`, timestamp })
  storage.set('unprinted:gone', [task(1)])
  storage.set('unprinted:closed/2', task(2, now - 2 * 86_400_000))
  storage.set('unprinted:closed/3', { ...task(3, now - 2 * 86_400_000), paper: { kind: 'kitchen', lines: [] } })
  await takeUpPapers()
  expect(printQueue.failed.map(({ billCode }) => billCode).sort()).toEqual(['XS1', 'XS2'])
  clearFailedTasks()
})

test.each([
  ['sets out again', '10.0.0.1', true],
  ['is made anew for another printer', '10.0.0.2', false],
])('a receipt that has failed %s', async (_how, posIp, isOnItsWay) => {
  lost.mockRejectedValueOnce(new Error('缺纸')).mockResolvedValue(undefined)
  enqueuePrint({ ...receipt, isOfTill: true })
  await vi.waitFor(() => expect(printQueue.failed).toHaveLength(1))
  state.getInfo = { printerType: 8, posIp } as never
  expect(takeUpReceipt('XS1')).toBe(isOnItsWay)
  expect(printQueue.failed).toEqual([])
})
