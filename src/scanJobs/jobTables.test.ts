import { expect, test } from 'vitest'
import { useLocalDatabase, withLongerKey } from '#test/localDatabase'
import { scanJobOf, storeScanCounts, type JobLine } from './jobTables'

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
