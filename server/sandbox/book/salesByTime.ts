// Answers 单店日销售 and 单店月销售.
import { paged, type Fields, type Request } from '../service'
import { companyName } from '../world/organisations'
import { areaName, shopsAsked, spanAsked } from './requestedShops'
import { dateOf, dayOf, startOf } from '../world/clock'
import { clerkOf, type Sale, type SoldLine } from './sale'
import type { Branch } from '../world/branches'
import { monthOf } from './spans'
import { sumsBy } from './sums'
import { perBill, yuan } from './ratios'

/** The groupings within each day or month, with their names. 0 doesn't group. */
const dimensions: { keyOf: (sale: Sale, line: SoldLine) => number; name: (id: number, shops: Branch[]) => object }[] = [
  { keyOf: () => 0, name: () => ({}) },
  { keyOf: ({ shop }) => shop.ouId, name: (ouId) => ({ ouId, ouName: companyName(ouId) }) },
  { keyOf: ({ shop }) => shop.areaId, name: (opAreaId) => ({ opAreaId, opAreaName: areaName(opAreaId) }) },
  {
    keyOf: ({ shop }) => shop.id,
    name: (shopId, shops) => ({ shopId, shopName: shops.find(({ id }) => id === shopId)?.shopName }),
  },
  {
    keyOf: clerkOf,
    name: (employeeId, shops) => ({
      employeeId,
      employeeName: shops.flatMap(({ clerks }) => clerks).find(({ id }) => id === employeeId)?.employeeName ?? '',
    }),
  },
]

function salesByTime(
  request: Request,
  spans: { from: number; until: number }[],
  timeOf: (day: number) => number,
  timeFields: (time: number) => Fields,
) {
  const { input, world } = request
  const { keyOf, name } = dimensions[Number(input.reportDimension)] ?? dimensions[0]
  const shops = shopsAsked(request)
  const rows = spans.flatMap((span) => [
    ...sumsBy(world, { shops, ...span }, (sale, line) => timeOf(dayOf(sale.at)) * 1_000_000 + keyOf(sale, line)),
  ])
  const sorted = rows.sort(
    ([one, { amount }], [other, { amount: otherAmount }]) =>
      Math.floor(other / 1_000_000) - Math.floor(one / 1_000_000) || otherAmount - amount,
  )
  const { items, totalCount } = paged(sorted, input)
  return {
    totalCount,
    items: items.map(([key, sums]) => ({
      ...timeFields(Math.floor(key / 1_000_000)),
      ...name(key % 1_000_000, shops),
      payamount: yuan(sums.amount),
      qty: sums.qty,
      billCount: sums.bills,
      customerPrice: perBill(sums),
    })),
  }
}

/** The sales of each day of a period, the latest first. */
export const salesByDay = (request: Request) =>
  salesByTime(
    request,
    [spanAsked(request.input, 'billDateBegin', 'billDateEnd')],
    (day) => day,
    (day) => ({ billDate: new Date(startOf(day)).toISOString() }),
  )

/** The chosen months of a year, or all of them. */
export function salesByMonth(request: Request) {
  const year = Number(request.input.year)
  const chosen = ([request.input.months ?? []].flat() as unknown[]).map(Number)
  const months = chosen.length ? chosen : Array.from({ length: 12 }, (_, index) => index + 1)
  return salesByTime(
    request,
    months.map((month) => monthOf(year, month)),
    (day) => dateOf(day).month,
    (month) => ({ year, month }),
  )
}

/** When the figures were calculated, by the retailer's clock. */
export const updatedNow = () => new Date(Date.now() - startOf(0)).toISOString()
