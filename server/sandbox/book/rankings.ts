// Answers 业务地区排行, 门店排行 and 店员排行.
import { paged, type Request } from '../service'
import { areaName, mustExist, shopsAsked, spanAsked } from './asked'
import { dayOf } from '../world/clock'
import { clerkOf } from './sale'
import { areas, groupsOf, wasOpen, type Branch } from '../world/branches'
import { sumOf, Sums, sumsBy } from './sums'
import { targetOf } from './targets'
import { perBill, perPiece, quotient, yuan } from './views'

function asked(request: Request) {
  mustExist(request.input.ouIds)
  const span = spanAsked(request.input, 'dateTimeStart', 'dateTimeEnd')
  return { shops: shopsAsked(request).filter((shop) => wasOpen(shop, span)), ...span }
}
export const percentOf = (part: number, whole: number) => quotient(part * 100, whole, 2)

/** Sales and targets by group of shops, largest first. */
function ranked<Key>(request: Request, keyOf: (shop: Branch) => Key) {
  const { shops, from, until } = asked(request)
  return groupsOf(shops, keyOf)
    .map(([key, own]) => ({
      key,
      sums: sumOf(request.world, { shops: own, from, until }),
      target: targetOf(request.world, own, dayOf(from), dayOf(until)),
    }))
    .sort((one, other) => other.sums.amount - one.sums.amount)
}
const figures = (sums: Sums, target: number) => ({
  payamount: yuan(sums.amount),
  billCount: sums.bills,
  customerUnitPrice: perBill(sums),
  qty: sums.qty,
  unitPriceOfParts: perPiece(sums),
  saleTarget: yuan(target),
  completionRate: percentOf(sums.amount, target),
})

/** The regions, or the provinces of one. */
export function areaRanking(request: Request) {
  const parent = Number(request.input.opAreaId) || 0
  const rows = ranked(request, ({ theatreId, areaId }) => (parent ? areaId : theatreId)).map(
    ({ key, sums, target }) => ({
      opAdreaId: key,
      opAdreaName: areaName(key),
      last: !areas.some(({ parentId }) => parentId === key),
      ...figures(sums, target),
    }),
  )
  return paged(rows, request.input)
}

export const shopRanking = (request: Request) =>
  paged(
    ranked(request, (shop) => shop).map(({ key, sums, target }) => ({
      shopId: key.id,
      shopName: key.shopName,
      opAreaId: key.areaId,
      ...figures(sums, target),
    })),
    request.input,
  )

/** Clerks with their sales and targets. Sales without a clerk have their own row. */
export function clerkRanking(request: Request) {
  const { shops, from, until } = asked(request)
  const sums = sumsBy(request.world, { shops, from, until }, clerkOf)
  const all = new Map([
    ...[...sums.keys()].map((id) => [id, id ? '已离职' : '未指定店员'] as const),
    ...shops.flatMap(({ clerks }) => clerks).map((clerk) => [clerk.id, clerk.employeeName] as const),
  ])
  const rows = [...all].map(([employeeId, employeeName]) => {
    const own = sums.get(employeeId) ?? new Sums()
    const target = targetOf(
      request.world,
      shops.filter(({ clerks }) => clerks.some(({ id }) => id === employeeId)),
      dayOf(from),
      dayOf(until),
      { clerkId: employeeId },
    )
    return {
      employeeId,
      employeeName,
      actualPayamount: yuan(own.amount),
      performanceAmount: yuan(own.amount),
      billCount: own.bills,
      customerUnitPrice: perBill(own),
      jointRate: quotient(own.qty, own.bills, 2),
      continuousOrderRate: percentOf(own.severalBills, own.bills),
      saleTarget: yuan(target),
      completionRate: target ? percentOf(own.amount, target) : null,
    }
  })
  return paged(
    rows.sort((one, other) => other.performanceAmount - one.performanceAmount),
    request.input,
  )
}
