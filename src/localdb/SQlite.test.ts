// @vitest-environment node
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { Disk, openWindow, useLocalDatabase } from '#test/localDatabase'
import { closeSQL, mainFile, countRisk, run, useDriver } from './connection'
import type { Driver } from './drivers/driver'
import type { TableName } from './schema'
import {
  deleteInformation,
  insertSql,
  insertSqlBatch,
  modifyInformation,
  queryTotal,
  selectInformation,
  selectSQL,
} from './SQlite'

let disk: Disk
let driver: Driver
beforeEach(() => void ({ disk, driver } = useLocalDatabase()))

const line = (skuId: number, more: object = {}) => ({
  billCode: 'PD1',
  locationCode: '',
  batchNo: '',
  skuId,
  firstQty: 1,
  ...more,
})
const bills = async () => (await selectInformation('stocktakingDetail')).map((row) => `${row.billCode}/${row.skuId}`)

test('values are stored in the type of their column, and SQL in them stays text', async () => {
  const name = `it's "x"; DROP TABLE product; -- skuName`
  await insertSql('product', {
    groupId: 1,
    skuId: '7',
    skuName: name,
    uniqueMgt: true,
    ouIds: [1, null, 3],
    retailPrice: 1.5,
    brandId: null,
    other: 1,
  })
  const [row] = await selectInformation('product', { skuName: name })
  expect(row).toMatchObject({ skuId: 7, uniqueMgt: 'true', ouIds: '1,,3', retailPrice: '1.5', brandId: 'null' })
  await insertSql('uniqueRecord', { skuId: 1, uniqueList: [{ productUniqueCode: 'A' }, { productUniqueCode: 'B' }] })
  expect(await selectInformation('uniqueRecord')).toMatchObject([{ productUniqueCode: 'A,B' }])
})

test('names of tables and columns that aren’t in the schema are refused', async () => {
  const hostile = 'skuId = 1 OR 1=1 --' as 'skuId'
  await expect(deleteInformation('product', { [hostile]: 1 })).rejects.toThrow('没有字段')
  await expect(selectInformation('product', [{ key: 'skuId', value: 1, operator: '= 1 OR' as '=' }])).rejects.toThrow(
    '不支持的条件',
  )
  await expect(selectInformation('sqlite_master' as TableName)).rejects.toThrow('错误查询')
  await expect(modifyInformation('product', {})).rejects.toThrow('修改集合不可为空')
})

test('a repeated row is dropped, except a product, which insertSql replaces', async () => {
  const product = { groupId: 1, skuId: 1, skuName: 'old' }
  await insertSql('product', [product, { ...product, skuName: 'new' }])
  await insertSqlBatch('product', [{ ...product, skuName: 'newer' }])
  expect(await selectInformation('product')).toMatchObject([{ skuName: 'new' }])
  await insertSql('stocktakingDetail', [line(1), line(1, { firstQty: 9 })])
  expect(await selectInformation('stocktakingDetail')).toMatchObject([{ firstQty: 1, DID: 1 }])
})

test('many rows are stored at once, even with different columns', async () => {
  const rows = Array.from({ length: 300 }, (_, skuId) =>
    line(skuId, skuId % 7 ? {} : { remark: 1, barcode: `B${skuId}` }),
  )
  await insertSql('stocktakingDetail', [...rows, line(7, { firstQty: 9 })])
  const stored = await selectInformation('stocktakingDetail')
  expect(stored.map(({ skuId, firstQty, barcode }) => [skuId, firstQty, barcode])).toEqual(
    rows.map(({ skuId }) => [skuId, 1, skuId % 7 ? null : `B${skuId}`]),
  )
})

