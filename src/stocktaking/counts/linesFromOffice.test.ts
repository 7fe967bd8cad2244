import { expect, test, vi } from 'vitest'
import { selectSQL, type Statement } from '@/localdb'
import { useLocalDatabase } from '#test/localDatabase'
import { addLinesFromOffice, takeBooks } from './linesFromOffice'

const { driver } = useLocalDatabase()

test('the books of an order with thousands of goods are taken over line by line, without a look at all the others', async () => {
  const lines = [1, 2].map((skuId) => ({ skuId, batchNo: '', firstQty: 0, invQty: 3 }))
  await addLinesFromOffice('PD1', lines, 'all')
  const run = vi.spyOn(driver, 'run')
  await takeBooks('PD1', lines)
  const { sql, values } = run.mock.calls.flatMap(([, statements]) => statements).at(-1) as Statement
  const [{ detail }] = await selectSQL({ sql: `EXPLAIN QUERY PLAN ${sql}`, values })
  expect(detail).toContain('billCode=? AND locationCode=? AND skuId=?')
})
