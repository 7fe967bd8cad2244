import { beforeAll, expect, test } from 'vitest'
import { createServer } from '../../app'
import { billsOf } from '../engine/bills'
import { money, total } from '../engine/views'
import type { Fields } from '../service'
import { signIn, type Ask } from '../testing'
import { order } from '../wholesale/kinds'
import { goods } from '../world/goods'
import { dayOf } from '../world/clock'
import { days } from './spans'

const plate = 'report:BossExclusivePlateManagement'
const span = days(dayOf(Date.now()) - 60, dayOf(Date.now()))
const asked = {
  ouIds: [3],
  dateTimeStart: new Date(span.from).toISOString(),
  dateTimeEnd: new Date(span.until).toISOString(),
  skipCount: 0,
  maxResultCount: 999,
}
let server: ReturnType<typeof createServer>
let office: Ask
beforeAll(async () => {
  server = createServer({ sandbox: {} })
  office = await signIn(server, 'office')
})

test("an area manager who opens a shop sees the same wholesale amount as the shop's manager", async () => {
  const [area, manager] = [await signIn(server, 'area'), await signIn(server, 'manager')]
  const amounts = [manager, area].map(
    async (ask) => (await ask(`${plate}/SearchWholesaleSalesDetails`, { ...asked, shopId: 11 })).payamount,
  )
  const [ofManager, ofArea] = await Promise.all(amounts)
  expect(ofArea).toBe(ofManager)
})

test('all reports show the same wholesale amount, by area, shop, class, product and day', async () => {
  const sums = await office(`${plate}/SearchWholesaleSalesDetails`, asked)
  expect(sums.payamount).toBeGreaterThan(100_000)
  expect(money(sums.deliveryProportion + sums.returnProportion + sums.undeliveredProportion)).toBe(100)
  for (const level of ['WholesaleSalesoOpareaRank', 'WholesaleSalesoAdareaRank', 'WholesaleSalesoShopRank']) {
    const { items } = await office(`${plate}/${level}`, { ...asked, contentType: 1 })
    expect(
      money(['payment', 'down_payment', 'full_payment'].reduce((all, field) => all + total(items, field), 0)),
      level,
    ).toBe(sums.payamount)
  }
  const classes = await office(`${plate}/ChannelSalesSummary`, asked)
  expect([money(total(classes, 'payamount1')), money(total(classes, 'payamount2'))]).toEqual([
    sums.payamount,
    sums.paidAmount,
  ])
  const products = [...new Set(goods(server.sandbox!.world).skus.map(({ productId }) => productId))]
  const ofGoods: { data: Fields[] }[] = await Promise.all(
    products.map((id) =>
      office('report:RptApi/GetAll', {
        apiCode: 'appproductdetails',
        queryCondition: {
          ou_id: '3',
          bill_date_start: asked.dateTimeStart,
          bill_date_end: asked.dateTimeEnd,
          product_id: String(id),
          type: '4',
          return_type: 2,
        },
        skipCount: 0,
        maxResultCount: 999,
      }),
    ),
  )
  expect(
    money(
      total(
        ofGoods.flatMap(({ data }) => data),
        'amount',
      ),
    ),
  ).toBe(sums.payamount)
  const gross = await office('report:BossFlagshipManagement/SearchFlagShipSale', asked)
  expect([
    gross.moreAmount,
    money(gross.data[1].qsAmounts.reduce((all: number, amount: number) => all + amount, 0)),
    money(gross.posAmount + gross.moreAmount),
  ]).toEqual([sums.payamount, sums.payamount, gross.totalAmount])
})

test("an order that is still being written doesn't change the wholesale amount", async () => {
  const read = async () => (await office(`${plate}/SearchWholesaleSalesDetails`, asked)).payamount
  const before = await read()
  await Promise.all(
    [511, 512, 513, 525].map((customerId) =>
      office('sale:SaleSo/Create', {
        saleOuId: 3,
        stockOuId: 3,
        stockId: 20,
        customerId,
        saleTypeId: 1,
        currencyId: 1,
        exrateValue: 1,
        amountComputationModeId: 1,
        saleSoDtls: [],
      }),
    ),
  )
  expect(await read()).toBe(before)
})

test("wholesale counts in the retailer's currency without cancelled pieces, and customers see their own", async () => {
  const [first] = billsOf(server.sandbox!.world, order)
  const before = (await office(`${plate}/SearchWholesaleSalesDetails`, asked)).payamount
  const [line] = first.lines
  const worth = Number(line.taxSettlementAmount)
  line.cancelQty = line.qty
  expect(money(before - (await office(`${plate}/SearchWholesaleSalesDetails`, asked)).payamount)).toBe(money(worth))
  const customer = await signIn(server, 'customer')
  const { items } = await customer(`${plate}/WholesaleSalesoShopRank`, { ...asked, contentType: 1 })
  expect(items.map(({ shopName }: { shopName: string }) => shopName).sort()).toEqual(['晨光二店', '晨光服饰商行'])
})
