// Answers 业务地区排行, 门店排行 and 店员排行.
import { paged, type Request } from '../service'
import { areaName, mustExist, shopsAsked, spanAsked } from './requestedShops'
import { dayOf } from '../world/clock'
import { clerkOf } from './sale'
import { areas, groupsOf, wasOpen, type Branch } from '../world/branches'
import { sumOf, Sums, sumsBy } from './sums'
import { targetOf } from './targets'
import { perBill, perPiece, quotient, yuan } from './ratios'

function questionOf(request: Request) {
  mustExist(request.input.ouIds)
  const span = spanAsked(request.input, 'dateTimeStart', 'dateTimeEnd')
  return { shops: shopsAsked(request).filter((shop) => wasOpen(shop, span)), ...span }
}
export const percentOf = (part: number, whole: number) => quotient(part * 100, whole, 2)

/** Sales and targets by group of shops, largest first. */
function rankedGroups<Key>(request: Request, keyOf: (shop: Branch) => Key) {
  const { shops, from, until } = questionOf(request)
  return groupsOf(shops, keyOf)
    .map(([key, groupShops]) => ({
      key,
      sums: sumOf(request.world, { shops: groupShops, from, until }),
      target: targetOf(request.world, groupShops, dayOf(from), dayOf(until)),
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
  const rows = rankedGroups(request, ({ theatreId, areaId }) => (parent ? areaId : theatreId)).map(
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
    rankedGroups(request, (shop) => shop).map(({ key, sums, target }) => ({
      shopId: key.id,
      shopName: key.shopName,
      opAreaId: key.areaId,
      ...figures(sums, target),
    })),
    request.input,
  )

/** Clerks with their sales and targets. Sales without a clerk have their own row. */
export function clerkRanking(request: Request) {
  const { shops, from, until } = questionOf(request)
  const sums = sumsBy(request.world, { shops, from, until }, clerkOf)
  const clerkNames = new Map([
    ...[...sums.keys()].map((id) => [id, id ? '已离职' : '未指定店员'] as const),
    ...shops.flatMap(({ clerks }) => clerks).map((clerk) => [clerk.id, clerk.employeeName] as const),
  ])
  const rows = [...clerkNames].map(([employeeId, employeeName]) => {
    const clerkSums = sums.get(employeeId) ?? new Sums()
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
      actualPayamount: yuan(clerkSums.amount),
      performanceAmount: yuan(clerkSums.amount),
      billCount: clerkSums.bills,
      customerUnitPrice: perBill(clerkSums),
      jointRate: quotient(clerkSums.qty, clerkSums.bills, 2),
      continuousOrderRate: percentOf(clerkSums.severalBills, clerkSums.bills),
      saleTarget: yuan(target),
      completionRate: target ? percentOf(clerkSums.amount, target) : null,
    }
  })
  return paged(
    rows.sort((one, other) => other.performanceAmount - one.performanceAmount),
    request.input,
  )
}
