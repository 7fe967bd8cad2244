import { beforeAll, expect, test } from 'vitest'
import { createServer } from '../../app'
import { money, total } from '../engine/views'
import { signIn, type Ask } from '../testing'
import { dateOf, dayAt, dayOf, lastDate } from './clock'
import { famous } from './goods'
import { days } from './spans'

// eslint-disable-next-line @typescript-eslint/no-explicit-any -- each report has an answer of its own
type Answer = any

/** Of the days of the tills some are in it, also on the first of a month. */
const { year, month } = dateOf(dayOf(Date.now()) - 5)
const span = days(dayAt(year, month, 1), dayAt(year, month, lastDate(year, month)))
const [from, until] = [span.from, span.until].map((at) => new Date(at).toISOString())
const every = { skipCount: 0, maxResultCount: 9999 }

let ask: Ask
beforeAll(async () => {
  ask = await signIn(createServer({ sandbox: { pastSales: true } }), 'office')
})

test('the famous goods come to the same in the ranking, in their areas and shops, and in their own report', async () => {
  const bi = { dateTimeStart: from, dateTimeEnd: until, ouIds: [3], productId: famous, ...every }
  const ranking = await ask('report:BossExclusivePlateManagement/ProductSalesRanking', bi)
  const [best] = ranking.items
  expect(best.productId).toBe(famous)
  const { items: theatres } = await ask('report:BossExclusivePlateManagement/ProductSalesRankingDetails', bi)
  const provinces = await Promise.all(theatres.map(({ opAreaId }: Answer) => ask('report:BossExclusivePlateManagement/ProductSalesRankingDetails', { ...bi, opAreaId })))
  const { items: shops } = await ask('report:BossExclusivePlateManagement/ProductSalesRankingDetailsByOpArea', { ...bi, opAreaId: 0 })
  const condition = { ou_id: '3', bill_date_start: from, bill_date_end: until, product_id: String(famous), type: '2', sumstock: '2' }
  const sold = (return_type: number) => ask('report:RptApi/GetAll', { apiCode: 'appproductdetails', queryCondition: { ...condition, return_type }, ...every })
  const [{ data: lines }, { data: eachDay }] = await Promise.all([sold(2), sold(3)])
  const areas = provinces.flatMap(({ items }: Answer) => items)
  const amounts = [total(theatres, 'payamount'), total(areas, 'payamount'), total(shops, 'payamount'), total(lines, 'actual_payamount'), total(eachDay, 'amount')]
  expect(amounts.map(money)).toEqual(amounts.map(() => best.payamount))
  expect(areas.find(({ opAreaName }: Answer) => opAreaName === '福建省')).toMatchObject({ invQty: 0, last: true })
})
