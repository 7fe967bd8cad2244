import { expect, test, vi } from 'vitest'
import { createServer } from '../../app'
import { register } from '../memberSystem/people'
import { signIn, type Ask } from '../testing'
import { createOrder } from '../till/createOrder'
import { spanAsked } from './requestedShops'
import { dateOf, dayAt, dayOf, hourOf, startOf } from '../world/clock'
import { clerkOf } from './sale'
import { branches } from '../world/branches'
import { days, earlier, elapsedPart, stepOf, type Span, type Step } from './spans'
import { sumOf, sumsBy } from './sums'
import { monthlyTarget, targetOf } from './targets'

// Otherwise the shops would keep selling between the requests for the figures.
vi.setSystemTime(Date.now())
const server = createServer({ sandbox: { pastSales: true } })
const { world } = server.sandbox!
const shops = branches(world)
const lastYear = dateOf().year - 1
const span = (first: [number, number], last: [number, number]) =>
  days(dayAt(lastYear, ...first), dayAt(lastYear, ...last))

test('the sales of a month add up to the same amount, however they are split', () => {
  const asked = { shops, ...span([10, 1], [10, 31]) }
  const all = sumOf(world, asked)
  expect(all.bills).toBeGreaterThan(10_000)
  const splits = [
    sumsBy(world, asked, ({ at }) => Math.floor(hourOf(at))),
    sumsBy(world, asked, ({ clerkId }) => clerkId),
    sumsBy(world, asked, ({ memberId }) => !!memberId),
    sumsBy(world, asked, (_sale, { sku }) => sku.productId),
    sumsBy(world, asked, ({ shop }) => shop.areaId),
  ]
  for (const split of splits) expect([...split.values()].reduce((sum, { amount }) => sum + amount, 0)).toBe(all.amount)
  expect(targetOf(world, shops, dayOf(asked.from), dayOf(asked.until))).toBe(
    shops.reduce((sum, shop) => sum + monthlyTarget(world, shop, lastYear, 10), 0),
  )
  // A shop that is named twice counts once.
  expect(sumOf(world, { ...asked, shops: [...shops, ...shops] }).amount).toBe(all.amount)
})

test('a sale counts in the reports at once, without the part that was paid with points', async () => {
  const ask = await signIn(server, 'manager')
  const today = {
    startTime: new Date(startOf(dayOf(Date.now()))).toISOString(),
    endTime: new Date(startOf(dayOf(Date.now()) + 1) - 1000).toISOString(),
    ouId: 3,
    shopId: 11,
  }
  const total = async () => ask('retailreport:BiStoreTimeSlotReport/GetBiStoreTimeOuTotal', today)
  const before = await total()
  const line = { skuId: 10_001, qty: 1, payPrice: 100, seq: 1, employeeId: 1011 }
  const sell = (billCode: string, payamount: number, more: object) =>
    createOrder(world, world.accounts[1], {
      sdPosOrderInputDto: { billCode, billDate: new Date().toISOString(), shopID: 11, stockID: 20, payamount, ...more },
    })
  sell('T1', 200, {
    detailList: [
      { ...line, payamount: 100 },
      { ...line, skuId: 10_002, payamount: 100 },
    ],
    scPayList: [
      { payTypeId: 0, paymentId: 901, amount: 170 },
      { payTypeId: 6, paymentId: 910, amount: 30 },
    ],
  })
  // A customer returns a piece and buys nothing.
  sell('T2', -100, {
    detailList: [{ ...line, qty: -1, payamount: -100 }],
    scPayList: [{ payTypeId: 0, paymentId: 901, amount: -100 }],
  })
  const after = await total()
  expect(
    [after.saleAmount - before.saleAmount, after.billCount - before.billCount, after.qty - before.qty].map(
      (value) => Math.round(value * 100) / 100,
    ),
  ).toEqual([70, 1, 1])
  const atTill = await ask('retail:SdPosOrder/AppQueryOnDuty', { billCode: 'T1', skipCount: 0, maxResultCount: 1 })
  expect(atTill).toMatchObject({ payamount: 200, actualPayamount: 170, items: [{ actualPayamount: 170 }] })
})

