import { beforeEach, expect, test, vi } from 'vitest'
import { playBackEnd } from '#test/backEnd'
import { useLocalDatabase, type Disk } from '#test/localDatabase'
import { closeSQL, connect, openSqlite } from './connection'
import { runDiagnose } from './invDbDiagnose'
import { repairDb, salvageDb, uploadSalvage } from './salvageCopy'
import {
  deleteInformation,
  insertSql,
  insertSqlBatch,
  modifyInformation,
  queryTotal,
  selectInformation,
} from './SQlite'

let disk: Disk
beforeEach(() => {
  ;({ disk } = useLocalDatabase())
  vi.spyOn(console, 'warn').mockReturnValue()
  mayLose.mockClear()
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

const mayLose = vi.fn(async () => false)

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
  await expect(repairDb(mayLose)).rejects.toThrow('抢救库校验失败, 请先执行"抢救导出": ')

  const salvage = await salvageDb()
  expect(salvage.vacuum).toContain('malformed')
  expect(salvage.counts![0].count).toBe(left)

  const repair = await repairDb(mayLose)
  expect(repair!.backup).toMatch(/^_doc\/inv_corrupt_\d+\.db$/)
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
  await repairDb(mayLose)
  expect(await selectInformation('stocktakingDetail')).toHaveLength(3000)
})

/** Counts one piece of each of these goods, or another number. */
async function count(...skuIds: number[]) {
  await insertSqlBatch(
    'stocktakingDetail',
    skuIds.map((skuId) => ({ billCode: 'PD3', locationCode: '', batchNo: '', skuId, firstQty: 1 })),
  )
  await closeSQL()
}

test('a repair asks before it drops counts that the copy lacks, and refuses if none is needed', async () => {
  await count(1, 2, 3)
  await salvageDb()
  await count(4, 5)
  await insertSql('otherInboundScanCache', { otherinId: 1, skuId: 1, batchNo: '', pickQty: 2 })
  await expect(repairDb(mayLose)).rejects.toThrow('主库完好，不需要修复')
  expect(mayLose).not.toHaveBeenCalled()

  // A quantity that was changed since is in one file only, and the old quantity only in the other.
  await modifyInformation('stocktakingDetail', { firstQty: 7 }, { skuId: 1 })
  await deleteInformation('stocktakingDetail', { skuId: 2 })
  expect(await repairDb(mayLose)).toBeUndefined()
  const madeAt = expect.any(Number)
  expect(mayLose).toHaveBeenCalledWith({
    lines: 5,
    copy: { lines: 3, madeAt },
    lost: 4,
    gained: 2,
    isDamaged: false,
  })
  expect(await queryTotal('stocktakingDetail', 'firstQty')).toBe(10)
  mayLose.mockResolvedValueOnce(true)
  await repairDb(mayLose)
  expect(await queryTotal('stocktakingDetail', 'firstQty')).toBe(3)
})

test('the repair of a damaged database also asks first if readable lines are newer than the copy', async () => {
  await fill()
  await salvageDb()
  await count(9001)
  const lost = damage('goods-1500.')
  await repairDb(mayLose)
  expect(mayLose).toHaveBeenLastCalledWith(
    expect.objectContaining({ lines: 3001 - lost, lost: 1, gained: lost, isDamaged: true }),
  )
})

test.each([false, true])(
  'lines submitted after the copy was made are still known after the repair (damaged: %s)',
  async (isHurt) => {
    await fill()
    await salvageDb()
    const sent = { billCode: 'PD1', locationCode: '', batchNo: '', skuId: 1, firstQty: 1, taken: 1 }
    await insertSql('stocktakingSentLine', sent)
    await insertSql('stocktakingSubmission', { billCode: 'PD1', pages: 1, taken: 1, request: '{}' })
    await closeSQL()
    if (isHurt) damage('goods-1500.')
    expect(await repairDb(mayLose)).toMatchObject({ restored: true })
    expect(await selectInformation('stocktakingDetail')).toHaveLength(3000)
    expect(await selectInformation('stocktakingSentLine')).toMatchObject([sent])
    expect(await selectInformation('stocktakingSubmission')).toHaveLength(isHurt ? 0 : 1)
  },
)

test('a new export replaces an earlier copy that has more lines only if the user agrees', async () => {
  await fill()
  await salvageDb()
  const lost = damage('goods-1500.')
  const keepsFormer = vi.fn(async () => true)
  expect(await salvageDb('', keepsFormer)).toMatchObject({ isFormer: true, counts: [{ count: 3000 }, {}] })
  expect(keepsFormer).toHaveBeenCalledWith({ lines: 3000 - lost }, { lines: 3000, madeAt: expect.any(Number) })

  // Nothing can be read any more.
  disk.damage(main, (bytes) => bytes.fill(0, 0, 4096))
  await expect(salvageDb()).rejects.toThrow('VACUUM INTO 失败: file is not a database')
  await repairDb(mayLose)
  expect(await queryTotal('stocktakingDetail', 'firstQty')).toBe(3000)
  await closeSQL()

  damage('goods-1500.')
  keepsFormer.mockResolvedValue(false)
  expect((await salvageDb('', keepsFormer)).counts![0].count).toBe(3000 - lost)
})

test('an export that fails on a full disk leaves the earlier copy as it was', async () => {
  await fill()
  await salvageDb()
  await count(9001)
  const { length } = await (await connect()).read(main).then((bytes) => new Uint8Array(bytes))
  disk.limit = disk.used() + length / 2
  await expect(salvageDb()).rejects.toThrow('设备存储空间不足')
  disk.limit = Infinity
  disk.damage(main, (bytes) => bytes.fill(0, 0, 4096))
  await repairDb(mayLose)
  expect(await queryTotal('stocktakingDetail', 'firstQty')).toBe(3000)
})

test('the readable part of a damaged database survives when the browser deletes its files', async () => {
  await fill()
  const left = 3000 - damage('goods-1500.')
  await openSqlite()
  disk.clear()
  await closeSQL()
  expect((await salvageDb()).counts![0].count).toBe(left)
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