test('an order that is downloaded again keeps its local fields; the newest orders come first', async () => {
  await insertSql('stocktaking', [
    { id: 1, billCode: 'A', remark: 'mine', zoning: 'x' },
    { id: 3, billCode: 'C' },
    { id: 2, billCode: 'B' },
  ])
  await insertSqlBatch('stocktaking', [{ id: 9, billCode: 'A', remark: 'theirs', zoning: 'y', isLocal: true }])
  const orders = await selectInformation('stocktaking', [], { MaxResultCount: 5, SkipCount: 1 })
  expect(orders.total).toBe(3)
  expect(orders.data).toMatchObject([
    { billCode: 'B' },
    { billCode: 'A', id: 1, remark: 'mine', zoning: 'y', isLocal: 'false' },
  ])
})

test('conditions with operators, lists or any letter case find, sum, change and delete rows', async () => {
  await insertSql('stocktakingDetail', [
    line(1, { barcode: 'aB' }),
    line(2, { locationCode: 'Z1', firstQty: 5 }),
    line(3, { billCode: 'PD2' }),
  ])
  expect(
    await selectInformation('stocktakingDetail', [{ key: 'barcode', value: 'Ab', collateNocase: true }]),
  ).toHaveLength(1)
  expect(
    await selectInformation('stocktakingDetail', [{ key: 'locationCode', value: '', operator: 'is not' }]),
  ).toMatchObject([{ skuId: 2 }])
  expect(await queryTotal('stocktakingDetail', 'firstQty', { billCode: 'PD1' })).toBe(6)
  expect(await queryTotal('stocktakingDetail', 'firstQty', { billCode: 'none' })).toBe(0)
  await modifyInformation('stocktakingDetail', { firstQty: 2 }, { skuId: [1, 3] })
  expect(await queryTotal('stocktakingDetail', 'firstQty', { firstQty: 2 })).toBe(4)
  await modifyInformation('stocktakingDetail', { firstQty: 0.1 }, { skuId: [1, 2, 3] })
  expect(await queryTotal('stocktakingDetail', 'firstQty')).toBe(0.3)
  await deleteInformation('stocktakingDetail', { skuId: [] })
  await deleteInformation('stocktakingDetail', { skuId: [1, 2] })
  expect(await bills()).toEqual(['PD2/3'])
})

test('a batch that fails stores nothing, and doesn’t affect other writes', async () => {
  await insertSql('stocktakingDetail', line(1))
  await run([
    {
      sql: `CREATE TRIGGER stop BEFORE INSERT ON stocktakingDetail WHEN new.skuId = 99 BEGIN SELECT raise(ABORT, 'no'); END`,
    },
  ])
  const batch = insertSqlBatch('stocktakingDetail', [line(10), line(99)])
  const other = insertSql('stocktakingDetail', line(2))
  const second = insertSqlBatch('stocktakingDetail', [line(3)])
  await expect(batch).rejects.toThrow('no')
  await Promise.all([other, second])
  expect(await bills()).toEqual(['PD1/1', 'PD1/2', 'PD1/3'])
})

test('stored rows survive a power cut in the middle of a batch', async () => {
  await insertSql('stocktakingDetail', line(1))
  await run([{ sql: 'BEGIN' }, { sql: "INSERT INTO stocktakingDetail (skuId, billCode) VALUES (2, 'PD1')" }])
  useDriver(openWindow(disk.afterCrash()))
  expect(await bills()).toEqual(['PD1/1'])
  expect(await selectSQL('PRAGMA integrity_check')).toEqual([{ integrity_check: 'ok' }])
})

test('a second window gets an error until the first one closes the files, and no row is lost', async () => {
  await insertSql('stocktakingDetail', line(1))
  const count = [{ sql: 'SELECT count(*) AS n FROM stocktakingDetail' }]
  await expect(openWindow(disk).run(mainFile, count)).rejects.toMatchObject({ code: 'elsewhere' })
  // After a reload the page waits, because the previous page closes the files a little late.
  const reloaded = openWindow(disk, 2000).run(mainFile, count)
  setTimeout(closeSQL, 150)
  expect(await reloaded).toEqual([[{ n: 1 }]])
})

