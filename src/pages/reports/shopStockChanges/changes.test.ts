import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { officeUser, openPage, storeUser, type Replies } from '#test/openPage'
// Imported here, before the first test starts its clock.
import './ChangesPage.vue'
import './GoodsChanges.vue'

const service = 'InventoryOccupyReportManagement'
const CurrentShop = { id: 11, name: '人民路店', code: 'S11', stockId: 21 }
const change = (productName: string | null, endQty: number) => ({
  productId: 7,
  productName,
  beginQty: 9,
  posOutQty: 3,
  posInQty: 0,
  moveInQty: 1,
  moveOutQty: 0,
  otherInQty: 0,
  otherOutQty: 0,
  endQty,
})
const replies: Replies = {
  [`${service}/InvAlteration`]: { items: [{ shopId: 11, shopName: '人民路店', stockId: 21 }] },
  [`${service}/ProductInvAlteration`]: { items: [change('上衣', 7), change(null, 7)] },
  [`${service}/ShopAlterationBill`]: {
    items: [
      {
        billCode: 'DB1',
        billTypeName: '调拨入库单',
        productList: [{ productName: '上衣', color: '白', size: 'L', qty: 1, retailPrice: 0 }],
      },
    ],
  },
  [`${service}/ShopAlterationTotal`]: { qty: -2, retailPrice: 387, outQty: 3, inQty: 1 },
  'SaleFollowBI/GetShopDetails': { shopId: 11, customerId: 511 },
}
let page: Awaited<ReturnType<typeof openPage>>
const open = async (name: string, user = officeUser) =>
  (page = await openPage(`pages/Report/${name}/${name}`, { user, storage: { CurrentShop }, replies }))
const sent = (method: string) => page.sent(`${service}/${method}`)
beforeEach(() => void vi.setSystemTime('2027-01-20T12:00:00Z'))
afterEach(() => {
  page.close()
  vi.useRealTimers()
})

test("in January 上月 shows December's stock changes, and a product opens its bills of those days", async () => {
  await open('changesInStoreInventory')
  await page.tap('上月')
  const december = {
    queryStarTime: new Date(2026, 11, 1).toISOString(),
    queryEndTime: new Date(2026, 11, 31, 23, 59, 59).toISOString(),
  }
  expect(sent('InvAlteration').at(-1)).toMatchObject({
    ...december,
    routeName: 'changesInStoreInventory',
    ouIds: [3],
    shopIds: [],
    shopStatus: 1,
  })
  expect(sent('ProductInvAlteration').slice(-2)).toMatchObject([
    { ...december, type: 1, shopId: 0, shopStatus: 1 },
    { ...december, type: 0, shopId: 11, shopIds: [11], shopStatus: 1 },
  ])
  await page.tap('上衣')
  expect(sent('ShopAlterationBill')).toMatchObject([
    { ...december, shopId: 11, stockId: 21, productId: 7, ouIds: [3], type: 0 },
  ])
  expect(page.text()).toMatch(/-2 .*387.*调拨入库单 DB1/)
})

test('a store user sees only the stock changes of their own shop', async () => {
  await open('changesInStoreInventory', storeUser)
  expect(sent('InvAlteration')).toMatchObject([{ shopIds: [11], customerIds: [511], ouName: '示范零售' }])
  expect(sent('ProductInvAlteration')).toMatchObject([{ type: 0, shopIds: [11] }])
})
