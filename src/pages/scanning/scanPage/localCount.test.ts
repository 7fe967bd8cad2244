import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, h, nextTick } from 'vue'
import type { ScanPageQuestion } from '@/bills/questions'
import './ScanPage.vue'
import { deleteInformation, insertSql, selectInformation } from '@/localdb'
import { definePages, registerPages } from '@/platform'
import { startScanInputs } from '@/scan'
import { setSubmitFlag } from '@/stocktaking'
import { setSkuList, setZoneData, state } from '@/store'
import { useDriver, useLocalDatabase } from '#test/localDatabase'
import { noConnection, openPage, type Replies } from '#test/openPage'
import { storage } from '#test/storage'

startScanInputs()
registerPages(
  definePages('test', { order: { load: async () => ({ default: defineComponent(() => () => h('p', '盘点单')) }) } }),
)
const { disk, driver } = useLocalDatabase()

const shirt = {
  groupId: 1,
  skuId: 1,
  skuCode: 'S1',
  barcode: 'AB01',
  productName: '上衣',
  ouIds: [3, 4],
  uniqueMgt: false,
  lotMgt: false,
}
const coat = { ...shirt, skuId: 2, skuCode: 'S2', barcode: 'AB02', productName: '大衣', uniqueMgt: true }
const foreign = { ...shirt, skuId: 3, skuCode: 'S3', barcode: 'AB03', ouIds: [9] }
const lineOf = (skuId: number, firstQty: number, more = {}) => ({
  billCode: 'PD1',
  locationCode: '',
  skuId,
  batchNo: '',
  productName: '上衣',
  firstQty,
  ...more,
})

let page: Awaited<ReturnType<typeof openPage>>
beforeEach(async () => {
  for (const table of ['product', 'uniqueRecord', 'stocktakingDetail', 'record'] as const)
    await deleteInformation(table)
  await insertSql('record', { tableName: 'product' })
  await insertSql('product', [shirt, coat, foreign])
  await insertSql('uniqueRecord', { groupId: 1, skuId: 2, productUniqueCode: 'U7' })
  vi.spyOn(console, 'error').mockReturnValue()
})
afterEach(() => {
  disk.limit = Infinity
  page.close()
})

async function open(config: ScanPageQuestion = {}, replies: Replies = {}, isOnlineScan = false, left = {}) {
  const fastConfig = {
    isLocalDatabase: true,
    qtyKey: 'firstQty',
    billCode: 'PD1',
    outOuId: 3,
    hasUnique: true,
    ...config,
  }
  const systemParamsForScan = { Sys0025: '1', Sys0026: '0', Sys0027: '2', Sys0082: '0' }
  page = await openPage('test/order', {
    storage: { fastConfig, systemParamsForScan, isOnlineScan, ...left },
    replies: { 'InvAddLogManagement/AddInvLogList': null, ...replies },
  })
  await page.stack.open('pages/inv/offlineScan/offlineScan')
}

async function scan(...codes: string[]) {
  const answers: string[] = []
  for (const code of codes) {
    const before = document.querySelector('.scan-answer')!.innerHTML
    window.dispatchEvent(new CustomEvent('NativeScanEvent', { detail: { code } }))
    await vi.waitFor(() => expect(document.querySelector('.scan-answer')!.innerHTML).not.toBe(before))
    answers.push(
      [...document.querySelectorAll('.scan-answer p, .scan-answer b')].map((part) => part.textContent).join(' '),
    )
  }
  return answers
}
const stored = async () =>
  (await selectInformation('stocktakingDetail')).map((row) => [
    row.locationCode,
    row.skuId,
    row.firstQty,
    row.productUniqueCode,
  ])

test('a count on the device continues from its stored lines, and is stored when the page closes', async () => {
  await insertSql('stocktakingDetail', [lineOf(1, 7), lineOf(1, 2, { locationCode: 'Z' })])
  await setSubmitFlag('PD1', true)
  await open({}, { 'SkuManagement/ScanCode': null })
  expect(await scan('ab01', 'u7', 'AB03', 'AB09', 'AB02')).toEqual([
    '上衣 8',
    '大衣 1',
    '条码或唯一码: AB03不属于当前业务组织',
    '条码或唯一码: AB09不存在',
    '启用唯一码的商品只能扫描唯一码',
  ])
  await page.tap('确定（9 件）', '继续')
  await vi.waitFor(() => expect(page.stack.top?.route).toBe('test/order'))
  expect(await stored()).toEqual([
    ['', 1, 8, ''],
    ['Z', 1, 2, null],
    ['', 2, 1, 'U7'],
  ])
  expect([
    storage.get('scanFlag'),
    storage.get('fastResult'),
    await selectInformation('stocktakingSubmitRecord'),
  ]).toEqual([true, undefined, []])
})

test('a zone begins with its lines of the order, refuses codes of other zones, and returns its lines', async () => {
  await insertSql('stocktakingDetail', lineOf(2, 3, { locationCode: 'A', uniqueMgt: false, productUniqueCode: ['U7'] }))
  setZoneData([
    { locationCode: 'A', skuId: 2, firstQty: 1 },
    { locationCode: 'B', skuId: 1, firstQty: 4 },
  ])
  setSkuList([{ ...shirt, locationCode: 'B', firstQty: 4 }])
  await open({ isZoning: true, locationCode: 'B' })
  expect(await scan('AB01', 'U7')).toEqual(['上衣 5', '分区: A 已录入该唯一码, 不能重复录入'])
  await page.tap('返回', '继续')
  await vi.waitFor(() => expect(page.stack.top?.route).toBe('test/order'))
  expect(state.zoneData).toMatchObject([{ locationCode: 'A' }, { locationCode: 'B', skuId: 1, firstQty: 5 }])
  expect(await stored()).toEqual([
    ['A', 2, 3, 'U7'],
    ['B', 1, 5, ''],
  ])
})

