import { afterEach, expect, test, vi } from 'vitest'
import { device } from '@/platform'
import { offerGifts } from '@/pos/coupons'
import { enterGoods, findGoods, openAddOns } from '@/pos/goods'
import { cart, sale, sellAs, saleTypes } from '@/pos/sale'
import { receive } from '@/scan'
import { state } from '@/store'
import { openPage, plain, storeUser, type Sent } from '#test/openPage'
import { login, shop } from '#test/till'
import './ExchangeGoodsPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => {
  page.close()
  device.isPad = true
})
const t = (_key: string, text: string) => text
const earring = { productId: 2, skuId: 12, productName: '耳钉', barcode: '6902', retailPrice: 2680, uniqueMgt: true }
const pieces: Record<string, object> = {
  'E-1': earring,
  'E-2': earring,
  'D-1': { ...earring, skuId: 13, productName: '钻戒', barcode: '6903' },
}

async function open(isPad: boolean) {
  device.isPad = isPad
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    storage: { posLogin: login },
    replies: {
      ...shop,
      'BasParaConfig/GetParasByCodes': [{ paraCode: 'SD0012', paraValue: '0' }],
      'CrmBillSyncLog/Create': null,
      'SdSoldout/GetPosSoldoutSkuInvQty': [],
      'SkuManagement/GetProductDetail': { items: [] },
      'Price/GetProductInfoByBarcodeSinge': (sent: Sent) =>
        pieces[String(sent.fields.barCode)] ??
        (shop['Price/GetProductInfoByBarcodeSinge'] as (sent: Sent) => unknown)(sent),
      'McNotifyRecordAppservice/QueryExchProduct': { items: [{ ...earring, payamount: 999 }], totalCount: 1 },
      '/member/SearchSkuOfGiftCoupon': plain({ code: 0, msg: '', totalCount: 1, data: [earring] }),
    },
  })
  await vi.waitFor(() => expect(page.text()).toContain('扫描商品开始收银'))
  Object.assign(state, { POSforCRMParameter: { reuestUrl: 'https://crm.test/member' } })
  enterGoods(await findGoods('6901', t), t)
}
const ways = {
  async exchange(swapProductQty = 1) {
    const earning = { ...cart()[0], activiteId: 7, activiteTypeId: 1, matchRule: true, swapProductQty }
    Object.assign(sale, { commodityCollectionData: [earning] })
    await openAddOns(cart()[0])
  },
  async gift(giftQty = 1) {
    const coupon = { couponCode: 'ZP1', isGift: true, giftQty }
    Object.assign(sale, { membershipCoupon: [coupon] })
    await offerGifts(coupon as never)
  },
}

test.each([
  ['a lower price', 'a phone', 'exchange', 999],
  ['a lower price', 'a tablet', 'exchange', 999],
  ['a coupon', 'a phone', 'gift', 0],
  ['a coupon', 'a tablet', 'gift', 0],
] as const)(
  'goods bought for %s are added by the unique code of their piece, on %s',
  async (_for, kind, way, payamount) => {
    await open(kind === 'a tablet')
    await ways[way]()
    await page.tap('耳钉')
    await vi.waitFor(() => page.find('扫码录入唯一码'))
    receive('D-1', 'HID_KEYBOARD')
    await vi.waitFor(() => expect(page.text()).toContain('没有查到所选商品'))
    expect(cart()).toHaveLength(1)
    receive('E-1', 'HID_KEYBOARD')
    await vi.waitFor(() => expect(cart()).toHaveLength(2))
    expect(cart()[1]).toMatchObject({ payamount, sdPosOrderUniqueDto: [{ productUniqueCode: 'E-1' }] })
    await vi.waitFor(() => expect(page.stack.pages).toHaveLength(1))
  },
)

test.each(['exchange', 'gift'] as const)(
  'a second piece can be scanned after the first, at the same price: %s',
  async (way) => {
    await open(true)
    await ways[way](2)
    await page.tap('耳钉')
    await vi.waitFor(() => page.find('扫码录入唯一码'))
    receive('E-1', 'HID_KEYBOARD')
    receive('E-2', 'HID_KEYBOARD')
    const codes = () => cart().flatMap(({ sdPosOrderUniqueDto }) => sdPosOrderUniqueDto)
    await vi.waitFor(() => expect(codes()).toHaveLength(2))
    const [, ...had] = cart()
    expect(had.reduce((sum, { payamount }) => sum + payamount, 0)).toBe(way === 'gift' ? 0 : 1998)
  },
)

test('a product that is listed without a size asks for the size first', async () => {
  await open(true)
  const { skuId: _sku, barcode: _code, ...product } = earring
  const sized = (size: string, sku: object) => ({
    ...earring,
    ...sku,
    skuSpecValue_GrandTable: [
      { specId_SpecCode: 'S', specId_SpecName: '尺寸', specValueCode: size, specValueName: size },
    ],
  })
  Object.assign(page.replies, {
    'McNotifyRecordAppservice/QueryExchProduct': {
      items: [{ ...product, payamount: 0, extraAmount: '999.00' }],
      totalCount: 1,
    },
    'SkuManagement/GetProductDetail': { items: [sized('大号', { skuId: 14, barcode: '6904' }), sized('小号', {})] },
  })
  await ways.exchange()
  await page.tap('耳钉')
  await vi.waitFor(() => page.find('小号'))
  await page.tap('确认')
  await vi.waitFor(() => expect(page.text()).toContain('请选择规格'))
  await page.tap('小号', '确认')
  await vi.waitFor(() => page.find('扫码录入唯一码'))
  receive('E-1', 'HID_KEYBOARD')
  await vi.waitFor(() => expect(cart()).toMatchObject([{}, { skuId: 12, payamount: 999 }]))
})

test('exchange goods with unique codes are refused when they are sent from elsewhere', async () => {
  await open(true)
  sellAs(saleTypes.delivery, '缺货销售')
  await ways.exchange()
  await page.tap('耳钉')
  await vi.waitFor(() => expect(page.text()).toContain('请扫描唯一码录入'))
})
