import { afterEach, expect, test, vi } from 'vitest'
import { device } from '@/platform'
import { offerGifts } from '@/pos/coupons'
import { enterGoods, findGoods } from '@/pos/goods'
import { clearSale } from '@/pos/members'
import { sale } from '@/pos/sale'
import { state, todayOnline } from '@/store'
import { openPage, plain, storeUser, type Replies, type Sent } from '#test/openPage'
import { scanKeys } from '#test/scanKeys'
import { login, shop } from '#test/till'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => {
  page.close()
  device.isPad = true
})

const all = ['上衣', '裤子', '帽子'].map((productName, index) => ({
  productId: index + 1,
  productCode: `P${index + 1}`,
  productName,
  retailPrice: 100,
  pictureUrl: '',
}))
const replies: Replies = {
  ...shop,
  'SdPosConfig/GetPosSaleOpenPara': { isSoldout: true },
  'McGetPosShopConfig/GetPosSaleOpenPara': {
    isOpenBundleActivity: false,
    isOpenWholeActivity: false,
    isOpenJointGiftActivity: false,
    isOpenGeneralExchActivity: false,
  },
  'SdGetPosConfig/GetPosSaleOpenPara': { isOpenPosShowProperty: false },
  'ModuleManagement/GetButtonPermission': { NormalSales: 1, CommodityFilePrice: 0 },
  'SdShopBrand/GetAlls': [{ brandId: 7, brandName: '青禾' }],
  'SdQrFood/GetCounterFoodInfo': { id: 1, productRangRule: 2, posProductClassList: [{ id: 5, className: '今日推荐' }] },
  'SdQrFood/GetConfigClassProductListId': [{ productId: 3 }, { productId: 50 }, { productId: 1 }, { productId: 99 }],
  'SdSoldout/GetPosSoldoutProductInvQty': [
    { productId: 1, isSoldout: true, qty: 2 },
    { productId: 3, isSoldout: true, qty: 0 },
  ],
  'Price/GetPosProductPage': ({ fields }: Sent) => {
    const ids = fields.productIds as number[]
    const items = ids.length ? all.filter(({ productId }) => ids.includes(productId)) : all
    // Some lists name a product by its `id`.
    return { items: items.map(({ productId, ...goods }) => ({ ...goods, id: productId })), totalCount: items.length }
  },
  'BasPackage/GetPageForPos': { items: [{ id: 50, packageCode: 'T', packageName: '礼盒', price: 9 }], totalCount: 1 },
}
const shows = (text: string) => vi.waitFor(() => expect(page.text()).toContain(text))
const asked = () => page.sent('Price/GetPosProductPage')

test('the goods list has one filter at a time, a search keeps it, and a menu has its own order', async () => {
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    replies,
    storage: { posLogin: login },
  })
  await shows('余 2')
  expect(page.text()).toMatch(/上衣.*沽清 帽子/)
  expect(page.text()).not.toContain('100.00')

  await page.tap('品牌')
  expect(asked()).toHaveLength(1)
  await page.tap('青禾')
  await page.type('商品名称、编码', '裤')
  page
    .find('商品名称、编码')
    .closest('form')!
    .dispatchEvent(new Event('submit', { cancelable: true }))
  await vi.waitFor(() => expect(asked().at(-1)).toMatchObject({ brandID: 7, productNameOrCode: '裤' }))

  await page.tap('菜单')
  await vi.waitFor(() => expect(page.text()).toMatch(/帽子.*礼盒.*上衣/))
  expect(asked().at(-1)).toMatchObject({ brandID: 0, productIds: [3, 50, 1, 99] })
  await page.tap('套餐')
  await vi.waitFor(() => expect(page.text()).not.toContain('帽子'))
  await shows('礼盒')
})

test('a goods filter stays for the next customer, but not for their search or one under another tab', async () => {
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    replies: { ...replies, 'SdSoldout/GetPosSoldoutSkuInvQty': [] },
    storage: { posLogin: login },
  })
  await shows('余 2')
  const search = async (text: string) => {
    await page.type('商品名称、编码', text)
    page.find('商品名称、编码').closest('form')!.requestSubmit()
    await vi.waitFor(() => expect(asked().at(-1)).toMatchObject({ productNameOrCode: text }))
    return asked().at(-1)!.brandID
  }
  await page.tap('品牌', '青禾')
  enterGoods(await findGoods('6901', (_key, text) => text), (_key, text) => text)
  await page.settle()
  const before = asked().length
  clearSale()
  await vi.waitFor(() => expect(asked().slice(before)).toMatchObject([{ brandID: 7 }]))
  expect(await search('裤')).toBe(0)
  await page.tap('青禾', '分类')
  expect(await search('帽')).toBe(0)
})

test('a till that stays open overnight reloads its goods, so old sold-out marks are gone', async () => {
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    replies: { ...replies },
    storage: { posLogin: login },
  })
  await shows('沽清')
  page.replies['SdSoldout/GetPosSoldoutProductInvQty'] = []
  todayOnline.value = 'the morning'
  await vi.waitFor(() => expect(page.text()).not.toContain('沽清'))
})

test('a dish that the office adds to the menu appears when the till is opened again', async () => {
  const till = '/pages/mobilePOS/POSCashier/POSCashier'
  let menu = [{ productId: 3 }]
  page = await openPage(till, {
    user: storeUser,
    replies: { ...replies, 'SdQrFood/GetConfigClassProductListId': () => menu },
    storage: { posLogin: login },
  })
  await page.tap('菜单')
  await vi.waitFor(() => expect(page.text()).not.toContain('上衣'))
  expect(page.text()).toContain('帽子')

  menu = [{ productId: 3 }, { productId: 2 }]
  await page.stack.relaunch(till)
  await page.tap('菜单')
  await vi.waitFor(() => expect(page.text()).not.toContain('上衣'))
  expect(page.text()).toContain('裤子')
})

