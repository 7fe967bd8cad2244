import { expect, test, vi } from 'vitest'
import { storage } from '#test/storage'
import { clearFailedTasks, enqueuePrint, printQueue, retryFailedTasks, recoverPapers, retryReceipt } from './printQueue'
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
  // Windows of an earlier version can only read lists.
  expect(kept().map((name) => Array.isArray(storage.get(name as never)))).toEqual([true, true])
  clearFailedTasks()
  expect(kept()).toEqual([])
})

const codes = () => printQueue.failed.map(({ billCode }) => billCode)
const task = (id: number, timestamp = Date.now()) => ({ ...receipt, id, billCode: `XS${id}`, timestamp })
const twoDays = 2 * 86_400_000

test("a window takes over today's unprinted papers of closed ones, in order and in any stored form", async () => {
  const now = Date.now()
  storage.set('unprinted:gone', [task(1)])
  storage.set('unprinted:closed/8', [task(8, now)])
  storage.set('unprinted:closed/9', task(9, now))
  storage.set('unprinted:closed/10', [task(10, now)])
  storage.set('unprinted:closed/11', [task(11, now - twoDays)])
  await recoverPapers()
  expect(codes().filter((code) => code !== 'XS1')).toEqual(['XS8', 'XS9', 'XS10'])
  expect(codes()).toContain('XS1')
  clearFailedTasks()
})

test("yesterday's failed papers don't print with today's, even at a till that was never left", () => {
  lost.mockResolvedValue(undefined)
  const failed = (id: number, timestamp: number) => ({ ...task(id, timestamp), failedTime: timestamp, error: '缺纸' })
  printQueue.failed = [failed(1, Date.now() - twoDays), failed(2, Date.now())]
  expect(retryFailedTasks()).toBe(1)
  printQueue.failed = [failed(3, Date.now() - twoDays)]
  enqueuePrint(receipt)
  expect(codes()).toEqual([])
})

test.each([
  ['sets out again', '10.0.0.1', true],
  ['is made anew for another printer', '10.0.0.2', false],
])('a receipt that has failed %s', async (_how, posIp, isOnItsWay) => {
  lost.mockRejectedValueOnce(new Error('缺纸')).mockResolvedValue(undefined)
  enqueuePrint({ ...receipt, isOfTill: true })
  await vi.waitFor(() => expect(printQueue.failed).toHaveLength(1))
  state.getInfo = { printerType: 8, posIp } as never
  expect(retryReceipt('XS1')).toBe(isOnItsWay)
  expect(printQueue.failed).toEqual([])
})