test('points refunded in an exchange count against the returned piece, not against the new one', () => {
  const [shop] = shops
  const today = { shops: [shop], from: startOf(dayOf(Date.now())), until: Date.now() + 1000 }
  const bySku = () => sumsBy(world, today, (_sale, { sku }) => sku.skuId)
  const before = bySku()
  const line = (skuId: number, qty: number, payamount: number) => ({ skuId, seq: 1, qty, payamount })
  createOrder(world, world.accounts[1], {
    sdPosOrderInputDto: {
      billCode: 'T9',
      billDate: new Date().toISOString(),
      shopID: shop.id,
      stockID: 20,
      payamount: 8.8,
      detailList: [line(10_001, -1, -113.5), line(10_002, 1, 122.3)],
      scPayList: [
        { payTypeId: 6, paymentId: 910, amount: -50 },
        { payTypeId: 0, paymentId: 901, amount: 58.8 },
      ],
    },
  })
  const after = bySku()
  const more = (skuId: number) => (after.get(skuId)?.amount ?? 0) - (before.get(skuId)?.amount ?? 0)
  expect([more(10_001), more(10_002)]).toEqual([-6350, 12_230])
})

test('each line counts for the clerk who sold it, a sale counts once, and taking goods back is no sale', () => {
  const [shop] = shops
  const today = { shops: [shop], from: startOf(dayOf(Date.now())), until: Date.now() + 1000 }
  const byClerk = () => sumsBy(world, today, clerkOf)
  const [before, all] = [byClerk(), sumOf(world, today)]
  const line = { skuId: 10_001, seq: 1 }
  const sell = (billCode: string, payamount: number, ...detailList: object[]) =>
    createOrder(world, world.accounts[1], {
      sdPosOrderInputDto: {
        billCode,
        billDate: new Date().toISOString(),
        shopID: shop.id,
        stockID: 20,
        payamount,
        employeeID: 1001,
        detailList,
        scPayList: [{ payTypeId: 0, paymentId: 901, amount: payamount }],
      },
    })
  const [first, second] = [
    { ...line, qty: 1, payamount: 129, employeeId: 1003 },
    { ...line, qty: 1, payamount: 49.9, employeeId: 1002 },
  ]
  sell('T3', 178.9, first, second)
  sell('T4', -79.1, { ...first, qty: -1, payamount: -129 }, second)
  const grown = (id: number, field: 'amount' | 'bills' | 'returnBills') =>
    (byClerk().get(id)?.[field] ?? 0) - (before.get(id)?.[field] ?? 0)
  expect([1001, 1002, 1003].map((id) => grown(id, 'amount'))).toEqual([0, 9980, 0])
  expect([1002, 1003].map((id) => [grown(id, 'bills'), grown(id, 'returnBills')])).toEqual([
    [2, 0],
    [1, 1],
  ])
  expect(sumOf(world, { ...today, clerkId: 1002 }).amount).toBe(byClerk().get(1002)!.amount)
  expect(sumOf(world, today).bills).toBe(all.bills + 2)
})

const in2025 = (first: [number, number], last: [number, number]) => days(dayAt(2025, ...first), dayAt(2025, ...last))
test.each<[string, Span, Step | undefined, Span]>([
  ['a whole month with the whole month before', in2025([3, 1], [3, 31]), undefined, in2025([2, 1], [2, 28])],
  ['a short month with the longer one before', in2025([2, 1], [2, 28]), undefined, in2025([1, 1], [1, 31])],
  ['a week with the days before it', in2025([3, 3], [3, 9]), undefined, in2025([2, 24], [3, 2])],
  ['a quarter with the quarter before', in2025([7, 1], [9, 30]), undefined, in2025([4, 1], [6, 30])],
  ['a day with the same date of the month before', in2025([3, 30], [3, 30]), { months: 1 }, in2025([2, 28], [2, 28])],
])('reports compare %s', (_case, asked, step, expected) => {
  expect(earlier(asked, step ?? stepOf(asked))).toEqual(expected)
})

