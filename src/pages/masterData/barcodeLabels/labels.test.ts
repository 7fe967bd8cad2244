import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { events } from '@/platform'
import { noConnection, openPage, refused, type Replies } from '#test/openPage'
import { recordingPlugin } from '#test/receipt'
import type { Sent } from '#test/backEnd'
import { storage } from '#test/storage'
import { appendScannedBills, asPrintItem, labelRow } from './items'
import './LabelPage.vue'
import './LogPage.vue'

const folder = 'pages/BasicData/BasicMoudle/printBarcode'
const line = (id: number) => ({
  id,
  barcode: `690${id}`,
  productCode: `P${id}`,
  productName: `上衣${id}`,
  retailPrice: 99,
  billQty: 1,
})
const lines = Array.from({ length: 25 }, (_, index) => line(index + 1))
const paged = ({ fields }: Sent) => ({
  items: lines.slice(Number(fields.SkipCount), Number(fields.SkipCount) + Number(fields.MaxResultCount)),
  totalCount: lines.length,
})
const usual: Replies = {
  'PrintTemplateManagement/GetUserPrint': { printer_type: 1, barcodePrinterIp: '192.168.1.71' },
  'PrintTemplateManagement/SaveUserPrint': null,
  'PrintTemplateManagement/SaveBarcodePrintLog': true,
  'PurchaseReport/QueryPrintBarCodeData': paged,
  'SkuManagement/GetProductDetail': paged,
  'SkuManagement/ScanCode': line(7),
}
let page: Awaited<ReturnType<typeof openPage>>
let calls: string[]
/** How often the printer answers before it falls silent. */
let answers = Infinity
const open = async (replies: Replies = {}, query = '') =>
  (page = await openPage(`${folder}/printBarcodeList${query}`, { replies: { ...usual, ...replies } }))
beforeEach(() => {
  vi.useFakeTimers({ shouldAdvanceTime: true, advanceTimeDelta: 100 })
  calls = []
  answers = Infinity
  window.nativeShell = {
    plugins: {
      PosPrinterModule: recordingPlugin(calls, {
        IsConnect: (reply: (answer: object) => void) => answers-- > 0 && reply({ code: 1 }),
      }),
    },
  }
})
afterEach(() => {
  page?.close()
  delete window.nativeShell
  vi.useRealTimers()
})

async function listBill() {
  await page.tap('来源', '采购到货单')
  await page.type('单号', 'DH1')
  await page.tap('搜索')
}
const labels = () => calls.filter((call) => call.startsWith('printLabel'))

test('bills have a label per piece, a scan adds a ticked one, and designs find properties by code', () => {
  const quantities = [{ billQty: 3 }, { billQty: 2.5 }, { billQty: 0 }, { printNum: 2 }, {}]
  expect(quantities.map((item) => asPrintItem(item).printNum)).toEqual([3, 3, 1, 2, 1])
  const scanned = [line(1), line(2), line(1)].reduce(
    (all, item) => appendScannedBills(all, [item]),
    [asPrintItem(line(3))],
  )
  expect(scanned.map(({ id, printNum, checked }) => [id, printNum, checked])).toEqual([
    [2, 1, true],
    [1, 2, true],
    [3, 1, false],
  ])
  // After printing, the count starts anew.
  expect(appendScannedBills([{ ...scanned[1], isPrinted: true }], [line(1)])).toMatchObject([{ printNum: 1 }])
  const item = asPrintItem({
    ...line(1),
    basProductPropertyRpcDtos: [{ propertyId_PropertyCode: 'Season', propertyValueName: '春季' }],
    skuSpecValues: [{ specId_SpecCode: 'Color', specValueName: '蓝' }],
  })
  expect(labelRow(item)).toMatchObject({ qty: 1, data: { Season: '春季', Color: '蓝', barcode: '6901' } })
})

test('all lines of a bill get their labels, even those that nobody has scrolled to', async () => {
  await open()
  await page.tap('来源', '采购到货单', '搜索')
  expect(page.text()).toContain('单号必填')
  expect(page.sent('PurchaseReport/QueryPrintBarCodeData')).toEqual([])
  await page.type('单号', 'DH1')
  await page.tap('搜索')
  expect(page.sent('PurchaseReport/QueryPrintBarCodeData')[0]).toMatchObject({
    billCode: 'DH1',
    billType: 802,
    SkipCount: 0,
    MaxResultCount: 10,
  })
  await page.tap('全选')
  await vi.waitFor(() => expect(page.text()).toContain('打条码 25 张'))
})

