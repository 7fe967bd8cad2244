import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settings } from '@/api'
import { deleteInformation, insertSql, selectInformation } from '@/localdb'
import { events } from '@/platform'
import { hasRfid, type RfidConfig } from '@/scan'
import { useLocalDatabase } from '#test/localDatabase'
import { noConnection, openPage, refused, type Replies } from '#test/openPage'
import { storage } from '#test/storage'

const scanCode = 'SkuManagement/ScanCode'
const coat = { skuId: 7, brandId: 1, skuCode: 'DY-M', barcode: '6901', productName: '大衣', retailPrice: 1299 }
const hex = (text: string) => [...text].map((letter) => letter.charCodeAt(0).toString(16)).join('')

let readTag: (tag: { epc: string }) => void
let page: Awaited<ReturnType<typeof openPage>>
const read = (...codes: string[]) => codes.forEach((code) => readTag({ epc: `${hex(code)}0000` }))
interface Asked {
  fields: { skuCode: string }
}
const sku = {
  [scanCode]: ({ fields }: Asked) =>
    fields.skuCode === 'QH0009' ? refused('条码不存在') : { ...coat, productUniqueCode: fields.skuCode },
}

const open = async (rfidConfig: Partial<RfidConfig> = {}, replies: Replies = sku) => {
  page = await openPage('pages/inv/RFIDPopup/scanBtnRfid', {
    storage: { rfidConfig: { billCode: 'DB1', billType: 2, ...rfidConfig } },
    replies: { 'InvAddLogManagement/AddInvLogList': null, ...replies },
  })
  await vi.waitFor(() => page.find('开始扫描'))
}
const stored = async () =>
  (await selectInformation('productUniqueCodeRfid')).map((row) => `${row.locationCode}/${row.productUniqueCode}`)

useLocalDatabase()
beforeEach(async () => {
  for (const table of ['productUniqueCodeRfid', 'stocktakingDetail'] as const) await deleteInformation(table)
  settings.tagPrefix = 'QH'
  window.nativeShell = {
    model: 'DT50',
    plugins: {
      'TH-PlatformRFID': {
        init() {},
        startInventory() {},
        stopInventory() {},
        onInventoryTag: (read: typeof readTag) => (readTag = read),
      },
    },
  }
})
afterEach(() => {
  page.close()
  window.nativeShell = undefined
})

test('each tag of the chain counts once, also after the page was left, until the bill is reset', async () => {
  expect(hasRfid()).toBe(true)
  await open({ billType: 5, locationCode: 'A' })
  read('QH0001')
  await page.tap('开始扫描')
  read('QH0001', 'QH0001', 'XX0001', 'QH0002')
  await page.settle()
  expect(page.text()).toContain('2 全部标签 2 本次新增')
  await vi.waitFor(async () => expect(await stored()).toEqual(['A/QH0001', 'A/QH0002']))
  page.close()

  await open({ billType: 5, locationCode: 'A' })
  await vi.waitFor(() => expect(page.text()).toContain('2 全部标签 0 本次新增'))
  await page.tap('开始扫描')
  read('QH0002', 'QH0003')
  await page.tap('重置', '确定')
  await vi.waitFor(async () => expect(await stored()).toEqual([]))
  expect(page.text()).toMatch(/0 全部标签.*开始扫描/)
})

test('the bill gets one row for each SKU, after a warning about tags without goods', async () => {
  const taken = vi.fn()
  events.on('rfidSave', taken)
  await open({ emitKey: 'rfidSave', pageKey: 'transfer' })
  await page.tap('开始扫描')
  read('QH0001', 'QH0002', 'QH0009')
  await page.tap('确定')
  await vi.waitFor(() => page.find('1 个标签没有找到对应的商品，只带回其余 2 个？'))
  await page.tap('确定')
  await vi.waitFor(() => expect(taken).toHaveBeenCalled())
  expect(taken.mock.lastCall).toEqual([
    [expect.objectContaining({ skuId: 7, qty: 2, productUniqueCode: ['QH0001', 'QH0002'], retailPrice: 1299 })],
    'transfer',
  ])
})

test('tags whose lookup got no answer are looked up again, and not treated as unknown goods', async () => {
  const taken = vi.fn()
  events.on('rfidSave', taken)
  const batches: Record<string, string> = { QH0001: 'B1', QH0002: 'B2' }
  const answer = ({ fields }: Asked) => ({ ...coat, batchNo: batches[fields.skuCode] })
  const withFault = (asked: Asked) => (asked.fields.skuCode === 'QH0002' ? noConnection() : answer(asked))
  await open({ emitKey: 'rfidSave' }, { [scanCode]: withFault })
  await page.tap('开始扫描')
  read('QH0001', 'QH0002')
  await page.tap('确定')
  await vi.waitFor(() => page.find('1 个标签还没有查到（网络异常）'))
  page.replies[scanCode] = answer
  await page.tap('重试')
  await vi.waitFor(() => expect(taken).toHaveBeenCalled())
  // Each batch has a row of its own.
  expect(taken.mock.lastCall![0]).toMatchObject([
    { skuId: 7, batchNo: 'B1', productUniqueCode: ['QH0001'] },
    { skuId: 7, batchNo: 'B2', productUniqueCode: ['QH0002'] },
  ])
})

