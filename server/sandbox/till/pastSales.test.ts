import { expect, test } from 'vitest'
import { stock } from '../engine/stock'
import { total } from '../engine/views'
import { createSandbox } from '../index'
import type { Fields } from '../service'
import { applications, applyForReturn } from './returnApplications'
import { salesByGoods, salesByOrder } from './inquiry'
import { orders } from './orders'
import { soldOrder } from './returns'
import { takings } from './takings'

const { world } = createSandbox({ pastSales: true })
const asking = (asked: Fields) => ({
  world,
  user: world.accounts[0],
  input: { maxResultCount: 5, skipCount: 0, ...asked },
  body: undefined,
})

test("past sales don't change today's stock, and all inquiries and the takings have the same sum", () => {
  const untouched = createSandbox().world
  expect([21, 22, 23].map((id) => stock(world).skusIn(id))).toEqual(
    [21, 22, 23].map((id) => stock(untouched).skusIn(id)),
  )
  const bills = salesByOrder(asking({ shopId: [13] }))
  expect(bills.items).toHaveLength(5)
  expect(bills.totalCount).toBeGreaterThan(60)
  expect(salesByGoods(asking({ shopId: [13] }))).toMatchObject({ payamount: bills.payamount, qty: bills.qty })
  expect(total(takings(orders(world).filter(({ shopID }) => shopID === 13)), 'amount')).toBe(bills.payamount)
})

test.each<[string, Fields, number]>([
  ["by a buyer's phone number", { smailBillCodeOrMobileOrMemberCode: '13900000001' }, 1],
  ['by goods that are no longer sold', { productName: '旧款' }, 2],
  ['by the state of a return application', { status: [3] }, 1],
  ['by what went back', { refundStatus: 2 }, 1],
])('sales are found %s', (_case, asked, count) => {
  expect(salesByOrder(asking(asked)).totalCount).toBe(count)
})

test('an order that is too old can be returned only after the office has approved it', () => {
  const order = orders(world)[0]
  const asked = { rejectDays: 30, returnApply: 1 }
  expect(soldOrder(world, order, asked).allowRefund).toBe(false)
  applyForReturn(world, world.accounts[0], order.id)
  expect(() => applyForReturn(world, world.accounts[0], order.id)).toThrow('未审核')
  expect(soldOrder(world, order, asked).allowRefund).toBe(false)
  applications(world).get(order.id)!.status = 4
  expect(soldOrder(world, order, asked).allowRefund).toBe(true)
})