test('a search without an answer offers another try, and does not say that nothing was found', async () => {
  await open({ 'PurchaseReport/QueryPrintBarCodeData': noConnection() })
  await listBill()
  expect(page.text()).not.toContain('没有找到')
  page.replies['PurchaseReport/QueryPrintBarCodeData'] = paged
  await page.tap('重试')
  page.find('上衣1')
})

test('choosing the same organisation again keeps the ticks and the numbers of labels', async () => {
  await open({}, '?productCode=P1')
  await page.tap('上衣1', '业务组织')
  storage.set('selectResult', { key: 'outOu', data: [{ key: '3', name: '示范零售' }] })
  await page.stack.back()
  await page.settle()
  page.find('打条码 1 张')
})

test('when the printer stops answering during a job, only the unprinted labels stay ticked', async () => {
  await open()
  await listBill()
  await page.tap('上衣1', '上衣2', '上衣3')
  // The printer answers while it connects, once more before the job, and after the first label.
  answers = 3
  await page.tap('打条码 3 张')
  await vi.waitFor(() => expect(page.text()).toContain('打印机中途没有响应'), { timeout: 30_000 })
  expect(labels()).toHaveLength(2)
  expect(page.text()).toContain('打条码 2 张')
  expect(page.sent('PrintTemplateManagement/SaveBarcodePrintLog')).toEqual([])

  await page.tap('确定')
  answers = Infinity
  await page.tap('打条码 2 张')
  await vi.waitFor(() => expect(page.text()).toContain('打条码 0 张'), { timeout: 30_000 })
  const log = () => page.requests.find(({ name }) => name.endsWith('SaveBarcodePrintLog'))?.body
  await vi.waitFor(() =>
    expect(log()).toEqual(
      [2, 3].map((id) => ({
        barcode: `690${id}`,
        productCode: `P${id}`,
        productName: `上衣${id}`,
        printQty: 1,
        type: 1,
      })),
    ),
  )
})

test.each([
  ['no address for price tags', {}, '打价签', '请先配置价签打印机IP'],
  [
    'no design',
    { 'PrintTemplateManagement/GetUserPrint': { printer_type: 0, barcodeTemplateId: 598 } },
    '打价签',
    '请选择价签打印模板',
  ],
] as const)(
  'printing price tags with %s shows a message, and prints nothing',
  async (_what, replies, step, message) => {
    ;(window.nativeShell!.plugins as Record<string, unknown>).Bluetooth = {}
    await open(replies as Replies, '?productCode=P1')
    expect(page.sent('SkuManagement/GetProductDetail')).toMatchObject([{ productCode: 'P1' }])
    await page.tap('上衣1', step)
    expect(page.text()).toContain(message)
    expect(labels()).toEqual([])
  },
)

test('a label is printed with the current price, which the list then shows too', async () => {
  await open({}, '?productCode=P1')
  await page.tap('上衣1')
  page.replies['SkuManagement/GetProductDetail'] = { items: [{ ...line(1), retailPrice: 79 }], totalCount: 1 }
  await page.tap('打条码 1 张')
  await vi.waitFor(() => expect(page.text()).toContain('打印完成'), { timeout: 30_000 })
  expect([calls.some((call) => call.includes('¥79')), page.text().includes('¥79')]).toEqual([true, true])
  expect([storage.get('sunmiWifiIp'), storage.get('sunmiWifiConnected')]).toEqual(['192.168.1.71', true])
})

test('scanned goods without a barcode are looked up by what was scanned, and refusals name them', async () => {
  const uncoded = { ...line(7), barcode: '' }
  await open({
    'SkuManagement/ScanCode': ({ fields }: Sent) => (fields.skuCode ? uncoded : refused('条码不能为空')),
  })
  await page.tap('来源', '扫码')
  await page.type('条码', 'SKU7')
  await page.tap('搜索', '打条码 1 张')
  await vi.waitFor(() => expect(page.text()).toContain('打印完成'), { timeout: 30_000 })
  page.replies['SkuManagement/ScanCode'] = refused('商品已停用')
  await page.tap('上衣7', '打条码 1 张')
  expect(page.text()).toContain('上衣7：商品已停用')
})

test.each([
  ['ticked anew', 2, () => page.tap('上衣7')],
  ['given a number', 9, () => page.type('张数', '8')],
])('printed goods that were %s get one label more with the next scan', async (_case, labels, change) => {
  await open()
  const scan = async () => {
    await page.type('条码', '6907')
    await page.tap('搜索')
  }
  await page.tap('来源', '扫码')
  await scan()
  await page.tap('打条码 1 张')
  await vi.waitFor(() => expect(page.text()).toContain('打印完成'), { timeout: 30_000 })
  await change()
  await scan()
  await vi.waitFor(() => page.find(`打条码 ${labels} 张`))
})

