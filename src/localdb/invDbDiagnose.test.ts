import { beforeEach, expect, test, vi } from 'vitest'
import { playBackEnd } from '#test/backEnd'
import { useLocalDatabase, type Disk } from '#test/localDatabase'
import { closeSQL } from './connection'
import { repairDb, runDiagnose, salvageDb, uploadSalvage } from './invDbDiagnose'
import { insertSqlBatch, queryTotal, selectInformation } from './SQlite'

let disk: Disk
beforeEach(() => {
  ;({ disk } = useLocalDatabase())
  vi.spyOn(console, 'warn').mockReturnValue()
})

const main = '_doc/inv.db'
const lines = Array.from({ length: 3000 }, (_, i) => ({
  billCode: i % 2 ? 'PD1' : 'PD2',
  locationCode: '',
  batchNo: '',
  skuId: i,
  firstQty: 1,
  productName: `goods-${i}.`,
}))

async function fill() {
  await insertSqlBatch('stocktakingDetail', lines)
  await closeSQL()
}

/** Overwrites the page of the file in which this text is stored, and returns the number of lines on it. */
function damage(text: string) {
  let lost = 0
  disk.damage(main, (bytes) => {
    const content = new TextDecoder('latin1').decode(bytes)
    const pageSize = bytes[16] * 256 + bytes[17]
    const page = Math.floor(content.indexOf(text) / pageSize) * pageSize
    lost = content.slice(page, page + pageSize).match(/goods-/g)!.length
    bytes.fill(0xa5, page, page + pageSize)
  })
  return lost
}

test('an intact database is recognised, and copied completely', async () => {
  await fill()
  const found = await runDiagnose('PD1')
  expect(found).toMatchObject({ integrity: ['ok'], tables: ['sqlite_sequence', 'stocktakingDetail'] })
  expect(found.dbFileSize).toBeGreaterThan(100_000)
  expect(found.counts).toEqual([
    { table: 'stocktakingDetail', count: 3000, countByBill: 1500, error: null },
    { table: 'sqlite_sequence', count: 1, countByBill: null, error: null },
  ])
  expect(await salvageDb()).toMatchObject({ vacuum: 'ok', counts: [{ count: 3000 }, {}] })
})

test('all rows of a damaged database except the destroyed ones are saved into a new one', async () => {
  await fill()
  const left = 3000 - damage('goods-1500.')
  const found = await runDiagnose()
  expect(found.integrityError ?? found.integrity!.join()).not.toBe('ok')
  await expect(repairDb()).rejects.toThrow('抢救库校验失败, 请先执行"抢救导出": ')

  const salvage = await salvageDb()
  expect(salvage.vacuum).toContain('malformed')
  expect(salvage.counts![0].count).toBe(left)

  const repair = await repairDb()
  expect(repair.backup).toMatch(/^_doc\/inv_corrupt_\d+\.db$/)
  expect(await queryTotal('stocktakingDetail', 'firstQty')).toBe(left)
  expect(await selectInformation('stocktakingDetail', { skuId: 2999 })).toMatchObject([
    { productName: 'goods-2999.', DID: 3000 },
  ])
  expect((await runDiagnose()).integrity).toEqual(['ok'])
})

test('a file that is no longer a database is reported, and can be replaced by an earlier copy', async () => {
  await fill()
  await salvageDb()
  disk.damage(main, (bytes) => bytes.fill(0, 0, 4096))
  expect((await runDiagnose()).openError).toBe('file is not a database')
  await repairDb()
  expect(await selectInformation('stocktakingDetail')).toHaveLength(3000)
})

test('the salvaged copy is uploaded as a database', async () => {
  const stored = { isSuccess: true, sourceFileName: 'a.db', fileKey: 'k/a.db', fileSize: 5 }
  const backEnd = playBackEnd({ 'FileTransfer/Upload': [stored] })
  await expect(uploadSalvage()).rejects.toThrow('上传失败: ')
  await fill()
  await salvageDb()
  expect(await uploadSalvage()).toEqual({ fileName: 'a.db', fileUrl: 'k/a.db', fileSize: 5 })
  const form = backEnd.requests[0].body as FormData
  expect(await (form.get('file') as File).slice(0, 15).text()).toBe('SQLite format 3')
  expect(form.get('fileName')).toMatch(/^inv_salvage_\d+\.db$/)
})
