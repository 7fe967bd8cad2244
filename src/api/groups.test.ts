import { afterEach, beforeEach, expect, test } from 'vitest'
import { storage, stored } from '@/platform'
import { kept } from '@/store'
import { storage as device } from '#test/storage'
import { restoreGroup, switchToGroup } from './groups'

const scans = stored<number[]>('scans', { in: 'large', until: 'removed' })
const sale = stored<object>('openSale', { in: 'large', until: 'removed' })
const read = () => scans.get() ?? []

beforeEach(() => {
  for (const owner of ['2', '']) {
    storage.belongTo(owner)
    device.clear()
  }
})
afterEach(() => storage.belongTo(''))

test('each group finds its own values and no others, also when nobody is signed in', () => {
  switchToGroup(1, 'a.com')
  scans.set([1])
  const ofFirst = scans.ofPresentOwner()
  switchToGroup(2, 'b.com')
  expect(read()).toEqual([])
  scans.set([2])
  // Work of the first group that finishes after the switch.
  ofFirst.set([1, 1])
  expect(read()).toEqual([2])
  switchToGroup(1, 'a.com')
  expect(read()).toEqual([1, 1])
  switchToGroup(2, 'b.com')
  storage.belongTo('')
  restoreGroup()
  expect(read()).toEqual([2])
})

test.each([
  ['signed in', () => kept.USER_INFO.set({ groupId: 1 } as never)],
  ['signed out', () => kept.groupCodeInfo.set('@A.com')],
])('values stored by older versions belong to the group that signed in last (%s)', (_how, before) => {
  scans.set([1])
  before()
  restoreGroup()
  switchToGroup(2, 'b.com')
  expect(read()).toEqual([])
  switchToGroup(1, 'a.com')
  expect(read()).toEqual([1])
})

test("an older version's open sale moves to its order's group, and its copy stays until saved", async () => {
  sale.set({ order: { sent: { sdPosOrderInputDto: { groupId: 2 } } } })
  kept.USER_INFO.set({ groupId: 1 } as never)
  restoreGroup()
  await storage.ready()
  await Promise.resolve()
  switchToGroup(2, 'b.com')
  expect(sale.get()).toBeDefined()
  // There is no disk in this test, so the copy is never removed.
  switchToGroup(1, 'a.com')
  expect(sale.get()).toBeDefined()
})
