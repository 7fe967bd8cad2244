import { afterEach, expect, test, vi } from 'vitest'
import { pageAddress } from '@/platform'
import { openGoods } from '@/pos/counter'
import { takesGoodsBack } from '@/pos/returns'
import { cart, sale, saleTypes, sellAs } from '@/pos/sale'
import { state } from '@/store'
import { openPage, refused, storeUser, type Replies } from '#test/openPage'
import { login, opens, shop } from '#test/till'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

const sku = (skuId: number, size: string) => ({
  skuId,
  productId: 1,
  productName: '面霜',
  barcode: '6905',
  retailPrice: 100,
  lotMgt: true,
  skuSpecValue_GrandTable: [
    { specId_SpecCode: 'S', specId_SpecName: '容量', specValueCode: size, specValueName: size },
  ],
})
const cream = {
  productId: 1,
  skuId: 15,
  productName: '面霜',
  barcode: '6905',
  retailPrice: 100,
  saleDate: '',
  lotMgt: true,
}
const replies: Replies = {
  ...shop,
  'Price/GetProductInfoByBarcodeSinge': cream,
  'SkuManagement/GetProductDetail': { items: [sku(15, '50ml'), sku(16, '30ml')] },
  'InvBatchExpirationManagement/QueryBatchDto': [
    { batchNo: 'A', availableQty: 2 },
    { batchNo: 'B', availableQty: 4 },
  ],
}
const openDetails = () =>
  page.stack.open(
    pageAddress('/pages/mobilePOS/chooseDetails/chooseDetailsRouter/chooseDetailsRouter', {
      data: { productId: 1, productName: '100%面霜', retailPrice: 100 },
    }),
  )
async function open(more: Replies = {}, words = '50ml') {
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    replies: { ...replies, ...more },
    storage: { posLogin: login },
  })
  await vi.waitFor(() => expect(page.text()).toContain('扫描商品开始收银'))
  await openDetails()
  await vi.waitFor(() => expect(page.text()).toContain(words))
}

test('结算 asks about goods chosen beside the cart but not added, and not about those only viewed', async () => {
  await open()
  await page.tap('50ml', '加入')
  await vi.waitFor(() => expect(page.text()).toContain('共 1 件'))
  void openGoods({ productId: 1, productName: '日霜', retailPrice: 100 } as never)
  await vi.waitFor(() => expect(page.text()).toContain('30ml'))
  await page.tap('结算')
  await vi.waitFor(() => expect(page.text()).toContain('待付金额'))
  await page.stack.back()
  await page.tap('30ml', '结算')
  await vi.waitFor(() => expect(page.text()).toContain('旁边选好的还没有计入'))
  await page.tap('返回')
  expect(page.text()).toContain('日霜')
  await page.tap('结算', '继续结算')
  await vi.waitFor(() => expect(page.text()).toContain('待付金额'))
  await page.stack.back()
  expect(page.text()).not.toContain('日霜')
})

async function scan50ml() {
  // Any sooner, it would count as the same piece read twice.
  await new Promise((resolve) => setTimeout(resolve, 320))
  await page.type('扫描或输入条码', '6905')
  await page.tap('查询')
}
/** The cream in 50 ml is in the cart, the one in 30 ml is sold out, and the product's page is open beside the cart. */
async function openBesideCart(settings: Record<string, string> = {}, salesType?: number) {
  await open({
    'HubInvPhysicalManagement/QueryInvQty': [{ skuId: 15, invQty: 9 }],
    'BasParaConfig/GetParaByOuIdAndShopId': {
      ...(shop['BasParaConfig/GetParaByOuIdAndShopId'] as object),
      ...Object.fromEntries(Object.entries(settings).map(([code, paraValue]) => [code, { paraValue, tempPara: '' }])),
    },
  })
  await page.stack.back()
  if (salesType) sellAs(salesType, '')
  await scan50ml()
  await vi.waitFor(() => expect(cart()).toHaveLength(1))
  void openGoods({ productId: 1, productName: '日霜', retailPrice: 100 } as never)
  await vi.waitFor(() => expect(page.text()).toContain('30ml'))
}
/** Whether 结算 asks about what is chosen beside the cart. */
async function isAsked() {
  await page.tap('结算')
  await vi.waitFor(() => expect(page.text()).toMatch(/待付金额|旁边选好的还没有计入/))
  const asks = page.text().includes('旁边选好的还没有计入')
  await (asks ? page.tap('返回') : page.stack.back())
  return asks
}

test("结算 doesn't ask about a chosen size that was then scanned, unless it is chosen again", async () => {
  await openBesideCart()
  await page.tap('50ml')
  await scan50ml()
  await vi.waitFor(() => expect(page.text()).toContain('共 2 件'))
  expect(await isAsked()).toBe(false)
  await page.tap('30ml', '50ml')
  expect(await isAsked()).toBe(true)
})

test.each<[string, boolean, Parameters<typeof openBesideCart>]>([
  ['nobody wants to add', false, []],
  ['may be sold all the same', true, [{ SD0010: '1' }]],
  ['comes back', true, [{}, saleTypes.goodsBack]],
])('结算 asks about a chosen size that has run out, and %s: %s', async (_what, asks, shopOf) => {
  await openBesideCart(...shopOf)
  await page.tap('30ml')
  expect(await isAsked()).toBe(asks)
})