test('of a long order only the first lines are loaded, and others when their goods are scanned', async () => {
  const listed = Array.from({ length: 250 }, (_, index) =>
    lineOf(index + 100, 1, { id: index + 1, barcode: `L${index + 1}`, productName: `商品 ${index + 1}` }),
  )
  await insertSql('stocktakingDetail', listed)
  await open()
  await vi.waitFor(() => page.find('确定（250 件）'))
  expect(page.text()).not.toContain('商品 240')
  expect(await scan('l240', 'L250')).toEqual(['商品 240 2', '商品 250 2'])
  await page.tap('反扫描')
  expect(await scan('L240', 'L1', 'L240', 'L1')).toEqual([
    '商品 240 1',
    '商品 1 0',
    '商品 240 0',
    '条码或唯一码: L1 未录入，无法反扫描',
  ])
  await page.tap('确定（249 件）', '继续')
  await vi.waitFor(() => expect(page.stack.top?.route).toBe('test/order'))
  const rows = await selectInformation('stocktakingDetail')
  expect([rows.length, rows[0].firstQty, rows[239].firstQty, rows[249].firstQty]).toEqual([250, 0, 0, 2])
})

test("goods that the device doesn't know are looked up online, and then stored on the device", async () => {
  const hat = { ...shirt, skuId: 5, skuCode: 'S5', barcode: 'AB05', productName: '帽子' }
  await open({}, { 'SkuManagement/ScanCode': hat, 'SysSystemManagement/GetAllList': [] }, true)
  expect(await scan('AB05')).toEqual(['帽子 1'])
  await vi.waitFor(async () =>
    expect(await selectInformation('product', { skuId: 5 })).toMatchObject([{ barcode: 'AB05', ouIds: '3,4' }]),
  )
  page.replies['SkuManagement/ScanCode'] = noConnection()
  expect(await scan('AB06')).toEqual(['网络连接异常！'])
})

test("codes still being looked up below another page don't keep the user there, and are stored", async () => {
  let arrive = () => {}
  const late = new Promise<object>(
    (resolve) => (arrive = () => resolve({ ...shirt, skuId: 5, barcode: 'AB05', productName: '帽子' })),
  )
  await open({}, { 'SkuManagement/ScanCode': () => late, 'SysSystemManagement/GetAllList': [] }, true)
  for (const code of ['AB05', 'AB01']) window.dispatchEvent(new CustomEvent('NativeScanEvent', { detail: { code } }))
  await page.stack.open('test/order')
  arrive()
  await page.settle()
  expect(await page.stack.mayClear()).toBe(true)
  page.stack.clear()
  await vi.waitFor(async () =>
    expect(await stored()).toEqual([
      ['', 5, 1, ''],
      ['', 1, 1, ''],
    ]),
  )
})

test('a full disk is reported before the page closes, and the count is stored once there is room', async () => {
  await insertSql('product', { ...shirt, productName: '长'.repeat(50_000) })
  await open()
  disk.limit = 0
  await scan('AB01')
  await page.tap('返回')
  await vi.waitFor(() =>
    page.find('设备存储空间不足，数据未保存，请清理空间后重试。最后的盘点数量没有保存到本机，确定离开？'),
  )
  await page.tap('取消')
  disk.limit = Infinity
  await page.tap('确定（1 件）')
  await vi.waitFor(() => expect(page.stack.top?.route).toBe('test/order'))
  expect(await stored()).toEqual([['', 1, 1, '']])
})

test('a device that knows none of the goods counts them all the same while there is a network', async () => {
  await deleteInformation('product')
  await open({}, { 'SkuManagement/ScanCode': { ...shirt, retailPrice: 9 } })
  expect(await scan('AB01')).toEqual(['上衣 1'])
  page.replies['SkuManagement/ScanCode'] = noConnection()
  // A good piece isn't put aside because nobody has answered.
  expect(await scan('AB09')).toEqual(['本机没有此商品，网络没有响应，请再扫一次'])
})

test('a code that was unknown without a network is looked up again once there is one', async () => {
  await deleteInformation('record')
  const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  dispatchEvent(new Event('offline'))
  await open({}, { 'SkuManagement/ScanCode': { ...shirt, skuId: 7, productName: '新款', barcode: 'AB77' } })
  // Goods that were stored after a scan are no download.
  expect((await scan('AB77'))[0]).toContain('先下载商品资料')
  online.mockRestore()
  dispatchEvent(new Event('online'))
  await new Promise((resolve) => setTimeout(resolve, 350))
  expect(await scan('AB77')).toEqual(['新款 1'])
})

test('a piece counts once, whether the app was killed before or after its count was written', async () => {
  const name = 'codes:scanPage/PD1/'
  await insertSql('stocktakingDetail', lineOf(1, 7))
  await open()
  // Checked before the scan and right after it: a busy machine may have written the count by the time of its answer.
  const disks = [disk.afterCrash()]
  const scanned = scan('AB01')
  await nextTick()
  const codes = storage.get(name)
  await scanned
  await vi.waitFor(() => expect(storage.get(name)).toBeUndefined())
  disks.push(disk.afterCrash())
  for (const left of disks) {
    page.close()
    useLocalDatabase(left)
    await open({}, {}, false, { [name]: codes })
    await vi.waitFor(() => expect(storage.get(name)).toBeUndefined())
    expect(await stored()).toEqual([['', 1, 8, expect.anything()]])
  }
  page.close()
  useDriver(driver)
})
