// Answers 综合分析: 门店分析, 实体门店, 门店目标 and 店效人效.
import { isHeadOffice } from '../engine/ownership'
import { paged, type Fields, type Request } from '../service'
import { areaName, shopsAsked, spanAsked } from './requestedShops'
import { dayOf, startOf } from '../world/clock'
import { managers } from './leaders'
import { percentOf } from './rankings'
import { areas, groupsOf, wasOpen, type Branch } from '../world/branches'
import { sumOf } from './sums'
import { targetOf } from './targets'
import { perBill, quotient, yuan } from './ratios'

/** A shop by its place: open, closed, or planned. */
interface Place extends Pick<Branch, 'areaId' | 'theatreId' | 'ouId'> {
  id: number
  shopName: string
  opened: number
  closed: number
}
/** Planned shops. The second one has no opening day yet. */
const plannedShops = (today: number): Place[] =>
  (
    [
      ['义乌店', 11, today + 25],
      ['惠州店', 21, Infinity],
    ] as const
  ).map(([shopName, areaId, opened], index) => {
    const { parentId, ouId } = areas.find(({ id }) => id === areaId)!
    return { id: 901 + index, shopName, areaId, theatreId: parentId, ouId, opened, closed: Infinity }
  })

/** By number: open, planned, closed. */
const kinds: Record<number, (place: Place, today: number) => boolean> = {
  1: ({ opened, closed }, today) => opened <= today && closed > today,
  2: ({ opened }, today) => opened > today,
  3: ({ closed }, today) => closed <= today,
}
function placesAsked(request: Request) {
  const today = dayOf(Date.now())
  const shops = shopsAsked(request)
  const [companies, provinces] = [new Set(shops.map(({ ouId }) => ouId)), new Set(shops.map(({ areaId }) => areaId))]
  // Only the head office sees planned shops.
  const planned = isHeadOffice(request.user)
    ? plannedShops(today).filter(({ ouId, areaId }) => companies.has(ouId) && provinces.has(areaId))
    : []
  return { today, places: [...shops.filter(({ isOnline }) => !isOnline), ...planned] as Place[] }
}

export function shopCounts(request: Request) {
  const { today, places } = placesAsked(request)
  const count = (kind: number) => places.filter((place) => kinds[kind](place, today)).length
  return { businessCount: count(1), decorateCount: count(2), closeCount: count(3) }
}

const noDate = '3000-12-31T00:00:00Z'
const dateAt = (day: number) => (Number.isFinite(day) ? new Date(startOf(day)).toISOString() : noDate)

/** Shops of one state by region, by the provinces of a region, or one by one for a province. */
export function storeDetails(request: Request) {
  const { today, places } = placesAsked(request)
  const parent = Number(request.input.opAreaId) || 0
  const isProvince = areas.some(({ id, parentId }) => id === parent && parentId)
  const keyOf = ({ id, areaId, theatreId }: Place) => (isProvince ? id : parent ? areaId : theatreId)
  const groups = groupsOf(
    places.filter((place) => (kinds[Number(request.input.searchType)] ?? kinds[1])(place, today)),
    keyOf,
  )
  const rows = groups.map(([key, groupPlaces]) => ({
    opAreaId: key,
    opAreaName: isProvince ? groupPlaces[0].shopName : areaName(key),
    generalManager: managers[groupPlaces[0].theatreId],
    province: [...new Set(groupPlaces.map(({ areaId }) => areaName(areaId)))].join('、'),
    last: isProvince,
    shopCount: groupPlaces.length,
    openingDate: dateAt(Math.min(...groupPlaces.map(({ opened }) => opened))),
    closeDate: dateAt(Math.max(...groupPlaces.map(({ closed }) => closed))),
  }))
  return paged(
    rows.sort((one, other) => other.shopCount - one.shopCount),
    request.input,
  )
}

function questionOf(request: Request) {
  const span = spanAsked(request.input, 'dateTimeStart', 'dateTimeEnd')
  return { ...span, shops: shopsAsked(request).filter((shop) => !shop.isOnline && wasOpen(shop, span)) }
}
/** Each shop with its sales, largest first. */
function byShop(request: Request) {
  const { shops, from, until } = questionOf(request)
  return shops
    .map((shop) => ({ shop, sums: sumOf(request.world, { shops: [shop], from, until }) }))
    .sort((one, other) => other.sums.amount - one.sums.amount)
}
/** Shops whose sold goods have cost more than the given amount. */
const rowsAboveValue = (rows: ReturnType<typeof byShop>, { settlementGoodsAmount = 0 }: Fields) =>
  rows.filter(({ sums }) => sums.cost > Number(settlementGoodsAmount) * 100)

export function physicalShops(request: Request) {
  const rows = byShop(request)
  const [topRow, bottomRow] = [rows[0], rows.at(-1)]
  const countForValue = rowsAboveValue(rows, request.input).length
  return {
    totalCount: rows.length,
    countForValue,
    proportion: percentOf(countForValue, rows.length),
    averagePerformance: quotient(yuan(rows.reduce((sum, { sums }) => sum + sums.amount, 0)), rows.length, 2),
    ...(topRow &&
      bottomRow && {
        topPerformance: yuan(topRow.sums.amount),
        topPerformanceShopName: topRow.shop.shopName,
        footPerformance: yuan(bottomRow.sums.amount),
        footPerformanceShopName: bottomRow.shop.shopName,
      }),
  }
}
export const shopsOfValue = (request: Request) =>
  paged(
    rowsAboveValue(byShop(request), request.input)
      .sort((one, other) => other.sums.cost - one.sums.cost)
      .map(({ shop, sums }) => ({
        shopId: shop.id,
        shopName: shop.shopName,
        opAreaId: shop.areaId,
        opAreaName: areaName(shop.areaId),
        settlementGoodsAmount: yuan(sums.cost),
        payamount: yuan(sums.amount),
        billCount: sums.bills,
        customerUnitPrice: perBill(sums),
      })),
    request.input,
  )

export function companyTargets(request: Request) {
  const { shops, from, until } = questionOf(request)
  const [amount, target] = [
    sumOf(request.world, { shops, from, until }).amount,
    targetOf(request.world, shops, dayOf(from), dayOf(until)),
  ]
  return { totalPayAmount: yuan(amount), targetPayAmount: yuan(target), completionRate: percentOf(amount, target) }
}

const effectsOf = (amount: number, shops: Branch[]) => {
  const [employeeNum, sellingAreaSize] = [
    shops.reduce((sum, { clerks }) => sum + clerks.length, 0),
    shops.reduce((sum, { size }) => sum + size, 0),
  ]
  return {
    payamount: yuan(amount),
    employeeNum,
    sellingAreaSize,
    humanEffect: quotient(yuan(amount), employeeNum, 2),
    flatEffect: quotient(yuan(amount), sellingAreaSize, 2),
  }
}
export function effects(request: Request) {
  const question = questionOf(request)
  return effectsOf(sumOf(request.world, question).amount, question.shops)
}
export const effectsOfShops = (request: Request) =>
  paged(
    byShop(request)
      .map(({ shop, sums }) => ({ shopId: shop.id, shopName: shop.shopName, ...effectsOf(sums.amount, [shop]) }))
      .sort((one, other) => other.humanEffect - one.humanEffect),
    request.input,
  )
