import { expect, test } from 'vitest'
import { useLocalDatabase, withLongerKey } from '#test/localDatabase'
import { clearScanCounts, clearScanWork, scanJobOf, storeScanCounts, type JobLine } from './jobTables'

const { driver } = useLocalDatabase()

test('pieces count once in a version with a longer table key, and after it is rolled back', async () => {
  async function countOn(count: number, batchNo: unknown = '') {
    await storeScanCounts('otherInbound', 7, [{ line: { skuId: 1, batchNo } as JobLine, count }])
    return (await scanJobOf('otherInbound', 7)).counts.map((row) => row.count)
  }
  await countOn(1)
  expect(await withLongerKey('otherInboundScanCache', driver, () => countOn(2))).toEqual([2])
  expect(await countOn(3)).toEqual([3])
  expect(await countOn(4, null)).toEqual([4])
})

test("clearing a bill's counts leaves those of other bills, and clearing one kind of work those of other kinds", async () => {
  const jobs = [
    ['purchaseStockIn', 1],
    ['purchaseStockIn', 2],
    ['transferStockIn', 1],
  ] as const
  const line = { skuId: 1, batchNo: '' } as JobLine
  for (const [work, id] of jobs) await storeScanCounts(work, id, [{ line, count: 3 }])
  const left = () =>
    Promise.all(jobs.map(async ([work, id]) => (await scanJobOf(work, id)).counts.map(({ count }) => count)))
  await clearScanCounts(...jobs[0])
  expect(await left()).toEqual([[], [3], [3]])
  await clearScanWork('purchaseStockIn')
  expect(await left()).toEqual([[], [], [3]])
})