test('a folder locked by a killed browser is waited for, and not reported as missing support', async () => {
  disk.isTaken = true
  const count = [{ sql: 'SELECT 1 AS n' }]
  await expect(openWindow(disk).run(mainFile, count)).rejects.toMatchObject({ code: 'elsewhere' })
  const again = openWindow(disk, 2000).run(mainFile, count)
  setTimeout(() => (disk.isTaken = false), 150)
  expect(await again).toEqual([[{ n: 1 }]])
})

describe('when iOS has ended the storage while the app was in the background', () => {
  test('any next call opens the files again, and each row is there once', async () => {
    for (const skuId of [1, 2]) {
      await insertSql('stocktakingDetail', line(skuId))
      disk.end()
    }
    await closeSQL()
    await insertSqlBatch('stocktakingDetail', [line(3), line(4)])
    await closeSQL()
    disk.end()
    expect(await bills()).toEqual(['PD1/1', 'PD1/2', 'PD1/3', 'PD1/4'])
    await insertSql('stocktakingDetail', line(5))
    for (const next of [
      () => driver.copy(mainFile, 'copy.db'),
      () => driver.move('copy.db', 'moved.db'),
      () => run([{ sql: 'VACUUM INTO ?', values: ['/whole.db'] }]),
      () => driver.remove('whole.db'),
    ]) {
      disk.end()
      await next()
    }
    disk.end()
    expect(await Promise.all(['copy.db', 'whole.db'].map(driver.size))).toEqual([-1, -1])
    const count = [{ sql: 'SELECT count(*) AS n FROM stocktakingDetail' }]
    expect(await driver.run('moved.db', count)).toEqual([[{ n: 5 }]])
  })

  test('a batch is stored once and as a whole, at whichever moment the storage ends', async () => {
    await insertSql('stocktakingDetail', line(1))
    const rows = Array.from({ length: 100 }, (_, index) => line(index + 2, { productName: 'x'.repeat(1000) }))
    // Each run closes the files a little later, until the whole batch is stored before they are closed.
    for (let accesses = 0, left = -1; left < 0; accesses += 15) {
      const own = disk.afterCrash()
      useDriver(openWindow(own))
      left = accesses
      own.onAccess = () => void (left-- || own.end())
      await insertSqlBatch('stocktakingDetail', rows)
      expect(await queryTotal('stocktakingDetail', 'firstQty')).toBe(101)
      expect(await selectSQL('PRAGMA integrity_check')).toEqual([{ integrity_check: 'ok' }])
    }
  })

  test('a call is repeated only if it failed because the storage had ended', async () => {
    await run([{ sql: 'CREATE TABLE piece (n)' }])
    disk.end()
    const add = { sql: 'INSERT INTO piece VALUES (1)' }
    await run([add])
    await expect(run([add, { sql: 'INSERT INTO missing VALUES (1)' }])).rejects.toThrow('no such table')
    expect(await selectSQL('SELECT count(*) AS n FROM piece')).toEqual([{ n: 2 }])
    disk.end()
    disk.limit = 0
    await expect(run([add])).rejects.toMatchObject({ code: 'full' })
  })

  test('rows that another window stores meanwhile stay, and this one goes on once that has closed', async () => {
    await insertSql('stocktakingDetail', line(1))
    disk.end()
    const other = openWindow(disk)
    await other.run(mainFile, [{ sql: "INSERT INTO stocktakingDetail (skuId, billCode) VALUES (2, 'PD1')" }])
    await expect(insertSql('stocktakingDetail', line(3))).rejects.toMatchObject({ code: 'elsewhere' })
    await other.close(mainFile)
    await insertSql('stocktakingDetail', line(3))
    expect(await bills()).toEqual(['PD1/1', 'PD1/2', 'PD1/3'])
  })

  test('files that were closed before seem to be in use at the first try, and open at the second', async () => {
    await insertSql('stocktakingDetail', line(1))
    await closeSQL()
    disk.end()
    // Another part of this page has used the storage meanwhile.
    disk.folder()
    await expect(insertSql('stocktakingDetail', line(2))).rejects.toMatchObject({ code: 'elsewhere' })
    await insertSql('stocktakingDetail', line(2))
    expect(await bills()).toEqual(['PD1/1', 'PD1/2'])
  })
})

