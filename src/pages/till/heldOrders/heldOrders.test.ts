import { afterEach, expect, test, vi } from 'vitest'
import { momentText } from '@/common'
import { hideToast, shownToast } from '@/platform'
import { order, setFoodCode } from '@/pos/sale'
import { startScanInputs } from '@/scan'
import { noConnection, openPage, storeUser, type Replies } from '../../../../tests/support/openPage'
import { storage } from '../../../../tests/support/storage'
import { login, shop } from '../../../../tests/support/till'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

const held = {
  id: 7,
  billCode: 'XS7',
  billDate: '2026-12-23T01:00:00Z',
  payamount: 80,
  qty: 1,
  mbName: '王女士',
  employeeID: 0,
}
const line = {
  productId: 9,
  skuId: 99,
  productName: '围巾',
  retailPrice: 100,
  payPrice: 80,
  payamount: 80,
  qty: 1,
  seq: 1,
}
const open = async (replies: Replies = {}, kept = {}) => {
  const holds: Replies = {
    'SdPosCacheorder/QuestCacheOrderCount': 1,
    'SdPosCacheorder/QuestCacheOrder': { items: [held], totalCount: 1 },
    'SdPosCacheorder/Get': { ...held, detailList: [line] },
    'SdPosCacheorder/Create': 8,
  }
  const rights = { NormalSales: 1, hangingOrder: 1 }
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    replies: { ...shop, 'ModuleManagement/GetButtonPermission': rights, ...holds, ...replies },
    storage: { posLogin: login, ...kept },
  })
}
const shows = (text: string) => vi.waitFor(() => expect(page.text()).toContain(text))

async function scan() {
  await page.type('扫描或输入条码', '6901')
  await page.tap('查询')
  await shows('共 1 件')
}

test('taking an order from hold puts the cart on hold, and the order is sold at its held price', async () => {
  await open()
  await scan()
  await page.tap('取单')
  await shows('王女士')
  await page.tap('XS7', '挂单并取单')
  await shows('围巾')
  expect(page.text()).toContain('挂单 · 人民路店')
  expect(page.text()).not.toContain('上衣')
  expect(page.sent('SdPosCacheorder/Create')).toMatchObject([
    { sdPosOrderInputDto: { isPending: true, billCode: 'XS1', qty: 1, detailList: [{ skuId: 11 }] } },
  ])
  page.replies['SdPosOrder/Create'] = { id: 1, billCode: 'XS1' }
  await page.tap('结算')
  await shows('现金')
  await page.tap('现金', '面额', '100', '确认')
  await shows('找零')
  await page.tap('完成收款')
  await shows('扫描商品开始收银')
  expect(page.sent('SdPosOrder/Create')).toMatchObject([{ sdPosOrderInputDto: { id: 7, payamount: '80.00' } }])
})

const table = { ...held, ticketNo: '7' }
const beers = { ...held, id: 8, billCode: 'XS8', ticketNo: '7', payamount: 24 }
const next = { ...held, id: 9, billCode: 'XS9', ticketNo: '17', payamount: 60 }
test.each([
  ['was entered by a colleague', [next, table, beers], `取餐码 7 还有 1 张挂单：${momentText(held.billDate)} ¥24.00`],
  ['goes on hold just now', [next, table], /取餐码 7 还有 1 张挂单：[-\d]+ [\d:]+ ¥100\.00/],
  ['is none', [next, table], ''],
])('a cashier who takes an order of a table is told of its second order, which %s', async (_which, items, words) => {
  await open({
    'SdPosCacheorder/QuestCacheOrder': { items, totalCount: items.length },
    'SdPosCacheorder/Get': { ...table, detailList: [line] },
  })
  const isNew = typeof words !== 'string'
  if (isNew) {
    await scan()
    setFoodCode('7')
  }
  await page.tap('取单')
  await shows('XS7')
  await page.type('请输入单号会员姓名卡号', '7')
  await page.tap('搜索')
  // The table's own code comes first.
  await vi.waitFor(() => expect(document.querySelector('.held-order')?.textContent).toContain('取餐码 7'))
  await page.tap('XS7', ...(isNew ? ['挂单并取单'] : []))
  await shows('围巾')
  await vi.waitFor(() => {
    // The till may have a message of its own first.
    if (!page.text().includes('还有')) hideToast()
    expect(page.text()).toMatch(words)
  })
  if (!words) expect(page.text()).not.toContain('还有')
  expect(page.text()).toContain('取餐码 7 · ')
  // One for the list, one for the search.
  expect(page.sent('SdPosCacheorder/QuestCacheOrder')).toHaveLength(2)
})