test('a member registered at a till counts in every report as a new member and a new buyer', async () => {
  const ask = await signIn(server, 'office')
  const { from, until } = days(dayOf(Date.now()), dayOf(Date.now()))
  const bi = { dateTimeStart: new Date(from).toISOString(), dateTimeEnd: new Date(until).toISOString(), shopId: 12 }
  const counts = async () => {
    const { addMemberCount } = await ask('report:StoreEndManagement/MemberSalesTotal', bi)
    const [week] = await ask('report:StoreEndManagement/AddMemberSalesByWeek', bi)
    const { newMemberQty } = await ask('report:CrmHomeStatManagement/GetHeadCount')
    return [addMemberCount, week.addMemberCount, week.addPayMemberCount, newMemberQty]
  }
  const before = await counts()
  const { cardCode } = register(world, { memberName: '周新', registered: { at: Date.now(), shopId: 12 } })
  createOrder(world, world.accounts[1], {
    sdPosOrderInputDto: {
      billCode: 'T5',
      billDate: new Date().toISOString(),
      shopID: 12,
      stockID: 20,
      mbCardCode: cardCode,
      payamount: 129,
      detailList: [{ skuId: 10_001, qty: 1, payamount: 129, seq: 1 }],
      scPayList: [{ payTypeId: 0, paymentId: 901, amount: 129 }],
    },
  })
  expect(await counts()).toEqual(before.map((count) => count + 1))
})

test('the average sale beside the member figures is that of members only', async () => {
  const ask = await signIn(server, 'manager')
  const { from, until } = span([6, 1], [6, 30])
  const question = {
    shopId: 11,
    dateTimeStart: new Date(from).toISOString(),
    dateTimeEnd: new Date(until).toISOString(),
  }
  const { memberActualPayamount, billCount, customerUnitPrice } = await ask(
    'report:StoreEndManagement/MemberSalesTotal',
    question,
  )
  expect(customerUnitPrice).toBeCloseTo(memberActualPayamount / billCount, 2)
})

test("a period that isn't over is compared with the same part of the period before", () => {
  const today = dayOf(Date.now())
  const { from, until } = earlier({ from: startOf(today), until: startOf(today + 20) }, { days: 1 })
  expect(from).toBe(startOf(today - 1))
  expect(Math.abs(until - (elapsedPart({ from, until: Date.now() }).until - 86_400_000))).toBeLessThan(1000)
})

test('reports show users only their own shops', async () => {
  const asked = {
    ouId: 3,
    startTime: new Date(span([6, 1], [6, 30]).from).toISOString(),
    endTime: new Date(span([6, 1], [6, 30]).until).toISOString(),
    dimensionId: 1,
    startTimeValue: 0,
    endTimeValue: 24,
    maxResultCount: 99,
  }
  const names = async (ask: Ask) =>
    (await ask('retailreport:BiStoreTimeSlotReport/GetBiStoreTimeSlotReport', asked)).items.map(
      ({ shopName }: { shopName: string }) => shopName,
    )
  const [office, manager, customer] = await Promise.all(
    ['office', 'manager', 'customer'].map((user) => signIn(server, user).then(names)),
  )
  expect([office.length > 40, manager, customer.length]).toEqual([true, ['人民路店'], 5])
})

test('a sale in a report opens as an order, but only for users who may see its shop', async () => {
  const [first, last] = [
    new Date(span([6, 1], [6, 2]).from).toISOString(),
    new Date(span([6, 1], [6, 2]).until).toISOString(),
  ]
  const office = await signIn(server, 'office')
  const { items, totalCount } = await office('retailreport:RetailPosOrder/QueryOnDuty', {
    shopId: 101,
    billDateStart: first,
    billDateEnd: last,
    maxResultCount: 5,
  })
  expect([items.length, totalCount > 5]).toEqual([5, true])
  const order = await office('retail:SdOnDutyInquiry/Get', { id: items[0].id })
  expect(order).toMatchObject({
    billCode: items[0].billCode,
    shopName: '湖滨店',
    payamount: items[0].actualPayamount,
    payList: [{ orgAmount: items[0].actualPayamount }],
  })
  expect(await (await signIn(server, 'manager'))('retail:SdOnDutyInquiry/Get', { id: items[0].id })).toEqual({
    refused: '订单不存在',
  })
})

test.each(['2025-12-31T15:59:59Z', '2025-12-31T15:59:59.999Z', '2025/12/31 15:59:59Z'])(
  'a report on a year that ends at %s includes no day of the next year',
  (endTime) => {
    const { until } = spanAsked({ startTime: '2024-12-31T16:00:00Z', endTime })
    expect([dayOf(until), startOf(dayOf(until) + 1) - until]).toEqual([dayAt(2025, 12, 31), 1])
  },
)
