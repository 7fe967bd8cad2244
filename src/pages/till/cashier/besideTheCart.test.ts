import { afterEach, expect, test, vi } from 'vitest'
import { shownToast } from '@/platform'
import { removeLine } from '@/pos/cart'
import { openBeside } from '@/pos/counter'
import { enterGoods, findGoods, openAddOns } from '@/pos/goods'
import { cart, chosenBatches, sale, saleTypes, sellAs } from '@/pos/sale'
import { startScanInputs } from '@/scan'
import { openPage, storeUser, type Sent } from '#test/openPage'
import { scanKeys } from '#test/scanKeys'
import { login, shop } from '#test/till'

startScanInputs()

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())
const t = (_key: string, text: string) => text

test.each([
  ['giftModify/giftModify', '选择赠品'],
  ['batchCorrelation/singleChoiceBatch', '选择批次'],
  ['commodityDetail/commodityDetail', '商品详情'],
  ['uniqueCodeList/uniqueCodeList', '查看商品唯一码'],
])('the page %s closes when its line is deleted, even if the same goods are scanned again', async (route, title) => {
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    storage: { posLogin: login },
    replies: { ...shop, 'ProductGift/GetGiftRetails': [] },
  })
  await vi.waitFor(() => expect(page.text()).toContain('扫描商品开始收银'))
  const found = await findGoods('6901', t)
  enterGoods(found, t)
  await page.stack.open(`/pages/mobilePOS/${route}?line=${cart()[0].lineId}`)
  await vi.waitFor(() => expect(page.text()).toContain(title))
  // A page above the line's own page can't go on without the line.
  await page.stack.open(`/pages/mobilePOS/giftModify/giftModify?line=${cart()[0].lineId}`)
  removeLine(cart()[0])
  enterGoods(found, t)
  await vi.waitFor(() => expect(page.stack.pages).toHaveLength(1))
  expect(cart()).toMatchObject([{ seq: 1, qty: 1 }])
})

test.each([
  ['the shop’s goods', '商品名称、编码', () => {}],
  ['gifts', '赠品名称', () => openBeside('giftModify/giftModify', { line: cart()[0].lineId })],
  ['goods in exchange', '商品名称', () => openAddOns(cart()[0])],
])('a piece scanned into the search for %s beside the cart is added to the cart', async (_goods, placeholder, open) => {
  const found = shop['Price/GetProductInfoByBarcodeSinge'] as (sent: Sent) => unknown
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    storage: { posLogin: login },
    replies: {
      ...shop,
      'Price/GetProductInfoByBarcodeSinge': () => found({ fields: { barCode: '6901' } } as never),
      'ProductGift/GetGiftRetails': [],
      'McNotifyRecordAppservice/QueryExchProduct': { items: [], totalCount: 0 },
    },
  })
  await vi.waitFor(() => expect(page.text()).toContain('扫描商品开始收银'))
  enterGoods(await findGoods('6901', t), t)
  Object.assign(sale, {
    commodityCollectionData: [{ ...cart()[0], activiteId: 7, activiteTypeId: 1, matchRule: true, swapProductQty: 1 }],
  })
  await open()
  const search = await vi.waitFor(() => page.find(placeholder) as HTMLInputElement)
  for (const [typed, code, pieces] of [
    ['睡袍', '6901234500109', 2],
    ['', '6901234500116', 3],
  ] as const) {
    await page.type(placeholder, typed)
    search.form!.requestSubmit()
    // Any sooner, these keys would count as part of the last code.
    await new Promise((resolve) => setTimeout(resolve, 120))
    search.focus()
    await scanKeys(code)
    await vi.waitFor(() => expect(page.text()).toContain(`共 ${pieces} 件`))
    expect(search.value).toBe(typed)
  }
})

test('gifts whose batch is chosen still need the codes of their pieces', async () => {
  const ring = { skuId: 12, productId: 1, skuName: '戒指', barcode: '6902', uniqueMgt: true, lotMgt: true, qty: 2 }
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    storage: { posLogin: login },
    replies: { ...shop, 'ProductGift/GetGiftRetails': [ring], 'InvBatchExpirationManagement/QueryBatchDto': [] },
  })
  await vi.waitFor(() => expect(page.text()).toContain('扫描商品开始收银'))
  enterGoods(await findGoods('6901', t), t)
  await page.stack.open(`/pages/mobilePOS/giftModify/giftModify?line=${cart()[0].lineId}`)
  await page.tap('批次')
  chosenBatches.set({ skuId: 12, batches: [{ batchNo: 'A', selectQty: 2 }] } as never)
  await page.stack.back()
  await page.tap('确定')
  expect(page.text()).toContain('戒指 还差 2 个唯一码')
})

test('a sale for an exchange coupon asks for the coupon before it opens any goods', async () => {
  const goods = { items: [{ id: 1, productName: '上衣', retailPrice: 100 }], totalCount: 1 }
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    storage: { posLogin: login },
    replies: { ...shop, 'Price/GetPosProductPage': goods },
  })
  await vi.waitFor(() => expect(page.text()).toContain('上衣'))
  sellAs(saleTypes.forCoupon, '')
  await page.tap('上衣')
  expect(shownToast.now?.text).toBe('请先录入兑换券')
})