test('the question before an order on hold is deleted names it, and no other order is deleted', async () => {
  await open({
    'SdPosCacheorder/QuestCacheOrder': { items: [next, table], totalCount: 2 },
    'SdPosCacheorder/Delete': null,
  })
  await page.tap('取单', '删除')
  await shows('取餐码 7 · 王女士 · ¥80.00')
  await page.tap('删除')
  await vi.waitFor(() => expect(page.sent('SdPosCacheorder/Delete')).toEqual([{ id: '7' }]))
})

test.each([
  ['the kitchen begins on it', [], [], '已挂单'],
  ['it only waits', [], ['下单'], '已挂单，2 天后删除'],
  ["this device can't tell the kitchen", [{ templateType: 1, appPrintType: 8 }], [], '已挂单，没有下单'],
])('a cashier who puts an order on hold is told whether %s', async (_which, printers, taps, words) => {
  const parameter = (paraValue: string) => ({ paraValue, tempPara: '' })
  await open({
    'BasParaConfig/GetParaByOuIdAndShopId': {
      ...(shop['BasParaConfig/GetParaByOuIdAndShopId'] as object),
      SD0018: parameter('2'),
      SD0122: parameter('1'),
    },
    'SdPosCacheorder/DeletePendingPosCacheOrder': null,
    'BasParaConfig/GetParasByCodes': [{ paraCode: 'SD0163', paraValue: '1' }],
    'SdCounter/GetCounterPrintList': printers,
  })
  await page.tap('更多')
  expect(page.text()).not.toContain('下单到后厨')
  await page.tap('关闭')
  await scan()
  await page.tap('更多')
  expect(page.text().includes('下单到后厨')).toBe(!printers.length)
  await page.tap('挂单', ...taps)
  expect(page.text()).toContain(words === '已挂单' ? '厨房单和标签现在就打印' : '现在不打印，后厨收不到')
  await page.tap('挂单')
  await vi.waitFor(() => expect(String(shownToast.now?.text).split('：')[0]).toBe(words))
})

test('the list says that there are no orders on hold even if the service answers null', async () => {
  await open({ 'SdPosCacheorder/QuestCacheOrder': null })
  await page.tap('取单')
  await shows('没有挂单')
})

test('the message about the last payment disappears when an order is taken from hold', async () => {
  await open({
    'SdPosOrder/Create': { id: 1, billCode: 'XS1' },
    'SdPosOrder/GetOrderPrintValue': { billCode: 'XS1', detailList: [] },
    'SdPosOrder/UpdateOrderPrintCount': null,
    'SdPosConfig/getInfo': { items: [{ printerType: 7 }] },
    'SdCounter/GetCounterPrintList': [],
  })
  await scan()
  await page.tap('结算')
  await shows('现金')
  await page.tap('现金', '面额', '100', '确认', '完成收款')
  await shows('收款成功')
  await page.tap('取单')
  await shows('王女士')
  await page.tap('XS7')
  await shows('围巾')
  expect(page.text()).not.toContain('收款成功')
})

test("an order on hold that another counter has settled can't be taken or settled again", async () => {
  await open()
  page.replies['SdPosCacheorder/Get'] = null
  await page.tap('取单')
  await shows('王女士')
  await page.tap('XS7')
  await shows('该挂单已结算或删除')
  page.replies['SdPosCacheorder/Get'] = { ...held, detailList: [line] }
  await page.tap('XS7')
  await shows('围巾')
  page.replies['SdPosCacheorder/Get'] = null
  await page.tap('结算')
  await shows('该挂单已被其它收银台结算或删除')
  await page.tap('确定')
  // The other counter can be faster while the customer looks for the money, too.
  page.replies['SdPosCacheorder/Get'] = { ...held, detailList: [line] }
  await page.tap('结算')
  await shows('现金')
  await page.tap('现金', '面额', '100', '确认')
  page.replies['SdPosCacheorder/Get'] = null
  await page.tap('完成收款')
  await shows('该挂单已被其它收银台结算或删除')
  expect(page.sent('SdPosOrder/Create')).toEqual([])
  Object.assign(page.replies, {
    'SdPosCacheorder/Get': { ...held, detailList: [line] },
    'SdPosOrder/Create': { id: 1, billCode: 'XS1' },
  })
  await page.tap('确定', '完成收款')
  await shows('扫描商品开始收银')
})

