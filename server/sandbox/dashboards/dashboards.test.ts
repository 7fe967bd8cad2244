import { expect, test, vi } from 'vitest'
import { createServer } from '../../app'
import { dateOf, dayOf, startOf } from '../world/clock'
import { branches } from '../world/branches'
import { sumOf, sumsBy } from '../book/sums'
import { monthlyTarget } from '../book/targets'
import { total } from '../engine/views'
import { olderDeliveries, unconfirmedDeliveries } from '../finance/receipts'
import { createSandbox } from '../index'
import { signIn } from '../testing'
import { orders } from '../till/orders'
import { periods, tenThousands } from './figures'
import { yields } from './lowYield'
import { pendingOfCustomer } from './pending'
import { tallyOf } from './tally'

// Otherwise the shops would keep selling between the requests for the figures.
vi.setSystemTime(Date.now())
const server = createServer({ sandbox: {} })
type Rows = Record<string, number>[]
const warehouse = async (account: string, path: string, body: object = {}) => {
  const { token } = await signIn(server, account)
  const reply = await server.app.request(`/prod/mid/dw/data/api/project/${path}`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
  })
  return reply.json()
}

test("the group's retail amount is the sum of its organisations", async () => {
  const yearOf = async (...OuIds: number[]): Promise<number> =>
    (await warehouse('chain', 'Intelligence/saleTotalNew', { OuIds })).data[0].yearAmount
  const group = (await warehouse('chain', 'groupPage/manageHomePage')).data.sale.yearAmount
  const parts = await Promise.all([31, 32, 33].map((id) => yearOf(id)))
  expect(Math.abs(group - (await yearOf(3)))).toBeLessThan(0.02)
  expect(Math.abs(group - parts.reduce((sum, part) => sum + part))).toBeLessThan(0.05)
  const details = (await warehouse('chain', 'groupPage/businessDetails', { type: 4, isSort: { yearAmount: 'desc' } }))
    .data as Rows
  expect([details.at(-1)!.yearAmount, details[0].yearAmount >= details[1].yearAmount]).toEqual([group, true])
})

test("a customer's to-dos count the unconfirmed deliveries of every organisation", () => {
  const { world } = server.sandbox!
  const waiting = new Set(olderDeliveries(world).map(({ customerId }) => customerId))
  for (const customerId of waiting)
    expect(total(pendingOfCustomer(world, customerId), 'billCount')).toBe(
      unconfirmedDeliveries(world, customerId).length,
    )
})

test('sales to members and to others are counted apart, and add up to all sales', () => {
  const { world } = server.sandbox!
  const asked = { shops: branches(world).slice(0, 2), from: startOf(dayOf(Date.now()) - 70), until: Date.now() }
  const only = (isMember: boolean) =>
    tallyOf(world, { ...asked, only: ({ memberId }) => !!memberId === isMember }).amount
  expect(only(true)).toBeGreaterThan(0)
  expect(only(true) + only(false)).toBe(tallyOf(world, asked).amount)
})

test('a sale that a till sends a day late counts in the reports and on the dashboards', () => {
  const { world } = createSandbox({ pastSales: true })
  const [order] = orders(world)
  const shop = branches(world).find(({ id }) => id === order.shopID)!
  const yesterday = dayOf(Date.now()) - 1
  const asked = { shops: [shop], from: startOf(yesterday), until: startOf(yesterday + 1) - 1 }
  const amounts = () => [sumOf(world, asked).amount, tallyOf(world, asked).amount]
  const [before] = amounts()
  orders(world).push({ ...order, billDate: new Date(startOf(yesterday) + 12 * 3_600_000).toISOString() })
  const { amount } = sumsBy(world, asked, () => 0).get(0)!
  expect(amount).toBeGreaterThan(before)
  expect(amounts()).toEqual([amount, amount])
})

test("the commission on a clerk's home page equals that of the commission analysis", async () => {
  const own = (await warehouse('keeper', 'employee/performance')).data.commission.yearAmount
  const office = await signIn(server, 'office')
  const { year } = dateOf()
  const { dtl } = await office('settleaccount:ScCommissionEnquiryManagement/GetCommissionTypeRank', {
    ouIds: [3],
    shopIds: [],
    startDate: `${year}/1/1 00:00:00`,
    endDate: `${year}/12/31 23:59:59`,
    rankType: 2,
    skipCount: 0,
    maxResultCount: 1000,
    RouteName: 'commissionanalysis',
  })
  // This clerk works in two shops, and on the first morning of a year has sold nothing yet.
  const ofClerk = (dtl as { employeeName: string; sumCommissionAmount: number }[]).filter(
    ({ employeeName }) => employeeName === '罗敏',
  )
  expect(Math.round(ofClerk.reduce((sum, { sumCommissionAmount }) => sum + sumCommissionAmount, 0) * 100) / 100).toBe(
    own,
  )
})