test("tags that the bill has taken leave the RFID page, so pieces removed there don't come back", async () => {
  const taken = vi.fn()
  events.on('rfidSave', taken)
  await open({ emitKey: 'rfidSave' })
  await page.tap('开始扫描')
  read('QH0001', 'QH0009')
  await page.tap('确定')
  await vi.waitFor(() => page.find('1 个标签没有找到对应的商品，只带回其余 1 个？'))
  await page.tap('确定')
  await vi.waitFor(() => expect(taken).toHaveBeenCalled())
  expect(await stored()).toEqual(['/QH0001', '/QH0009'])
  events.emit('fastSaveEnd')
  await vi.waitFor(async () => expect(await stored()).toEqual(['/QH0009']))
  page.close()

  await open({ emitKey: 'rfidSave' })
  await vi.waitFor(() => expect(page.text()).toContain('1 全部标签'))
  await page.tap('开始扫描')
  read('QH0001')
  await page.settle()
  expect(page.text()).toContain('2 全部标签 1 本次新增')
})

test("a new line of a count has only the codes of its own pieces, and other brands aren't counted", async () => {
  const bag = { ...coat, skuId: 8, brandId: 2, productUniqueCode: 'QH0003' }
  await open(
    { billCode: 'PD1', billType: 5, brandId: 1 },
    { [scanCode]: ({ fields }: Asked) => (fields.skuCode === 'QH0003' ? bag : sku[scanCode]({ fields })) },
  )
  await page.tap('开始扫描')
  read('QH0001', 'QH0002', 'QH0003')
  await page.tap('确定')
  await vi.waitFor(() => expect(storage.get('rfidFlag')).toBe(true))
  const rows = await selectInformation('stocktakingDetail', { billCode: 'PD1' })
  expect(rows.map((row) => [row.firstQty, row.productUniqueCode])).toEqual([[2, 'QH0001,QH0002']])
  page.find('1 个标签的商品不属于本单限定的品牌或类目，没有计入')
})

test("pieces whose batch the device doesn't know are counted on the line of the known batch", async () => {
  await insertSql('product', { ...coat, groupId: 1 })
  await insertSql('uniqueRecord', { groupId: 1, skuId: 7, productUniqueCode: 'QH0001' })
  const line = { billCode: 'PD1', skuId: 7, batchNo: 'B1', locationCode: '', uniqueMgt: true, firstQty: 0 }
  await insertSql('stocktakingDetail', [{ ...line, productUniqueCode: [] }])
  await open({ billCode: 'PD1', billType: 5 }, { [scanCode]: { ...coat, batchNo: 'B1' } })
  await page.tap('开始扫描')
  read('QH0001', 'QH0002', 'QH0003')
  await page.tap('确定')
  await vi.waitFor(() => expect(storage.get('rfidFlag')).toBe(true))
  const rows = await selectInformation('stocktakingDetail', { billCode: 'PD1' })
  expect(rows.map((row) => [row.batchNo, row.firstQty])).toEqual([['B1', 3]])
})

test('a count without a network finds its goods on the device, and counts no code twice', async () => {
  await insertSql('product', { ...coat, groupId: 1 })
  await insertSql(
    'uniqueRecord',
    ['QH0001', 'QH0002', 'QH0003'].map((productUniqueCode) => ({ groupId: 1, skuId: 7, productUniqueCode })),
  )
  const line = { billCode: 'PD1', skuId: 7, batchNo: '', uniqueMgt: true, firstQty: 1 }
  await insertSql('stocktakingDetail', [
    { ...line, locationCode: 'A', productUniqueCode: ['QH0001'] },
    { ...line, locationCode: 'B', productUniqueCode: ['QH0003'] },
  ])
  await open({ billCode: 'PD1', billType: 5, locationCode: 'A' }, { [scanCode]: noConnection() })
  await page.tap('开始扫描')
  read('QH0001', 'QH0002', 'QH0003')
  await page.tap('确定')
  await vi.waitFor(() => expect(storage.get('rfidFlag')).toBe(true))
  const rows = await selectInformation('stocktakingDetail', { billCode: 'PD1' })
  expect(rows.map((row) => [row.locationCode, row.firstQty, row.productUniqueCode])).toEqual([
    ['A', 2, 'QH0001,QH0002'],
    ['B', 1, 'QH0003'],
  ])
  expect(page.text()).toContain('1 个标签已在其他分区盘点')
})
