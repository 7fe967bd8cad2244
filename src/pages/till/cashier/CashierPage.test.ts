import { expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { dialogs, events } from '@/platform'
import { startScanInputs } from '@/scan'
import { enterGoods, findGoods } from '@/pos/goods'
import { clearSale } from '@/pos/members'
import { cart, order, sale, saleTypes, sellAs } from '@/pos/sale'
import { signInTill } from '@/pos/shift'
import { state } from '@/store'
import { refused, type Replies, type Sent } from '#test/backEnd'
import { scanKeys } from '#test/scanKeys'
import { storage as onDevice } from '#test/storage'
import { login, opens, shop } from '#test/till'
import { enter, goodsOfBefore, open, openTill, page, sellers, shirt } from '#test/tillPage'

startScanInputs()

/** The shop's settings, with these changes. */
const settings = (own: Record<string, string>): Replies => ({
  'BasParaConfig/GetParaByOuIdAndShopId': {
    ...(shop['BasParaConfig/GetParaByOuIdAndShopId'] as object),
    ...Object.fromEntries(Object.entries(own).map(([code, paraValue]) => [code, { paraValue, tempPara: '' }])),
  },
})

test.each([
  ['4711', '条码4711不存在'],
  ['6902', '当前商品已启用唯一码管理，请扫描唯一码录入'],
  ['6903', '可用库存数量不足 售罄的帽子'],
])('code %s is refused in its own words, and the cart stays', async (code, words) => {
  await open()
  await enter('6901')
  await vi.waitFor(() => expect(page.text()).toContain('共 1 件'))
  await enter(code)
  await vi.waitFor(() => expect(page.text()).toContain(words))
  expect(page.text()).toContain('共 1 件')
})

test('the promotions of head office are asked for at the till of a branch', async () => {
  await open({
    'OuManagement/GetTreeWithOuType': [{ id: 2, children: [{ id: 4 }, { id: 3, children: [{ id: 31 }] }] }],
    ...opens('isOpenBundleActivity'),
    'SalesPromotion/GetRedisAllActivite': [],
  })
  await enter('6901')
  const asked = { ouId: 3, parentOuIdLst: [2] }
  await vi.waitFor(() => expect(page.sent('SalesPromotion/GetRedisAllActivite')).toMatchObject([asked]))
})

test('goods that the counter has declared sold out are refused for that, not for missing stock', async () => {
  await open({
    'ModuleManagement/GetButtonPermission': { NormalSales: 1, outOfStockSales: 1, estimateClarifyPage: 1 },
    ...opens('isSoldout'),
    'SdSoldout/GetPosSoldoutSkuInvQty': [{ skuId: 11, isSoldout: true, qty: 0 }],
  })
  await enter('6901')
  await vi.waitFor(() => expect(page.text()).toContain('没有计入'))
  await page.tap('没有计入')
  const advice = '今天已沽清 · 还有货时，请在“沽清”中调整'
  await vi.waitFor(() => expect(document.querySelector('.refused-codes')?.textContent).toContain(advice))
})

test.each([
  ['waits on hold', 1, '有 1 件在挂单中'],
  ['is unknown to the books', 0, '系统里没有库存 · 商品在手上：请店长核对收货和库存。要从别处发货：缺货销售'],
])('a refused code tells the cashier that the last piece %s', async (_case, invQty, advice) => {
  await open({
    ...settings({ SD0011: '1' }),
    'ModuleManagement/GetButtonPermission': { NormalSales: 1, outOfStockSales: 1 },
    'HubInvPhysicalManagement/QueryInvQty': [{ skuId: 11, invQty }],
    'SdPosCacheorder/QueryPendingInvInfo': [{ skuId: 11, qty: 1 }],
  })
  await enter('6901')
  await vi.waitFor(() => expect(page.text()).toContain('没有计入'))
  await page.tap('没有计入')
  await vi.waitFor(() => expect(document.querySelector('.refused-codes')?.textContent).toContain(advice))
})

test('the camera page closes when the till asks about a scanned piece', async () => {
  const ice = { propertyCode: 'ice', propertyName: '冰量', basPropertyValueList: [{ propertyValueName: '少冰' }] }
  await open({
    ...opens('isOpenPosShowProperty'),
    'SdQrFood/GetOneProductProperty': [ice],
  })
  await page.stack.open('pages/customScan/customScan?type=handleScan')
  events.emit('handleScan', { code: '6901' })
  await vi.waitFor(() => expect(page.text()).toContain('选择商品属性 上衣 冰量'))
  await page.tap('少冰', '确定')
  await vi.waitFor(() => expect(cart()).toMatchObject([{ productProperty: '少冰' }]))
})

/** Goods with two promotions. The cashier chooses one of them for each piece, or once for all. */
const twoOffers = (SD0058: '0' | '1'): Replies => ({
  ...settings({ SD0058 }),
  ...opens('isOpenBundleActivity'),
  'SalesPromotion/GetRedisAllActivite': [5, 6].map((activityId) => ({
    activityId,
    activityTypeId: 1,
    activityName: `第 ${activityId} 个活动`,
  })),
  'SalesPromotion/GetActBalance': { spDellist: [] },
})

test('pieces that are scanned while the till asks about the first one wait for the answer', async () => {
  await open(twoOffers('0'))
  const scanAgain = async () => {
    await new Promise((resolve) => setTimeout(resolve, 320))
    scan('6901')
  }
  await scanAgain()
  await vi.waitFor(() => expect(page.text()).toContain('选择促销活动'))
  await scanAgain()
  await scanAgain()
  await page.tap('第 5 个活动')
  await vi.waitFor(() => expect(page.text()).toContain('共 3 件'))
  expect(page.text()).not.toContain('没有计入')
  // Codes don't wait for a dialog that the cashier has opened.
  await page.tap('第 5 个活动')
  await vi.waitFor(() => expect(page.text()).toContain('选择促销活动'))
  await scanAgain()
  await vi.waitFor(() => expect(page.text()).toContain('请先关闭弹窗，再扫一次'))
  // Left open, the question would also show on the next test's page.
  await page.tap('取消')
})

test('a piece whose question is cancelled stays marked as missing when the next piece is added', async () => {
  await open(twoOffers('0'))
  scan('6901')
  await vi.waitFor(() => expect(page.text()).toContain('选择促销活动'))
  await new Promise((resolve) => setTimeout(resolve, 320))
  scan('6901')
  await page.tap('取消')
  await vi.waitFor(() => expect(page.text()).toContain('1 没有计入'))
  await page.tap('第 5 个活动')
  await vi.waitFor(() => expect(page.text()).toContain('共 1 件'))
  expect(page.text()).toContain('1 没有计入')
})

test('a piece left out without a promotion is named at 结算, unless a second scan added it', async () => {
  await open(twoOffers('1'))
  const scan = async (choice: string) => {
    // The same code scanned again at once would count as the same piece.
    await new Promise((resolve) => setTimeout(resolve, 320))
    await page.type('扫描或输入条码', '6901')
    await page.tap('查询')
    await vi.waitFor(() => expect(page.text()).toContain('选择促销活动'))
    await page.tap(choice)
  }
  await scan('第 5 个活动')
  await vi.waitFor(() => expect(page.text()).toContain('共 1 件'))
  await scan('取消')
  await vi.waitFor(() => expect(page.text()).toContain('没有选活动，这一件没有加入 上衣'))
  await page.tap('结算')
  await vi.waitFor(() => expect(page.text()).toContain('1 个条码没有计入 上衣 没有选活动，这一件没有加入'))
  await page.tap('返回')
  await scan('取消')
  await vi.waitFor(() => expect(page.text()).toContain('1 没有计入'))
  await scan('第 6 个活动')
  await vi.waitFor(() => expect(page.text()).toContain('共 2 件'))
  expect(page.text()).not.toContain('没有计入')
})

test('a counted piece is stored together with the open codes, in case the till is killed', async () => {
  await open()
  const goods = await findGoods('6901', (_key, text) => text)
  enterGoods(goods, (_key, text) => text)
  await nextTick()
  events.emit('savingValues')
  expect(onDevice.get('openSale').sale.commodityCollectionData).toHaveLength(1)
})

test("a till that is left while it opens doesn't go on in the background", async () => {
  const answer = await openSlowly(login)
  await page.stack.redirect('/pages/mobilePOS/estimateClarifyPage/estimateClearanceList')
  answer(shop[methods])
  await page.settle()
  expect(page.sent('SdPosCacheorder/QuestCacheOrderCount')).toEqual([])
})

test("a receipt number entered as a barcode offers to open that receipt's order", async () => {
  const sold = { id: 5, billCode: 'XS2612240001' }
  await open({
    'ModuleManagement/GetButtonPermission': { NormalSales: 1, onDutyInquiry: 1 },
    'SdPosOrder/GetAppQueryOnDutyInfo': ({ fields }: Sent) => (fields.billNo === sold.billCode ? sold : null),
  })
  await enter('4711')
  expect(page.text()).not.toContain('打开这张订单')
  await enter(sold.billCode)
  await vi.waitFor(() => expect(page.text()).toContain('打开这张订单'))
  await page.tap('打开这张订单')
  await vi.waitFor(() => expect(page.text()).toContain('订单详情'))
})

test("a sale without a salesperson can't be settled until one is chosen, new colleagues included", async () => {
  await open({ 'EmployeeManagement/GetAllListForSelect': sellers })
  await vi.waitFor(() => expect(document.body.textContent).toContain('选择营业员'))
  document.querySelector<HTMLElement>('.sheet-mask')!.click()
  await page.settle()
  expect(page.text()).toContain('选择营业员')
  await page.tap('关闭')
  enterGoods(await findGoods('6901', (_key, text) => text), (_key, text) => text)
  page.replies['EmployeeManagement/GetAllListForSelect'] = [{ id: 10, employeeName: '新来的', employeeCode: '10' }]
  await page.settle()
  await page.tap('结算', '新来的')
  expect([page.stack.pages.length, cart()[0].employeeId]).toEqual([1, 10])
  await page.tap('结算')
  await vi.waitFor(() => expect(page.stack.pages).toHaveLength(2))
})

test('the till shows the current salesperson, and each line its own once there are two', async () => {
  state.salesman = sellers[0]
  await open({ 'EmployeeManagement/GetAllListForSelect': sellers })
  const names = () => page.text().match(/营业员\d/g)
  await enter('6901')
  await vi.waitFor(() => expect(page.text()).toContain('共 1 件'))
  expect(names()).toEqual(['营业员8'])
  state.salesman = sellers[1]
  const found = await findGoods('6901', (_key, text) => text)
  enterGoods(found, (_key, text) => text, { productProperty: '少冰' })
  await page.settle()
  expect(names()).toEqual(['营业员9', '营业员8', '营业员9'])
  await page.tap('结算')
  await vi.waitFor(() => expect(page.stack.pages).toHaveLength(2))
  expect(names()).toEqual(['营业员8', '营业员9'])
})

const wholeOrderOffer = (...ids: number[]): Replies => ({
  ...opens('isOpenWholeActivity'),
  'SalesPromotion/GetBestWholeAct': {
    activityInfos: ids.map((activityId) => ({ activityId, activityTypeId: 2, activityName: '满 30 减 5' })),
  },
})
test.each([
  ['the only promotion of the whole order is named', [17], '可选：满 30 减 5'],
  ['of several it says how many', [18, 19], '2 个活动可选'],
])('beside the cart, %s, and none is applied automatically', async (_what, ids, words) => {
  await open(wholeOrderOffer(...ids))
  await enter('6901')
  await vi.waitFor(() => expect(page.text()).toContain(`整单 ${words}`), 3000)
  expect(order().payamount).toBe('100.00')
})
test('an offered promotion stays while the next piece is checked, and disappears if none is left', async () => {
  await open(wholeOrderOffer(17))
  await enter('6901')
  await vi.waitFor(() => expect(page.text()).toContain('可选：满 30 减 5'))
  let answer = () => {}
  page.replies['SalesPromotion/GetBestWholeAct'] = () => new Promise((resolve) => (answer = () => resolve({})))
  await enter('6901')
  await vi.waitFor(() => expect(page.sent('SalesPromotion/GetBestWholeAct')).toHaveLength(2))
  await page.tap('可选：满 30 减 5')
  const none = '没有满足条件的整单活动'
  await vi.waitFor(() => expect(page.stack.pages).toHaveLength(2))
  await page.settle()
  expect(page.text()).not.toContain(none)
  answer()
  await vi.waitFor(() => expect(page.text()).toContain(none))
  await page.stack.back()
  expect(page.text()).not.toContain('可选')
})
test.each<[string, number, Replies]>([
  ['取餐码', 7, { 'SdQrFood/GetCounterFoodInfo': { id: 1, productRangRule: 1, mealPickupRule: 1 } }],
  ['小票号', 8, settings({ SD0020: '1' })],
])('the till mentions a possible promotion of the order before it asks for a %s', async (code, offer, replies) => {
  await open({ ...wholeOrderOffer(offer), ...replies })
  await enter('6901')
  await page.tap('结算')
  await vi.waitFor(() => expect(page.text()).toContain('整单有活动可选'))
  expect(page.text()).not.toContain(code)
  await page.tap('结算')
  await vi.waitFor(() => expect(page.text()).toContain(code))
})

test('a promotion that comes while the till asks about a price is named before the payment', async () => {
  const free = { ...shirt, productId: 2, productName: '足金项链', retailPrice: 0 }
  await open({ ...wholeOrderOffer(9), 'Price/GetProductInfoByBarcodeSinge': free })
  await enter('6901')
  await page.tap('结算')
  await vi.waitFor(() => expect(page.text()).toContain('还没有价格'))
  await vi.waitFor(() => expect(page.sent('SalesPromotion/GetBestWholeAct')).toHaveLength(1))
  await page.settle()
  await page.tap('0 元卖出')
  await vi.waitFor(() => expect(page.text()).toContain('整单有活动可选'))
  expect(page.stack.pages).toHaveLength(1)
})

test('goods without a price are sold for nothing only after a yes, which holds until the next sign-in', async () => {
  await open({ 'Price/GetProductInfoByBarcodeSinge': { ...shirt, productName: '足金项链', retailPrice: 0 } })
  const question = '足金项链 还没有价格，仍以 0 元卖出？'
  const settle = async () => {
    if (!cart().length) enterGoods(await findGoods('6901', (_key, text) => text), (_key, text) => text)
    await page.settle()
    await page.tap('结算')
    await vi.waitFor(() => expect(page.text().includes(question) || page.stack.pages.length > 1).toBe(true))
    return page.text().includes(question)
  }
  expect(await settle()).toBe(true)
  await page.tap('取消')
  expect([await settle(), page.stack.pages.length]).toEqual([true, 1])
  await page.tap('0 元卖出')
  await vi.waitFor(() => expect(page.stack.pages).toHaveLength(2))
  const next = async () => {
    await page.stack.back()
    clearSale()
    return settle()
  }
  expect(await next()).toBe(false)
  signInTill({ ...state.posLogin, employeeTypeID: 10 })
  expect(await next()).toBe(true)
  await page.tap('取消')
})

test("a user who may not sell can't add goods to the cart", async () => {
  await open({ 'ModuleManagement/GetButtonPermission': { NormalSales: 0 } })
  await enter('6901')
  await vi.waitFor(() => expect(page.text()).toContain('当前用户无正常销售权限，不可添加商品！'))
  expect(page.sent('Price/GetProductInfoByBarcodeSinge')).toHaveLength(0)
})

test.each([
  ['0', '请输入大于0的数字'],
  ['2.5', '商品数量必须是整数'],
  ['1000', '销售数量最大为3位，请检查后重新录入'],
  ['', '请输入大于0的数字'],
])('"%s" is no quantity', async (typed, words) => {
  await open()
  await enter('6901')
  await vi.waitFor(() => expect(page.text()).toContain('共 1 件'))
  await page.tap('数量 1')
  await page.type('数量', typed)
  await page.tap('确定')
  expect(page.text()).toContain(words)
  expect(page.text()).toContain('共 1 件')
})

test('a batch label sells from its batch while stock lasts, and a barcode from the first to expire', async () => {
  const cream = { productId: 1, skuId: 15, productName: '面霜', barcode: '6905', retailPrice: 100, lotMgt: true }
  await open({
    'Price/GetProductInfoByBarcodeSinge': cream,
    'InvBatchExpirationManagement/QueryBatchDto': [
      { batchNo: '0315', availableQty: 4 },
      { batchNo: '0901', availableQty: 1 },
    ],
  })
  for (const [at, code] of ['69050901', '6905', '69050901'].entries()) {
    await enter(code)
    await vi.waitFor(() => expect(page.text()).toContain(`共 ${at + 1} 件`))
  }
  expect(cart().map(({ batchNo, qty }) => [batchNo, qty])).toEqual([
    ['0901', 1],
    ['0315', 2],
  ])
})

test('a code scanned into the quantity field is reported, and the quantity stays', async () => {
  await open()
  await enter('6901')
  await vi.waitFor(() => expect(page.text()).toContain('共 1 件'))
  await page.tap('数量 1')
  const field = page.find('数量') as HTMLInputElement
  field.focus()
  await scanKeys('6901234500109')
  await vi.waitFor(() => expect(page.text()).toContain('请先关闭弹窗，再扫一次'))
  expect(field.value).toBe('1')
})

test.each([
  ['closes as the goods come in that it was meant for', undefined, 0],
  ['stays where a number is being typed', '6', 1],
])('the 数量 dialog, opened before the last scan is answered, %s', async (_case, typed, sheets) => {
  await open()
  await enter('6901')
  await vi.waitFor(() => expect(page.text()).toContain('共 1 件'))
  let arrive = () => {}
  const late = new Promise<void>((resolve) => (arrive = resolve))
  const skirt = { ...shirt, skuId: 12, productName: '裙子' }
  page.replies['Price/GetProductInfoByBarcodeSinge'] = () => late.then(() => skirt)
  scan('6904')
  await page.tap('数量 1')
  if (typed) await page.type('数量', typed)
  // A piece that is scanned now is refused, and takes no focus from the number.
  const field = document.activeElement
  scan('6905')
  arrive()
  await vi.waitFor(() => expect(page.text()).toContain('共 2 件'))
  expect(document.querySelectorAll('.one-input')).toHaveLength(sheets)
  if (typed) expect(document.activeElement).toBe(field)
})

test.each([
  ['is what counts', [], 90],
  ['is forgotten by the next digit, which belongs to the price', ['8', '5'], 85],
  ['is taken back by the key that erases', ['退格'], 100],
  ['may be changed by the cashier who taps its box', ['折扣，如 0.85', '5'], 95],
])('a preset discount in the price dialog %s', async (_what, keys, price) => {
  await open({
    ...settings({ SD0030: '1' }),
    'ModuleManagement/GetButtonPermission': { NormalSales: 1, ChangeAmountSales: 1, ChangeDiscountSales: 1 },
  })
  await enter('6901')
  await vi.waitFor(() => expect(page.text()).toContain('共 1 件'))
  await page.tap('改价 上衣')
  await vi.waitFor(() => expect(document.querySelector('.van-key')).toBeTruthy())
  await page.tap('85 折', '9 折', ...keys, '确定')
  expect(cart()).toMatchObject([{ payamount: price }])
})

test('only a typed price names the promotion that it ends, and only if that promotion applies', async () => {
  await open({
    ...settings({ SD0030: '1' }),
    'ModuleManagement/GetButtonPermission': { NormalSales: 1, ChangeAmountSales: 1, ChangeDiscountSales: 1 },
  })
  await enter('6901')
  const read = async (matchRule: boolean) => {
    const promotion = { activiteId: 5, activityName: '满 500 减 50', matchRule }
    Object.assign(sale, { commodityCollectionData: [{ ...cart()[0], ...promotion }] })
    await page.tap('改价 上衣')
    await vi.waitFor(() => expect(document.querySelector('.van-key')).toBeTruthy())
    const opened = page.text().includes('不参加')
    await page.tap('9 折')
    const typed = page.text().includes('改价后不参加“满 500 减 50”')
    await page.tap('关闭')
    return [opened, typed]
  }
  expect([await read(true), await read(false)]).toEqual([
    [false, true],
    [false, false],
  ])
})

test('"+" lowers the number of pieces in a return', async () => {
  await open()
  sellAs(saleTypes.goodsBack, '退货')
  await enter('6901')
  await vi.waitFor(() => expect(page.text()).toContain('共 -1 件'))
  for (const [button, pieces] of [
    ['减少', -2],
    ['减少', -3],
    ['增加', -2],
  ] as const) {
    await page.tap(button)
    await vi.waitFor(() => expect(page.text()).toContain(`共 ${pieces} 件`))
  }
})

test('without payment methods the till stays closed, until they come', async () => {
  await open({ 'PaymentManagement/GetPaymentListForPos': [] })
  expect(page.text()).toContain('店铺没有设置收款方式 重试')
  // A page above the till closes if it would otherwise wait for ever.
  await page.stack.open('pages/mobilePOS/selectAddress/selectAddress')
  await vi.waitFor(() => expect(page.stack.pages).toHaveLength(1))
  page.replies['PaymentManagement/GetPaymentListForPos'] = shop['PaymentManagement/GetPaymentListForPos']
  await page.tap('重试')
  expect(page.text()).toContain('扫描商品开始收银')
})

test.each([['清空商品'], ['挂单']])(
  'a refused piece is no longer listed for the next customer after %s',
  async (action) => {
    await open({
      'ModuleManagement/GetButtonPermission': { NormalSales: 1, hangingOrder: 1 },
      'SdPosCacheorder/Create': 8,
    })
    await enter('6903')
    await enter('6901')
    await vi.waitFor(() => expect(page.text()).toContain('共 1 件'))
    await page.tap('更多', action, action)
    // The refused piece is not in the order that goes on hold, so the till asks about it first.
    if (action === '挂单') {
      await vi.waitFor(() => expect(page.text()).toContain('售罄的帽子 可用库存数量不足'))
      document.querySelector<HTMLElement>('.dialog .main')!.click()
    }
    await vi.waitFor(() => expect(page.text()).toContain('扫描商品开始收银'))
    expect(page.text()).not.toContain('没有计入')
  },
)

const methods = 'PaymentManagement/GetPaymentListForPos'
const scan = (code: string) => window.dispatchEvent(new CustomEvent('NativeScanEvent', { detail: { code } }))
/** A till that waits for its payment methods, which the returned function delivers. */
async function openSlowly(posLogin: object, storage = {}) {
  let answer = (_methods: unknown) => {}
  await openTill({ [methods]: () => new Promise((resolve) => (answer = resolve)) }, { posLogin, ...storage })
  await vi.waitFor(() => expect(page.sent(methods)).toHaveLength(1))
  return (found: unknown) => answer(found)
}

test('pieces scanned while the till opens count once it is open, or are named if it stays closed', async () => {
  const answer = await openSlowly(login)
  scan('6902')
  answer([])
  await vi.waitFor(() => expect(page.text()).toContain('重试'))
  await page.tap('重试')
  scan('6903')
  scan('6901')
  answer(shop[methods])
  await vi.waitFor(() => expect(page.text()).toContain('共 1 件'))
  await page.tap('结算')
  await vi.waitFor(() => expect(page.text()).toContain('6902 收银台没有打开'))
  expect(page.text()).toContain('售罄的帽子 可用库存数量不足')
})

test("a piece scanned while a paid sale is restored isn't added to the next customer's cart", async () => {
  const payments = [{ payTypeid: 0, paymentId: 901, paymentName: '现金', amount: 200, currencyId: 1 }]
  const answer = await openSlowly(login, { openSale: { posLogin: login, sale: goodsOfBefore, payments } })
  scan('6901')
  page.replies['SdPosOrder/Create'] = { id: 7, billCode: 'XS1' }
  answer(shop[methods])
  await page.tap('完成收款')
  await vi.waitFor(() => expect(page.text()).toContain('扫描后已换单，没有计入'))
  expect(page.text()).toContain('共 0 件')
})

test('a piece scanned while the till opens is kept across a reload, to be looked up again', async () => {
  const answer = await openSlowly(login)
  scan('6901')
  window.dispatchEvent(new Event('pagehide'))
  // A window's requests end when it closes.
  answer([])
  await vi.waitFor(() => expect(page.text()).toContain('重试'))
  await vi.waitFor(() => expect(onDevice.get('codes:till')?.refused).toMatchObject([{ scan: { code: '6901' } }]))
})

test('a till that opens on a new day asks once who sells, though its first piece comes in meanwhile', async () => {
  const answer = await openSlowly({ ...login, signedInOn: 'yesterday' })
  scan('6901')
  answer(shop[methods])
  await vi.waitFor(() => expect(page.text()).toContain('今天还是这样吗？'))
  await page.tap('是，继续')
  await vi.waitFor(() => expect(page.text()).toContain('共 1 件'))
  await page.settle()
  expect(page.text()).not.toContain('今天还是这样吗？')
})

test('a piece scanned while the till asks something says why it doesn’t count', async () => {
  await open()
  const answer = dialogs.confirm('今天还是这样吗？')
  await enter('6901')
  expect(page.text()).toContain('提示框打开时不能扫码，请处理后再扫一次 6901')
  expect(page.text()).not.toContain('没有查到')
  await page.tap('取消')
  await answer
})

test('a refused piece stays listed after the next scan, and 结算 asks about it', async () => {
  await open()
  await enter('6903')
  await enter('6901')
  await vi.waitFor(() => expect(page.text()).toContain('共 1 件'))
  expect(page.text()).toContain('1 没有计入')
  await page.tap('结算')
  await vi.waitFor(() => expect(page.text()).toContain('售罄的帽子 可用库存数量不足'))
  await page.tap('返回')
  expect(page.sent('SdPosOrder/GetBillCode')).toHaveLength(0)
  expect(page.text()).not.toContain('没有计入')
})

const lookUp = 'Price/GetProductInfoByBarcodeSinge'
const found = (code: string) => (shop[lookUp] as (sent: Sent) => unknown)({ fields: { barCode: code } } as never)

test('a ring added by its unique code is no longer missing, even if its box codes were refused', async () => {
  const ring = { ...shirt, productName: '戒指', uniqueMgt: true, skuCode: 'R', barcode: '6905', barcode1: '4006' }
  let line = Promise.resolve()
  await open({
    [lookUp]: ({ fields: { barCode } }: Sent) =>
      line.then(() => ({ ...ring, productUniqueCode: String(barCode).startsWith('R-') ? barCode : '' })),
  })
  for (const code of ['6905', '4006']) await enter(code)
  await vi.waitFor(() => expect(page.text()).toContain('2 没有计入'))
  await enter('R-1')
  await vi.waitFor(() => expect(page.text()).toContain('共 1 件'))
  expect(page.text()).not.toContain('没有计入')
  // On a slow network the next ring is scanned before the code on its box is refused.
  line = new Promise((resolve) => setTimeout(resolve, 50))
  scan('6905')
  scan('R-2')
  await vi.waitFor(() => expect(page.text()).toContain('共 2 件'))
  expect(page.text()).not.toMatch(/没有计入|请扫描唯一码/)
})

/** Scans a piece again. Its answer arrives only when the returned function is called. */
async function scanSlowly() {
  let answer = () => {}
  const later = new Promise<void>((resolve) => (answer = resolve))
  page.replies[lookUp] = ({ fields }: Sent) =>
    fields.barCode === '6901' ? later.then(() => found('6901')) : found(String(fields.barCode))
  // Any sooner, it would count as the same piece read twice.
  await new Promise((resolve) => setTimeout(resolve, 310))
  scan('6901')
  return answer
}

test.each([
  ['goods that were refused stay named', '6903', '售罄的帽子'],
  ['the next piece is named behind a code without goods', '4711', '上衣'],
])('on a slow network, %s', async (_case, code, named) => {
  await open()
  let answer = () => {}
  const line = new Promise<void>((resolve) => (answer = resolve))
  page.replies[lookUp] = ({ fields }: Sent) => line.then(() => found(String(fields.barCode)))
  scan(code)
  scan('6901')
  answer()
  await vi.waitFor(() => expect(page.text()).toContain('共 1 件'))
  expect(document.querySelector('.scan-answer')?.textContent).toContain(named)
})

test.each([
  ['清空商品', ['更多', '清空商品', '清空商品'], '扫描后已换单，没有计入', '共 0 件'],
  ['换新', ['换新'], '扫描后切换了退回和换新，没有计入', '共 -1 件'],
])('a piece that is found only after %s is not counted, and is named', async (what, taps, words, pieces) => {
  await open()
  if (what === '换新') sellAs(saleTypes.goodsBack, '退货')
  await enter('6901')
  await vi.waitFor(() => expect(page.text()).toContain('1 件'))
  const answer = await scanSlowly()
  await page.tap(...taps)
  answer()
  await vi.waitFor(() => expect(page.text()).toContain(words))
  expect(page.text()).toContain(pieces)
})

test('a piece scanned before the payment opens is added first, and a second tap has no effect', async () => {
  await open()
  await enter('6901')
  await vi.waitFor(() => expect(page.text()).toContain('共 1 件'))
  let goOn = (_billCode: string) => {}
  page.replies['SdPosOrder/GetBillCode'] = () => new Promise((resolve) => (goOn = resolve))
  await page.tap('结算', '结算')
  await vi.waitFor(() => expect(page.sent('SdPosOrder/GetBillCode')).toHaveLength(1))
  ;(await scanSlowly())()
  await page.settle()
  expect(page.text()).toContain('共 1 件')
  goOn('XS1')
  await vi.waitFor(() => expect(page.text()).toContain('共 2 件'))
  expect(page.text()).toContain('刚才又扫描了商品，请核对后再结算')

  const answer = await scanSlowly()
  await page.tap('结算', '结算')
  answer()
  await vi.waitFor(() => expect(page.stack.pages).toHaveLength(2))
  await page.settle()
  expect([page.stack.pages.length, page.sent('SdPosOrder/GetBillCode').length]).toEqual([2, 1])
})

test('a piece refused while 结算 asks a question is named once, before the payment opens', async () => {
  await open({ [lookUp]: { ...shirt, productId: 3, retailPrice: 0 } })
  await enter('6901')
  await page.tap('结算')
  await vi.waitFor(() => expect(page.text()).toContain('还没有价格'))
  scan('6902')
  await page.tap('0 元卖出')
  await vi.waitFor(() => expect(page.text()).toContain('1 个条码没有计入'))
  expect(page.stack.pages).toHaveLength(1)
  await page.tap('继续结算')
  await vi.waitFor(() => expect(page.stack.pages).toHaveLength(2))
})

/** Types as a scanner does, faster than any finger. */
async function scanInto(name: string, code: string, begin = 9000) {
  const field = await vi.waitFor(() => {
    const found = page.find(name) as HTMLInputElement
    expect(found.matches('input')).toBe(true)
    return found
  })
  const press = (key: string, at: number) => {
    const event = new KeyboardEvent('keydown', { key, bubbles: true })
    Object.defineProperty(event, 'timeStamp', { value: at })
    field.dispatchEvent(event)
  }
  for (const [at, key] of [...code].entries()) {
    press(key, begin + at * 5)
    await page.type(name, field.value + key)
  }
  press('Enter', begin + 80)
}

test("a piece whose price can't be calculated is removed, and the payment doesn't open", async () => {
  const line = { qty: 1, retailPrice: 100, saleTypeID: 1, sdPosOrderUniqueDto: [] }
  const scarf = { ...line, seq: 2, skuId: 11, productName: '围巾', payamount: 70, payPrice: 70, lineId: 'a' }
  const yoghurt = { ...line, seq: 1, skuId: 12, productName: '酸奶', payamount: 10, payPrice: 10, lineId: 'b' }
  const lines = [
    { ...yoghurt, lotMgt: true, batchNo: 'A' },
    { ...scarf, activiteId: 5, activiteTypeId: 1, matchRule: true },
  ]
  await openTill(
    {
      'InvBatchExpirationManagement/QueryBatchDto': [{ batchNo: 'A', availableQty: 9 }],
      'SalesPromotion/GetActBalance': ({ body }: Sent) => body,
    },
    { openSale: { posLogin: login, sale: { commodityCollectionData: lines }, payments: [], trades: [] } },
  )
  await vi.waitFor(() => expect(page.text()).toContain('围巾'))
  await new Promise((resolve) => setTimeout(resolve, 100))
  page.replies['SalesPromotion/GetActBalance'] = async () => {
    // The cashier is on the way to the payment when this is refused.
    await new Promise((resolve) => setTimeout(resolve, 300))
    return refused('活动服务忙')
  }
  await page.tap('增加', '结算')
  await vi.waitFor(() => expect(page.text()).toContain('活动服务忙'))
  await new Promise((resolve) => setTimeout(resolve, 300))
  expect(page.text()).not.toContain('完成收款')
  expect(cart()).toMatchObject([{ qty: 1 }, { qty: 1 }])
})

test('one piece without an answer doesn’t hold up the till for minutes', async () => {
  await open()

  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  await scanSlowly()
  scan('6903')
  await vi.advanceTimersByTimeAsync(5100)
  expect(page.text()).toContain('网络没有回应，查到后会自动加入')
  await vi.advanceTimersByTimeAsync(10_000)
  vi.useRealTimers()
  await vi.waitFor(() => expect(page.text()).toContain('2 没有计入'))
})

test("a user who scans faster than the answers come isn't told that the network fails", async () => {
  await open()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  page.replies[lookUp] = async ({ fields }: Sent) => {
    await new Promise((resolve) => setTimeout(resolve, 900))
    return found(String(fields.barCode))
  }
  for (let at = 0; at < 8400; at += 100) {
    if (at % 700 === 0) scan(at % 1400 ? '6901' : '4711')
    await vi.advanceTimersByTimeAsync(100)
    expect(page.text()).not.toContain('网络没有回应')
  }
})

test.each([
  ['取餐码', '6901234500109', { 'SdQrFood/GetCounterFoodInfo': { id: 1, productRangRule: 1, mealPickupRule: 1 } }],
  ['小票号', '6901234500109', { ...settings({ SD0020: '1' }), 'Price/GetProductInfoByBarcodeSinge': shirt }],
])(
  'a barcode scanned into the %s field is reported, not entered, and the payment stays closed',
  async (name, code, replies) => {
    await open(replies)
    await enter('6901')
    await vi.waitFor(() => expect(page.text()).toContain('共 1 件'))
    await page.tap('结算')
    await scanInto(name, code)
    await vi.waitFor(() => expect(page.text()).toContain('请先关闭弹窗，再扫一次'))
    expect([(page.find(name) as HTMLInputElement).value, page.stack.pages.length]).toEqual(['', 1])
  },
)

test('the number of a paper ticket can be scanned', async () => {
  await open(settings({ SD0020: '1' }))
  await enter('6901')
  await page.tap('结算')
  await scanInto('小票号', '8800017')
  await vi.waitFor(() => expect(order().smallTicketNo).toBe('8800017'))
})

test('a piece that is scanned right after the paper ticket doesn’t become a part of its number', async () => {
  let answer = (_goods: null) => {}
  await open(settings({ SD0020: '1' }))
  await enter('6901')
  await page.tap('结算')
  page.replies['Price/GetProductInfoByBarcodeSinge'] = ({ fields }: Sent) =>
    fields.barCode === '8800017' ? new Promise((resolve) => (answer = resolve)) : shirt
  await scanInto('小票号', '8800017')
  await scanInto('小票号', '6901234500109', 10_000)
  answer(null)
  await vi.waitFor(() => expect(page.text()).toContain('请先关闭弹窗，再扫一次'))
  expect([(page.find('小票号') as HTMLInputElement).value, order().smallTicketNo]).toEqual(['8800017', ''])
})

test("a finished sale that a full disk kept as open is dropped, and its number isn't used again", async () => {
  const line = { productId: 1, skuId: 11, productName: '上衣', retailPrice: 100, qty: 1 }
  const sale = { commodityCollectionData: [line], POSMainTableData: { billCode: 'XS0' } }
  const made = { items: [{ id: 5, billCode: 'XS0' }] }
  await open({ 'SdPosOrder/AppQueryOnDuty': made }, { openSale: { posLogin: login, sale, payments: [] } })
  expect(page.text()).toContain('共 0 件')
  await enter('6901')
  await page.tap('结算')
  await vi.waitFor(() => expect(page.sent('SdPosOrder/GetBillCode')).toHaveLength(1))
})
