import { expect, test } from 'vitest'
import { createServer } from '../../app'
import { money, total } from '../engine/views'
import { signIn } from '../testing'

const server = createServer({ sandbox: { pastSales: true } })
const span = {
  startTime: new Date(Date.now() - 40 * 86_400_000).toISOString(),
  endTime: new Date().toISOString(),
  skipCount: 0,
  maxResultCount: 999,
}
// eslint-disable-next-line @typescript-eslint/no-explicit-any -- rows are read field by field
type Row = any

test("a customer's buy-out balance equals the sum of its orders and of their transactions", async () => {
  const customer = await signIn(server, 'customer')
  const ask = async (method: string, more: object = {}): Promise<Row[]> => {
    const answer = await customer(`settleaccount:ScBuyOutBalanceManagement/${method}`, { ...span, ...more })
    return (answer.pagedResultDtoList ?? answer).items
  }
  const shops = await ask('QueryAllBalance')
  expect(shops.map(({ shopName }) => shopName).sort()).toEqual(
    ['宁波天一店', '宁波江北店', '宁波鄞州店', '扬州店', '镇江店'].sort(),
  )
  for (const { shopId, availableAmount } of shops) {
    const orders = await ask('QueryAllDtlBalance', { shopIds: [shopId] })
    expect(money(total(orders, 'availableAmount'))).toBe(availableAmount)
    const [order] = orders
    const moves = await ask('QueryAllOrderDay', { shopIds: [shopId], billCode: order.sBillNo })
    expect([moves[0].balanceAmount, money(total(moves, 'amount'))]).toEqual([
      order.availableAmount,
      order.availableAmount,
    ])
  }
  const all = await ask('QueryAllDtlBalance')
  const parts = await Promise.all([1, 2, 3].map((brandId) => ask('QueryAllDtlBalance', { brandIds: [brandId] })))
  expect(parts.some(({ length }) => length && length < all.length)).toBe(true)
  const [{ billCode }] = (
    await customer('scrpt:ScBuyOutOrderTrackManagement/GetProductOrder', { ...span, Type: 1 })
  ).pagedResultDtoList.items.filter(({ inQty }: Row) => inQty)
  expect(await customer('scrpt:ScBuyOutOrderTrackManagement/GetDateTimeQuery', { billCode })).not.toEqual([])
  const manager = await signIn(server, 'manager')
  expect(await manager('scrpt:ScBuyOutOrderTrackManagement/GetDateTimeQuery', { billCode })).toEqual({
    refused: '买断单不存在',
  })
})

test('ordered amounts add up from goods to customers to areas, and customers see only their own', async () => {
  const day = (daysAgo: number) => new Date(Date.now() - daysAgo * 86_400_000).toISOString()
  const asked = { ouIds: [3], dateTimeStart: day(60), dateTimeEnd: day(0), skipCount: 0, maxResultCount: 999 }
  const office = await signIn(server, 'office')
  const rows = async (method: string, more: object = {}): Promise<Row[]> =>
    (await office(`sale:SaleFollowBI/${method}`, { ...asked, ...more })).items
  const areas = await rows('GetSummaryList')
  expect(money(total(areas, 'undeliveredQty'))).toBe(
    (await office('sale:SaleFollowBI/SearchSummaryData', asked)).undeliveredQty,
  )
  const [area] = areas
  const customers = await rows('GetCustomerList', {
    curOpAreaIds1: area.opAreaId1,
    curOpAreaIds2: area.opAreaId2,
    curWarZoneManagerName: area.warZoneManager,
  })
  expect(money(total(customers, 'amount'))).toBe(area.amount)
  const goods = await rows('GetGoodsList', { curCustomerId: customers[0].customerId })
  expect(money(total(goods, 'amount'))).toBe(customers[0].amount)
  const orders = await rows('GetOrderList', {
    curCustomerId: customers[0].customerId,
    curProductId: goods[0].productId,
  })
  expect(money(total(orders, 'amount'))).toBe(goods[0].amount)
  const customer = await signIn(server, 'customer')
  const own = (await customer('sale:SaleFollowBI/GetCustomerList', asked)).items as Row[]
  expect(own.map(({ customerId }) => customerId).sort()).toEqual([501, 502])
})

test('a manager finds members by what they spent in the shop, and sees their redeemed points', async () => {
  const { access_token: token } = await (
    await server.app.request('/connect/token', {
      method: 'POST',
      body: new URLSearchParams({ grant_type: 'password', username: 'manager@demo.com', password: 'demo1234' }),
    })
  ).json()
  const find = async (query: object) => {
    const answer = await server.app.request('/memberSystem/pos/VarnelMemberList', {
      method: 'POST',
      body: JSON.stringify({ ouId: 3, skipCount: 0, maxResultCount: 9999, ...query }),
      headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
    })
    return answer.json()
  }
  const rich = await find({ payAmountStart: '5000' })
  expect(rich.totalCount).toBeGreaterThan(1)
  expect(rich.data.every(({ payAmount, shopName }: Row) => payAmount >= 5000 && shopName === '人民路店')).toBe(true)
  const regular = rich.data.find(({ memberName }: Row) => memberName === '王芳')
  const manager = await signIn(server, 'manager')
  const { items } = await manager('crm:CrmIntegralExchangeRecordManagement/GetIntegralExchangeRecorde', {
    cardCodeOrMobile: regular.mobile,
  })
  expect(items).toMatchObject([{ memberName: '王芳', integral: 800, channelName: '人民路店' }])
})

test('a shop can change only its own backorder registrations, and add none for another shop', async () => {
  const [manager, keeper] = await Promise.all(['manager', 'keeper'].map((user) => signIn(server, user)))
  const asked = { regisStartTIme: new Date(0).toISOString(), regisEndTIme: new Date().toISOString() }
  const read = async (): Promise<Row> =>
    (await manager('retail:SdBackorderIntentionRegistration/GetAll', asked)).items[0]
  const wish = await read()
  const refused = { refused: '您不能修改该店铺的登记' }
  for (const forged of [
    { ...wish, remark: '-' },
    { ...wish, shopId: 12 },
    { ...wish, id: 0 },
  ])
    expect(await keeper('retail:SdBackorderIntentionRegistration/Update', [forged])).toEqual(refused)
  expect(await read()).toEqual(wish)
  expect(await manager('retail:SdBackorderIntentionRegistration/Update', [{ ...wish, remark: '要 L 码' }])).toBe(true)
  expect((await read()).remark).toBe('要 L 码')
})
