import { beforeEach, expect, test, vi } from 'vitest'
import { useLocalDatabase } from '#test/localDatabase'
import { isOpen, run } from './connection'
import { checkDbByVersion } from './migration'
import { tableSchemas } from './schema'
import { insertSql, selectInformation, selectSQL } from './SQlite'

const masks = vi.hoisted(() => [] as string[])
vi.mock(import('@/platform'), async (original) => ({
  ...(await original()),
  withLoading: (text, work) => (masks.push(text), work()),
}))

beforeEach(() => {
  masks.length = 0
  useLocalDatabase()
})

const names = async (type: string) =>
  (await selectSQL({ sql: 'SELECT name FROM sqlite_master WHERE type = ?', values: [type] })).map((row) => row.name)

test('an empty database gets every table and index, without any message', async () => {
  await checkDbByVersion()
  expect(isOpen()).toBe(false)
  expect(await names('table')).toEqual(expect.arrayContaining(Object.keys(tableSchemas)))
  expect(await names('index')).toEqual(expect.arrayContaining(['idx_barcode_group', 'idx_unique_code_group']))
  expect(masks).toEqual([])
})

test('an older database is completed, and rows from tables with old names are copied once', async () => {
  await run([
    { sql: 'CREATE TABLE product (skuId INTEGER, groupId INTEGER, barcode TEXT)' },
    { sql: "INSERT INTO product VALUES (1, 1, 'a')" },
    { sql: 'CREATE TABLE stocktaking (billCode TEXT)' },
    { sql: 'CREATE TABLE stocktakingInfo (billCode TEXT, remark TEXT, old TEXT)' },
    { sql: "INSERT INTO stocktakingInfo VALUES ('PD1', 'kept', 'x')" },
  ])
  const first = checkDbByVersion()
  expect(checkDbByVersion()).toBe(first)
  await first
  await checkDbByVersion()
  expect(masks).toEqual(['正在更新本地数据库, 请稍候'])
  expect(await selectInformation('product')).toMatchObject([{ barcode: 'a', serviceProductEnabled: null }])
  expect(await names('index')).toContain('idx_barcode_group')
  expect(await selectInformation('stocktaking')).toMatchObject([{ billCode: 'PD1', remark: 'kept', stockId: null }])
  expect(await names('table')).not.toContain('stocktakingInfo')
})

test('a table that fails is reported and doesn’t stop the others', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  await run([{ sql: 'CREATE VIEW brand AS SELECT 1 AS x' }])
  await expect(checkDbByVersion()).rejects.toThrow(/^以下表处理失败: brand: [^;]+$/)
  expect(await names('table')).toContain('productUniqueCodeRfid')
})

test('two batches of a SKU are two lines, even in a table whose old key allowed only one', async () => {
  await run([
    {
      sql: 'CREATE TABLE otherInboundScanCache (otherinId INTEGER, skuId INTEGER, batchNo TEXT, pickQty INTEGER, UNIQUE (otherinId, skuId))',
    },
    { sql: "INSERT INTO otherInboundScanCache VALUES (7, 1, 'a', 3)" },
  ])
  await insertSql('otherInboundScanCache', { otherinId: 7, skuId: 1, batchNo: 'b', pickQty: 2 })
  expect((await selectInformation('otherInboundScanCache')).map(({ batchNo, pickQty }) => [batchNo, pickQty])).toEqual([
    ['a', 3],
    ['b', 2],
  ])
})