test("a shop's monthly target is the same on its home page as in the reports", async () => {
  const { year, month } = dateOf()
  const shop = branches(server.sandbox!.world).find(({ id }) => id === 12)!
  const { data } = await warehouse('keeper', 'shop/performance', { OuIds: [3], ShopIds: shop.id })
  expect(data.target.monthTarget * 100).toBe(monthlyTarget(server.sandbox!.world, shop, year, month))
})

test('a user sees only their own home pages, shops and figures, whoever the request names', async () => {
  expect(await warehouse('keeper', 'groupPage/manageHomePage', { userId: 106 })).toMatchObject({
    error: { message: '您没有这个首页的权限' },
  })
  expect(await warehouse('keeper', 'shop/memberData', { OuIds: [3], ShopIds: 11 })).toMatchObject({
    error: { message: '您不是该店铺的店长' },
  })
  const [own, claimed] = await Promise.all(
    [1007, 1001].map((EmployeeIds) => warehouse('keeper', 'employee/performance', { OuIds: [3], EmployeeIds })),
  )
  expect(claimed.data.target).toEqual(own.data.target)
  expect((await warehouse('keeper', 'Intelligence/ContactAccount', { CustID: 501 })).data.account).toEqual([])
})

test('every organisation with new members counts as low at a threshold of 100, also in the list', async () => {
  const counted = async () =>
    ((await warehouse('chain', 'managerPage/coreLowYield', { isDtl: false })).data as Rows).map(
      ({ lowNewcustomerCount }) => lowNewcustomerCount,
    )
  const before = await counted()
  const rows = (await warehouse('chain', 'managerPage/updateProportion', { isUpdate: false })).data as Rows
  const south = rows.findIndex(({ opAreaId }) => opAreaId === 2)
  const save = (changes: object) =>
    warehouse('chain', 'managerPage/updateProportion', {
      isUpdate: true,
      updatelist: rows.map((row, index) => (index === south ? { ...row, ...changes } : row)),
    })
  expect(await save({ lowNum: 120 })).toMatchObject({ error: { message: '份额应在0到100之间' } })
  await save({ lowNum: 100 })
  const { world } = server.sandbox!
  const own = yields(
    world,
    branches(world).filter(({ theatreId }) => theatreId === 2),
  ).filter(({ coreMilkNumProportion }) => coreMilkNumProportion !== null).length
  expect(await counted()).toEqual(before.map((count, index) => (index === south ? own : count)))
  expect(
    (await warehouse('chain', 'managerPage/coreLowYield', { isDtl: true, coreType: 'low_newcustomer', opAreaId: [2] }))
      .data,
  ).toHaveLength(own)
})

test('the sandbox answers the queries of the home pages, and reads every field that they send', async () => {
  const salesman = { appFirstScreenHeader: 'appFirstScreen' }
  const answers = await Promise.all([
    ...['memberData', 'memberChance', 'infiltration'].map((name) =>
      warehouse('keeper', `employee/${name}`, { OuIds: [311], EmployeeIds: 1007, tapType: 'homePage' }),
    ),
    ...['finance', 'service'].map((tapType) =>
      warehouse('chain', `salesmanPageNew/${tapType}`, { userId: 106, ...salesman, tapType }),
    ),
  ])
  expect(answers.map(({ code }) => code)).toEqual(answers.map(() => 200))
})

test("the group's home page shows the same wholesale amount as the reports", async () => {
  const { monthAmount } = (await warehouse('chain', 'groupPage/manageHomePage')).data.sale_so
  const office = await signIn(server, 'office')
  const { month } = periods()
  const { payamount } = await office('report:BossExclusivePlateManagement/SearchWholesaleSalesDetails', {
    ouIds: [3],
    dateTimeStart: new Date(month.from).toISOString(),
    dateTimeEnd: new Date(month.until).toISOString(),
  })
  expect(monthAmount).toBe(tenThousands(payamount * 100))
})
