import { expect, test, vi } from 'vitest'
import { selectInformation, selectSQL, type Statement } from '@/localdb'
import { useLocalDatabase } from '#test/localDatabase'
import { addEmptyBatches, addLinesFromOffice, setBookedQuantities } from './linesFromOffice'

const { driver } = useLocalDatabase()

test("office lines bring their pieces' codes, as list or text, but an empty batch brings none", async () => {
  const uniqueList = ['C1', 'C2'].map((productUniqueCode) => ({ id: 1, productUniqueCode }))
  await addLinesFromOffice('PD2', [
    { skuId: 1, batchNo: '', firstQty: 2, uniqueList },
    { skuId: 2, batchNo: '', firstQty: 1, uniqueList: null, productUniqueCode: 'C3' },
    { skuId: 3, batchNo: '', firstQty: 1, uniqueList: [], productUniqueCode: null },
  ])
  await addEmptyBatches('PD2', [{ skuId: 1, batchNo: 'B', firstQty: 2, invQty: 2, uniqueList }])
  const rows = await selectInformation('stocktakingDetail', { billCode: 'PD2' })
  expect(rows.map(({ firstQty, productUniqueCode }) => [firstQty, productUniqueCode])).toEqual([
    [2, 'C1,C2'],
    [1, 'C3'],
    [1, ''],
    [0, ''],
  ])
})

test('booked quantities of a large order are stored by index, without a search through all lines', async () => {
  const lines = [1, 2].map((skuId) => ({ skuId, batchNo: '', firstQty: 0, invQty: 3 }))
  await addLinesFromOffice('PD1', lines, 'all')
  const run = vi.spyOn(driver, 'run')
  await setBookedQuantities('PD1', lines)
  const { sql, values } = run.mock.calls.flatMap(([, statements]) => statements).at(-1) as Statement
  const [{ detail }] = await selectSQL({ sql: `EXPLAIN QUERY PLAN ${sql}`, values })
  expect(detail).toContain('billCode=? AND locationCode=? AND skuId=?')
})