test('goods that a colleague adds to a table during its payment must be paid as well', async () => {
  const espresso = { ...line, skuId: 98, seq: 2, productName: '浓缩', payamount: 36, payPrice: 36 }
  await open({ 'SdPosOrder/Create': { id: 1, billCode: 'XS7' } })
  await page.tap('取单', 'XS7')
  await shows('围巾')
  await page.tap('结算')
  await shows('现金')
  await page.tap('现金', '面额', '100', '确认')
  page.replies['SdPosCacheorder/Get'] = { ...held, detailList: [line, espresso] }
  await page.tap('完成收款')
  await shows('这张挂单刚在别处改过')
  expect(page.sent('SdPosOrder/Create')).toEqual([])
  await page.tap('确定', '返回', '返回商品', '更多', '清空商品', '清空商品', '取单', 'XS7')
  await shows('浓缩')
  await shows('116.00')
})

test('an order goes on hold with a piece still being looked up, but without later scans', async () => {
  await open()
  await scan()
  startScanInputs()
  const emitScan = (code: string) => window.dispatchEvent(new CustomEvent('NativeScanEvent', { detail: { code } }))
  let answer = (_goods: unknown) => {}
  page.replies['Price/GetProductInfoByBarcodeSinge'] = () => new Promise((resolve) => (answer = resolve))
  emitScan('6902')
  await page.tap('更多', '挂单', '挂单')
  await shows('查询中')
  emitScan('6903')
  await page.tap('取消')
  answer({ productId: 2, skuId: 12, productName: '围巾', barcode: '6902', retailPrice: 50 })
  await shows('6903 请先关闭弹窗，再扫一次')
  document.querySelector<HTMLElement>('.dialog .main')!.click()
  await vi.waitFor(() =>
    expect(page.sent('SdPosCacheorder/Create')).toMatchObject([
      { sdPosOrderInputDto: { detailList: [{ skuId: 11 }, { skuId: 12 }] } },
    ]),
  )
  await shows('扫描商品开始收银')
  expect(page.text()).not.toContain('确定进行挂单操作')
})

test('a sale whose hold got no answer stays in the cart, unless it is found on hold', async () => {
  await open({ 'SdPosCacheorder/Create': noConnection() })
  await scan()
  await page.tap('更多', '挂单', '挂单')
  await vi.waitFor(() => expect(page.sent('SdPosCacheorder/QuestCacheOrder')).toHaveLength(1))
  await shows('共 1 件')
  page.replies['SdPosCacheorder/QuestCacheOrder'] = {
    items: [{ ...held, billCode: 'XS1' }],
    totalCount: 1,
  }
  page.replies['SdPosCacheorder/Get'] = { ...held, detailList: [{ ...line, skuId: 11, payamount: 100 }] }
  await page.tap('更多', '挂单', '挂单')
  await shows('扫描商品开始收银')
})

test('a sale that went on hold without an answer is sold once, and its hold ends', async () => {
  await open({
    'SdPosCacheorder/Create': noConnection(),
    'SdPosCacheorder/QuestCacheOrder': noConnection(),
    'SdPosOrder/Create': { id: 1, billCode: 'XS1' },
  })
  await scan()
  await page.tap('更多', '挂单', '挂单')
  await vi.waitFor(() => expect(page.sent('SdPosCacheorder/QuestCacheOrder')).toHaveLength(1))
  page.replies['SdPosCacheorder/QuestCacheOrder'] = { items: [{ ...held, billCode: 'XS1' }], totalCount: 1 }
  await page.tap('结算')
  await shows('现金')
  await page.tap('现金', '面额', '100', '确认', '完成收款')
  await vi.waitFor(() => expect(page.sent('SdPosOrder/Create')).toMatchObject([{ sdPosOrderInputDto: { id: 7 } }]))
})

test('clearing a cart whose hold got no answer gives the next customer a new order number', async () => {
  await open({ 'SdPosCacheorder/Create': noConnection(), 'SdPosCacheorder/QuestCacheOrder': noConnection() })
  await scan()
  await page.tap('更多', '挂单', '挂单')
  await vi.waitFor(() => expect(page.sent('SdPosCacheorder/QuestCacheOrder')).toHaveLength(1))
  expect(order().billCode).toBe('XS1')
  await page.tap('更多', '清空商品', '清空商品')
  expect(order().billCode).toBe('')
})

test('a changed order whose new hold got no answer stays in the cart while the old one is held', async () => {
  await open({ 'SdPosCacheorder/Create': noConnection() })
  await page.tap('取单')
  await shows('王女士')
  await page.tap('XS7')
  await shows('围巾')
  await page.tap('增加', '更多', '挂单', '挂单')
  await vi.waitFor(() => expect(page.sent('SdPosCacheorder/QuestCacheOrder')).toHaveLength(2))
  await page.settle()
  expect(page.text()).toContain('围巾')
})

