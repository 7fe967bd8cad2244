import { beforeEach, expect, test, vi } from 'vitest'
import { insertSql, run, selectInformation } from '@/localdb'
import { playBackEnd } from '#test/backEnd'
import { useLocalDatabase, withLongerKey, type Disk } from '#test/localDatabase'
import { unwrittenLines } from './kept'
import { setSubmitFlag, type ScanLine } from './lines'
import { LineWriter } from './LineWriter'

let disk: Disk
let driver: ReturnType<typeof useLocalDatabase>['driver']
beforeEach(() => {
  ;({ disk, driver } = useLocalDatabase())
  vi.spyOn(console, 'error').mockReturnValue()
  vi.useFakeTimers()
  return () => vi.useRealTimers()
})

const place = { billCode: 'PD1', locationCode: 'Z1', groupId: 1 }
const newWriter = () => new LineWriter({ place: () => place })
const line = (skuId: number, firstQty = 1): ScanLine => ({ skuId, firstQty, productUniqueCode: [] })
const stored = async () => (await selectInformation('stocktakingDetail')).map((row) => [row.skuId, row.firstQty])
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

test('quick scans of a line are written once, with its latest quantity', async () => {
  const writer = newWriter()
  const shirt = line(1)
  await setSubmitFlag('PD1', true)
  for (shirt.firstQty = 1; shirt.firstQty < 4; shirt.firstQty++) {
    writer.touch(shirt)
    await pass(200)
  }
  shirt.firstQty = 3
  expect(await stored()).toEqual([])
  await pass(100)
  expect(await stored()).toEqual([[1, 3]])
  expect(await selectInformation('stocktakingSubmitRecord')).toEqual([])
  expect(await selectInformation('stocktakingZoneRecord')).toMatchObject([
    { billCode: 'PD1', locationCode: 'Z1', selected: 1 },
  ])
})

test('a line keeps one count in a version with a longer key, and after it is rolled back', async () => {
  async function countOn(firstQty: number) {
    newWriter().touch(line(1, firstQty))
    await pass(300)
    return stored()
  }
  await countOn(50)
  expect(await withLongerKey('stocktakingDetail', driver, () => countOn(51))).toEqual([[1, 51]])
  expect(await countOn(52)).toEqual([[1, 52]])
  await run([{ sql: "UPDATE stocktakingDetail SET shelf = 'A'" }])
  expect(await countOn(53)).toEqual([[1, 53]])
})

test('a count without any pause is stored while it is going on', async () => {
  const writer = newWriter()
  const shirt = line(1, 0)
  await stored()
  while (Number(shirt.firstQty) < 12) {
    shirt.firstQty = Number(shirt.firstQty) + 1
    writer.touch(shirt)
    await pass(200)
  }
  expect(await stored()).not.toEqual([])
})

test('no count is lost and no deleted line returns, whatever happens before the first write', async () => {
  const writer = newWriter()
  const [edited, reversed, counted] = [line(1), line(2), line(3)]
  await insertSql('stocktakingDetail', { ...place, skuId: 3, batchNo: '', firstQty: 7 })
  for (const each of [edited, reversed, counted]) writer.touch(each, 'newLine')
  edited.firstQty = 9
  writer.touch(edited, 'input')
  writer.remove(reversed)
  await writer.flush()
  expect(await stored()).toEqual([
    [3, 1],
    [1, 9],
  ])
  await pass(1000)
  expect(await stored()).toHaveLength(2)
})

test('changes that a reload has interrupted are written first', async () => {
  await stored()
  const writer = newWriter()
  writer.touch(line(1, 5), 'newLine')
  const before = disk.afterCrash()
  window.dispatchEvent(new Event('beforeunload'))
  useLocalDatabase(before)
  const next = newWriter()
  await next.flush()
  expect(await stored()).toEqual([[1, 5]])
})

test('a write that ends while the page is left doesn’t drop later changes', async () => {
  await stored()
  const writer = newWriter()
  writer.touch(line(1), 'newLine')
  const first = writer.flush()
  await Promise.resolve()
  writer.touch(line(2), 'newLine')
  window.dispatchEvent(new Event('beforeunload'))
  await first
  expect(unwrittenLines.get()?.changes).toHaveLength(2)
  await writer.flush()
  expect(unwrittenLines.get()).toBeUndefined()
})

test('once a full device has space again, the counts from meanwhile are stored without another scan', async () => {
  playBackEnd({ 'InvAddLogManagement/AddInvLogList': null })
  const writer = newWriter()
  await stored()
  disk.limit = 0
  writer.touch({ ...line(1), productName: 'x'.repeat(100_000) }, 'newLine')
  await pass(1000)
  disk.limit = Infinity
  await pass(10_000)
  expect([await stored(), writer.fault.value]).toEqual([[[1, 1]], ''])
})

test('a failed write is reported, and repeated with the next change', async () => {
  const backEnd = playBackEnd({ 'InvAddLogManagement/AddInvLogList': null })
  const writer = newWriter()
  await stored()
  disk.limit = 0
  writer.touch({ ...line(1), productName: 'x'.repeat(100_000) }, 'newLine')
  await pass(300)
  expect(backEnd.requests[0].body).toMatchObject([
    { apiKey1: 'offlineScan.insertDetail', apiKey2: 'PD1', remark: expect.stringContaining('设备存储空间不足') },
  ])
  await expect(writer.flush()).rejects.toMatchObject({ code: 'full' })
  await pass(5000)
  expect(writer.fault.value).toContain('设备存储空间不足')
  disk.limit = Infinity
  writer.touch(line(2))
  await pass(300)
  expect(writer.fault.value).toBe('')
  expect(await stored()).toEqual([
    [1, 1],
    [2, 1],
  ])
})
