import { expect, test } from 'vitest'
import { useLocalDatabase } from '#test/localDatabase'
import { batchesOnDevice } from './batches'
import { insertSql } from './SQlite'

useLocalDatabase()

test('a batch of any warehouse is known, and those of the count’s warehouse and order come first', async () => {
  const batch = (batchNo: string, stockId: number) => ({ skuId: 1, batchNo, stockId })
  await insertSql('batchRecord', [batch('0105', 22), batch('0106', 22), batch('0107', 21), batch('0108', 22)])
  await insertSql('stocktakingDetail', { billCode: 'PD7', skuId: 1, locationCode: '', batchNo: '0108', invQty: 4 })
  const known = await batchesOnDevice(1, { stockId: 21, billCode: 'PD7' })
  expect(known.map(({ batchNo }) => batchNo)).toEqual(['0107', '0108', '0105', '0106'])
  expect(known[1]).toMatchObject({ invQty: 4 })
})

test('batches of other warehouses come right after those of the count’s warehouse, newest first', async () => {
  const batch = (batchNo: string, stockId: number, day: string) => ({
    skuId: 2,
    batchNo,
    stockId,
    productionDate: day && `2026-${day}T00:00:00`,
  })
  await insertSql('batchRecord', [
    batch('old', 21, '01-05'),
    batch('none', 22, ''),
    batch('0314', 22, '03-14'),
    batch('0315', 22, '03-15'),
    batch('0228', 22, '02-28'),
  ])
  const known = await batchesOnDevice(2, { stockId: 21 })
  expect(known.map(({ batchNo }) => batchNo)).toEqual(['old', '0315', '0314', '0228', 'none'])
})