test('a sale put on hold just before the app was killed is sold only once, and its hold ends', async () => {
  await open({ 'SdPosCacheorder/Create': noConnection() })
  await scan()
  await page.tap('更多', '挂单', '挂单')
  await vi.waitFor(() =>
    expect(storage.get('openSale')).toMatchObject({ sale: { POSMainTableData: { billCode: 'XS1' } } }),
  )
  const openSale = structuredClone(storage.get('openSale'))
  page.close()
  await open(
    {
      'SdPosCacheorder/QuestCacheOrder': { items: [{ ...held, billCode: 'XS1' }], totalCount: 1 },
      'SdPosOrder/Create': { id: 1, billCode: 'XS1' },
    },
    { openSale },
  )
  await shows('共 1 件')
  await vi.waitFor(() => expect(page.sent('SdPosCacheorder/QuestCacheOrder')).toMatchObject([{ billCode: 'XS1' }]))
  await page.tap('结算')
  await shows('现金')
  await page.tap('现金', '面额', '100', '确认')
  await shows('已收齐')
  await page.tap('完成收款')
  await shows('扫描商品开始收银')
  expect(page.sent('SdPosOrder/Create')).toMatchObject([{ sdPosOrderInputDto: { id: 7 } }])
})

test.each([
  ['the only drink', [line], '已放回挂单。顾客不要了：在那里删除；换商品：先加新的，再删旧的'],
  [
    'a dish that the kitchen has made',
    [
      { ...line, skuId: 98, productName: '手套' },
      { ...line, seq: 2, placedQty: 1 },
    ],
    '去掉的商品不会留在挂单，也不会再收款',
  ],
])(
  'a cashier who deletes %s of a table found by its code is told what happens to the order',
  async (_what, lines, words) => {
    const table = { ...held, ticketNo: 'A17' }
    await open({
      'SdPosCacheorder/QuestCacheOrder': { items: [table, { ...held, id: 8, billCode: 'XS8' }], totalCount: 2 },
      'SdPosCacheorder/Get': { ...table, detailList: lines },
    })
    await page.tap('取单')
    await page.type('请输入单号会员姓名卡号', 'a17')
    await page.tap('搜索')
    await vi.waitFor(() => expect(page.text()).not.toContain('XS8'))
    await page.tap('A17')
    await shows('围巾')
    await page.tap('删除')
    await shows(words)
  },
)

const set = { ...line, seq: 2, qty: 4, packageId: 5, packageSeq: 2, packageName: '双人餐' }
test('putting a table order back on hold announces kitchen slips only if goods were added', async () => {
  await open({
    'BasParaConfig/GetParaByOuIdAndShopId': {
      ...(shop['BasParaConfig/GetParaByOuIdAndShopId'] as object),
      SD0122: { paraValue: '1', tempPara: '' },
    },
    'SdPosCacheorder/Get': {
      ...held,
      detailList: [
        { ...set, placedQty: 4 },
        { ...line, placedQty: 1 },
      ],
    },
  })
  const note = () => document.querySelector('.hold-place small')?.textContent
  await page.tap('取单', 'XS7')
  await shows('围巾')
  await page.tap('更多', '挂单')
  expect(note()).toBe('')
  await page.tap('取消', '增加', '更多', '挂单')
  expect(note()).toContain('厨房单和标签现在就打印')
})

test.each([
  ['beers', [{ ...line, seq: 2, qty: 4, placedQty: 4 }]],
  ['sets', [set, { ...set, seq: 3, skuId: 97, placedQty: 4 }]],
])("a cashier who removes some of a table's %s is told once that they won't be charged", async (_what, lines) => {
  const words = '去掉的商品不会留在挂单，也不会再收款'
  await open({ 'SdPosCacheorder/Get': { ...held, detailList: [{ ...line, skuId: 98, productName: '鱼' }, ...lines] } })
  await page.tap('取单', 'XS7')
  await shows('鱼')
  // A piece that was only just added is on no ticket yet.
  await page.tap('增加', '减少')
  expect(page.text()).not.toContain(words)
  await page.tap('减少')
  await shows(words)
  hideToast()
  await page.tap('减少')
  expect(page.text()).not.toContain(words)
  await page.tap('增加', '增加', '数量 4')
  await page.type('数量', '2')
  await page.tap('确定')
  await shows(words)
})
