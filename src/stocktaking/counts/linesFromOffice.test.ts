import { expect, test, vi } from 'vitest'
import { selectInformation, selectSQL, type Statement } from '@/localdb'
import { useLocalDatabase } from '#test/localDatabase'
import { addLinesFromOffice, takeBooks } from './linesFromOffice'

const { driver } = useLocalDatabase()

test('lines bring the codes of their pieces, also in a list of their own', async () => {
  const uniqueList = ['C1', 'C2'].map((productUniqueCode) => ({ id: 1, productUniqueCode }))
  await addLinesFromOffice('PD2', [{ skuId: 1, batchNo: '', firstQty: 2, uniqueMgt: true, uniqueList }])
  expect(await selectInformation('stocktakingDetail', { billCode: 'PD2' })).toMatchObject([
    { firstQty: 2, productUniqueCode: 'C1,C2' },
  ])
})

test('the books of an order with thousands of goods are taken over line by line, without a look at all the others', async () => {
  const lines = [1, 2].map((skuId) => ({ skuId, batchNo: '', firstQty: 0, invQty: 3 }))
  await addLinesFromOffice('PD1', lines, 'all')
  const run = vi.spyOn(driver, 'run')
  await takeBooks('PD1', lines)
  const { sql, values } = run.mock.calls.flatMap(([, statements]) => statements).at(-1) as Statement
  const [{ detail }] = await selectSQL({ sql: `EXPLAIN QUERY PLAN ${sql}`, values })
  expect(detail).toContain('billCode=? AND locationCode=? AND skuId=?')
})