test('a full disk is reported, and stored rows stay', async () => {
  await insertSql('stocktakingDetail', line(1))
  disk.limit = 0
  const rows = Array.from({ length: 5000 }, (_, i) => line(i + 2, { productName: 'x'.repeat(100) }))
  await expect(insertSqlBatch('stocktakingDetail', rows)).rejects.toMatchObject({
    code: 'full',
    message: expect.stringContaining('设备存储空间不足'),
  })
  disk.limit = Infinity
  await insertSql('stocktakingDetail', line(2))
  expect(await bills()).toEqual(['PD1/1', 'PD1/2'])
})

describe('when a browser with a full disk deletes the files of the database', () => {
  const more = (skuId: number) => line(skuId, { productName: 'x'.repeat(100_000) })
  const fill = async () => {
    disk.clear()
    disk.limit = 0
    await expect(insertSql('stocktakingDetail', more(9))).rejects.toMatchObject({ code: 'full' })
  }

  test('an open database writes them again once there is space, and warns of the loss until then', async () => {
    await insertSql('stocktakingDetail', line(1))
    await fill()
    expect(countRisk.value).toBe('cleared')
    // `closeSQL` must leave the files open, since they would be lost if it closed them.
    await closeSQL()
    await expect(driver.move(mainFile, 'backup.db')).rejects.toThrow()
    expect(await bills()).toEqual(['PD1/1'])
    disk.limit = Infinity
    await insertSql('stocktakingDetail', line(2))
    expect(countRisk.value).toBeUndefined()
    await insertSql('stocktakingDetail', line(3))
    await closeSQL()
    await insertSql('stocktakingDetail', line(4))
    useDriver(openWindow(disk.afterCrash()))
    expect(await bills()).toEqual(['PD1/1', 'PD1/2', 'PD1/3', 'PD1/4'])
  })

  test('a closed database creates new ones at the next call', async () => {
    await insertSql('stocktakingDetail', line(1))
    await closeSQL()
    disk.clear()
    await insertSql('stocktakingDetail', line(2))
    expect(await bills()).toEqual(['PD1/2'])
  })
})

test('look-ups while scanning use an index', async () => {
  await selectInformation('product')
  await selectInformation('uniqueRecord')
  const plan = async (table: string, column: string) =>
    JSON.stringify(
      await selectSQL(
        `EXPLAIN QUERY PLAN SELECT * FROM ${table} WHERE ${column} = 'a' COLLATE NOCASE AND groupId = 1 ORDER BY rowid`,
      ),
    )
  expect(await plan('product', 'barcode')).toContain('USING INDEX idx_barcode_group (barcode=? AND groupId=?)')
  expect(await plan('uniqueRecord', 'productUniqueCode')).toContain(
    'USING INDEX idx_unique_code_group (productUniqueCode=? AND groupId=?)',
  )
})

test('a window that can’t open one more file lets go of the others, and can open them later', async () => {
  const make = (file: string) => driver.run(file, [{ sql: 'CREATE TABLE piece (n)' }]).then(() => driver.close(file))
  for (const file of '123456') await make(file)
  const { files } = disk as unknown as { files: Map<string, unknown> }
  const refused = vi.spyOn(files, 'set').mockImplementation(() => {
    throw new DOMException('', 'InvalidStateError')
  })
  await expect(make('7')).rejects.toMatchObject({ code: 'elsewhere' })
  refused.mockRestore()
  await make('7')
})