test('an answer without a list of goods is shown as an empty list, not as a failure', async () => {
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    replies: { ...replies, 'Price/GetPosProductPage': {}, 'BasPackage/GetPageForPos': {} },
    storage: { posLogin: login },
  })
  await shows('暂无更多数据')
  await page.tap('套餐')
  await page.settle()
  await shows('暂无更多数据')
  expect(page.text()).not.toContain('加载失败')
})

test('the goods list on a phone opens with the typed text, and searches for a scanned code', async () => {
  device.isPad = false
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    replies,
    storage: { posLogin: login },
  })
  await shows('选商品')
  await page.type('扫描或输入条码', '裤子')
  await page.tap('选商品')
  await vi.waitFor(() => expect(asked().at(-1)).toMatchObject({ productNameOrCode: '裤子' }))
  page.find('商品名称、编码').focus()
  await scanKeys('6901234500109')
  await vi.waitFor(() => expect(asked().at(-1)).toMatchObject({ productNameOrCode: '6901234500109' }))
})

test('an exchange coupon lists its goods with their extra price, and a double tap adds one piece', async () => {
  const coupon = { couponCode: 'HX1', platformCode: '' }
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    storage: { posLogin: login },
    replies: {
      ...replies,
      'BasParaConfig/GetParasByCodes': [{ paraCode: 'SD0012', paraValue: '0' }],
      'CrmBillSyncLog/Create': null,
      'SdSoldout/GetPosSoldoutSkuInvQty': [],
      '/member/SearchSkuOfExchangeCoupon': plain({
        code: 0,
        msg: '',
        totalCount: 1,
        data: [
          {
            skuId: 11,
            productId: 1,
            productName: '兑换上衣',
            productCode: 'D',
            specName: '白',
            barcode: '6901',
            retailPrice: 100,
            extraAmount: 9.5,
          },
        ],
      }),
    },
  })
  await shows('扫描商品开始收银')
  Object.assign(sale, { currentSalesType: 110, fanOrMembersExchangeCoupon: coupon })
  Object.assign(state, { POSforCRMParameter: { reuestUrl: 'https://crm.test/member' } })
  await shows('¥9.50')
  expect(page.requests.find(({ url }) => url.pathname.endsWith('SearchSkuOfExchangeCoupon'))!.fields).toMatchObject({
    couponCode: 'HX1',
    couponTypeId: 3,
    skipCount: 0,
    maxResultCount: 20,
    couponKeycode: null,
  })
  const tile = page.find('兑换上衣').closest('button')!
  tile.click()
  tile.click()
  await vi.waitFor(() => expect(sale.commodityCollectionData).toMatchObject([{ skuId: 11, qty: 1 }]))
})

test("a coupon for two gifts keeps its list open for the second, with the counter's categories", async () => {
  device.isPad = false
  const coupon = { couponCode: 'ZP1', isGift: true, giftQty: 2 }
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    storage: { posLogin: login },
    replies: {
      ...replies,
      'BasParaConfig/GetParasByCodes': [{ paraCode: 'SD0012', paraValue: '0' }],
      'CrmBillSyncLog/Create': null,
      'SdSoldout/GetPosSoldoutSkuInvQty': [],
      'SdCounter/GetPosCustomPropertyValues': {
        propertyName: '季节',
        items: [{ propertyId: 4, propertyValueCode: 'S', propertyValueName: '春夏' }],
      },
      '/member/SearchSkuOfGiftCoupon': plain({
        code: 0,
        msg: '',
        totalCount: 1,
        data: [
          { skuId: 11, productId: 1, productName: '赠送的上衣', specName: '白', barcode: '6901', retailPrice: 100 },
        ],
      }),
    },
  })
  await shows('扫描商品开始收银')
  Object.assign(state, { POSforCRMParameter: { reuestUrl: 'https://crm.test/member' } })
  Object.assign(sale, { membershipCoupon: [coupon] })
  await offerGifts(coupon as never)
  await shows('春夏')
  for (const pieces of [1, 2]) {
    // An earlier tap would count as a double tap.
    await new Promise((resolve) => setTimeout(resolve, 520))
    await page.tap('赠送的上衣')
    await vi.waitFor(() => expect(sale.commodityCollectionData).toMatchObject([{ qty: pieces }]))
    await page.settle()
    expect(page.stack.pages).toHaveLength(pieces === 1 ? 2 : 1)
  }
})

test('the till lists goods and menus from the product records when there is no list for tills', async () => {
  const record = ({ fields }: Sent) => {
    const found = all.filter(({ productId }) => !fields.productId || productId === fields.productId)
    return { items: found.map((goods) => ({ ...goods, skuId: goods.productId + 10 })), totalCount: found.length }
  }
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    replies: {
      ...replies,
      'Price/GetPosProductPage': plain('', 404),
      'BasPackage/GetPageForPos': plain('', 404),
      'SkuManagement/GetProductDetail': record,
    },
    storage: { posLogin: login },
  })
  await shows('裤子')
  await page.tap('菜单')
  await vi.waitFor(() => expect(page.text()).toMatch(/帽子.*上衣/))
  expect(page.text()).not.toContain('裤子')
})