test('returned goods have 退回 on the button and no batch yet, their replacement 加入 and the first batch', async () => {
  await openBesideCart({}, saleTypes.goodsBack)
  await page.tap('30ml')
  page.find('退回\u00a0¥100.00')
  page.find('请选择批次')
  takesGoodsBack.value = false
  await page.settle()
  page.find('加入\u00a0¥100.00')
  page.find('先到期的先卖')
})

test('the salespersons for an online purchase are requested again after a failure', async () => {
  await open()
  state.organizationParameter = { ...state.organizationParameter, Guide015: 'mall' }
  page.replies['EmployeeManagement/GetAllListForSelect'] = refused('服务繁忙')
  await page.tap('50ml', '线上购买', '营业员')
  expect(page.text()).toContain('服务繁忙')
  page.replies['EmployeeManagement/GetAllListForSelect'] = [{ id: 9, employeeCode: 'E9', employeeName: '陈晨' }]
  await page.tap('营业员', '陈晨')
})

test('pieces are taken from the batch that expires first, and the rest from the next one', async () => {
  await open()
  await page.tap('加入')
  expect(page.text()).toContain('请选择规格')
  await page.tap('50ml')
  await page.type('数量', '3')
  await page.tap('加入')
  await vi.waitFor(() => expect(page.text()).toContain('共 3 件'))
  expect(page.text()).toMatch(/¥200\.00.*A.*¥100\.00.*B/)
})

test.each([
  ['4', /¥200\.00.*A.*¥200\.00.*B/, false],
  ['7', /¥300\.00.*A.*¥400\.00.*B/, true],
])('a typed quantity of %s is spread over the batches as far as their stock lasts', async (qty, cart, isShort) => {
  await open()
  await page.tap('50ml', '加入')
  await vi.waitFor(() => expect(page.text()).toContain('共 1 件'))
  await page.tap('数量 1')
  await page.type('数量', qty)
  await page.tap('确定')
  await vi.waitFor(() => expect(page.text()).toMatch(cart))
  expect(page.text().includes('销售数量大于可用库存')).toBe(isShort)
})

test('a quantity that exceeds all batches is refused, and the choice stays', async () => {
  await open()
  await page.tap('50ml')
  await page.type('数量', '7')
  await page.tap('加入')
  await vi.waitFor(() => expect(page.text()).toContain('批次可用库存不足'))
  expect(page.text()).toContain('100%面霜')
})

test('only a size with exactly 0 in stock counts as sold out if overselling is allowed', async () => {
  await open({
    'BasParaConfig/GetParaByOuIdAndShopId': {
      ...(shop['BasParaConfig/GetParaByOuIdAndShopId'] as object),
      SD0010: { paraValue: '1', tempPara: '' },
    },
    'SkuManagement/GetProductDetail': { items: [sku(15, '50ml'), sku(16, '30ml'), sku(17, '15ml')] },
    // The smallest one is sold all day, and never booked in.
    'HubInvPhysicalManagement/QueryInvQty': [
      { skuId: 15, invQty: 0 },
      { skuId: 17, invQty: -12 },
    ],
  })
  const sizes = ['50ml', '30ml', '15ml'].map((size) => page.find(size).className.includes('gone'))
  expect(sizes).toEqual([true, false, false])
})

test("goods in batches can't be sold beyond the quantity that the counter has declared", async () => {
  await open({
    ...opens('isSoldout'),
    'SdSoldout/GetPosSoldoutProductInvQty': [],
    'SdSoldout/GetPosSoldoutSkuInvQty': [{ skuId: 15, isSoldout: true, qty: 1 }],
  })
  await page.tap('50ml')
  await page.type('数量', '2')
  await page.tap('加入')
  await vi.waitFor(() => expect(page.text()).toContain('可用库存数量不足'))
  await page.type('数量', '1')
  await page.tap('加入')
  await vi.waitFor(() => expect(page.text()).toContain('共 1 件'))
  await page.tap('增加')
  await vi.waitFor(() => expect(page.text()).toContain('销售数量大于可用库存'))
})

test('加入 asks for a size even if the goods have no sizes in this shop', async () => {
  await open({ 'SkuManagement/GetProductDetail': {} }, '数量')
  await page.tap('加入')
  expect(page.text()).toContain('请选择规格')
})

test('an out-of-stock size can be registered for a member, and the cart stays', async () => {
  const path = 'SdBackorderIntentionRegistration'
  await open({
    'HubInvPhysicalManagement/QueryInvQty': [{ skuId: 15, invQty: 3 }],
    [`${path}/GetBackorderIntention`]: [],
    [`${path}/Update`]: null,
  })
  await page.tap('50ml', '加入')
  await vi.waitFor(() => expect(page.text()).toContain('共 1 件'))
  await openDetails()
  await page.tap('30ml')
  expect(page.text()).not.toContain('缺货登记')
  Object.assign(sale, { memberDetail: { id: 1, cardCode: 'V1', mobile: '139', memberName: '王芳' } })
  await page.tap('缺货登记')
  expect(page.text()).toMatch(/为 王芳 登记缺货？.*100%面霜 30ml × 1/)
  await page.tap('缺货登记')
  await vi.waitFor(() => expect(page.text()).toContain('已登记'))
  expect(page.requests.find(({ name }) => name === `${path}/Update`)?.body).toMatchObject([
    { mbCardCode: 'V1', skuId: 16, qty: 1, intentionStatus: 1 },
  ])
  expect(cart()).toHaveLength(1)
  // There is enough of the other size.
  await page.tap('50ml')
  expect(page.text()).not.toContain('缺货登记')
})