test('the camera stays open while each scan adds a label, and closes after a search for goods', async () => {
  const camera = 'pages/customScan/customScan'
  await open()
  for (const [source, top] of [
    ['扫码', camera],
    ['商品', `${folder}/printBarcodeList`],
  ]) {
    await page.tap('来源', source)
    await page.stack.open(`${camera}?type=handleScan`)
    events.emit('handleScan', { code: source })
    await vi.waitFor(() => page.find('上衣7'))
    expect(page.stack.top?.route).toBe(top)
    if (top === camera) await page.stack.back()
  }
})

test('a scanned barcode is looked up as a barcode, even after a search by item number', async () => {
  await open({}, '?productCode=P1')
  await page.stack.open('pages/customScan/customScan?type=handleScan')
  events.emit('handleScan', { code: '6902' })
  const asked = () => page.sent('SkuManagement/GetProductDetail')
  await vi.waitFor(() => expect(asked()).toHaveLength(2))
  expect(asked()[1]).toMatchObject({ barCode: '6902', productCode: '' })
})

test('scanned goods and their labels survive a reload', async () => {
  page = await openPage(`${folder}/printBarcodeList`, {
    replies: usual,
    storage: {
      [`typed:${folder}/printBarcodeList`]: { held: [asPrintItem(line(7), true, 3)], window: 'w', at: 0 },
      windowName: 'w',
    },
  })
  expect(page.text()).toContain('打条码 3 张')
})

test('a printer setting that is not saved does not count', async () => {
  await open()
  await page.tap('设置', '清空', '关闭')
  await listBill()
  await page.tap('上衣1', '打条码 1 张')
  await vi.waitFor(() => expect(page.text()).toContain('打印完成'), { timeout: 30_000 })
})

test('printer settings that failed to load are requested again, and never replaced by empty ones', async () => {
  await open({ 'PrintTemplateManagement/GetUserPrint': noConnection() })
  await page.tap('设置')
  expect(page.text()).not.toContain('打印设置')
  expect(page.text()).toContain('网络连接异常')
  await listBill()
  await page.tap('上衣1', '打条码 1 张')
  expect(page.text()).not.toContain('请选择条码打印模板')
  page.replies['PrintTemplateManagement/GetUserPrint'] = usual['PrintTemplateManagement/GetUserPrint']
  await page.tap('打条码 1 张')
  await vi.waitFor(() => expect(page.text()).toContain('打印完成'), { timeout: 30_000 })
  expect(page.sent('PrintTemplateManagement/SaveUserPrint')).toEqual([])
  await page.tap('设置')
  expect((page.find('条码打印机IP') as HTMLInputElement).value).toBe('192.168.1.71')
})

test('a user whose printer settings are refused, such as before the first save, can create them', async () => {
  await open({ 'PrintTemplateManagement/GetUserPrint': refused('没有打印设置') })
  expect(page.text()).toContain('没有打印设置')
  await page.tap('设置', '商米网络打印机')
  await page.type('条码打印机IP', '192.168.1.72')
  await page.tap('保存')
  expect(page.sent('PrintTemplateManagement/SaveUserPrint')).toMatchObject([{ barcodePrinterIp: '192.168.1.72' }])
})

test('another source of labels leaves nothing of the last one on the page', async () => {
  await open({}, '?productCode=P1')
  await page.tap('上衣1', '来源', '扫码')
  expect(page.text().match(/业务组织/g)).toHaveLength(1)
})

test('a device that reaches no printer says so before anything is ticked', async () => {
  delete window.nativeShell
  await open()
  expect(page.text()).toContain('当前环境不支持商米打印机插件')
})

test('the print log is requested by kind of label and by days', async () => {
  vi.setSystemTime('2026-12-24T04:00:00Z')
  page = await openPage(`${folder}/log`, {
    replies: {
      'PrintTemplateManagement/GetBarcodePrintLog': {
        items: [{ id: 1, productName: '上衣', printQty: 3 }],
        totalCount: 1,
      },
    },
  })
  await page.tap('价签')
  const [first, second] = page.sent('PrintTemplateManagement/GetBarcodePrintLog')
  expect(first).toMatchObject({
    Type: '1',
    SkipCount: '0',
    MaxResultCount: '15',
    CreateStartTime: '2026/12/18 00:00:00',
    CreateEndTime: '2026/12/24 23:59:59',
  })
  expect(second).toMatchObject({ Type: '2' })
})
