// Answers 零售销售 and 零售线下.
import { paged, type Fields, type Request } from '../service'
import { areaName, mustExist, shopsAsked, spanAsked } from './requestedShops'
import { companyName } from '../world/organisations'
import { dayAt, dayOf, lastDate } from '../world/clock'
import { percentOf } from './rankings'
import { groupsOf, wasOpen, type Branch } from '../world/branches'
import { days, earlier, stepOf, yearBefore, type Span } from './spans'
import { sumOf, type Sums } from './sums'
import { targetOf } from './targets'
import { discountOf, growth, perBill, perPiece, yuan } from './ratios'

/** The channels, by their numbers in answers. */
const sources = [
  { dataSourceType: 2, dataSourceName: '线下', isOnline: false },
  { dataSourceType: 1, dataSourceName: '线上', isOnline: true },
]

interface Place {
  ouId: number
  areaId?: number
}
/** The requested organisations and areas, each with its shops in the requested channel. */
const placesAsked = (request: Request): { place: Place; shops: Branch[] }[] => {
  const places = ([request.input.ouAreas ?? []].flat() as Fields[]).map(({ ouId, areaId }) => ({
    ouId: Number(ouId),
    areaId: Number(areaId) || 0,
  }))
  mustExist(places.map(({ ouId }) => ouId))
  return places.map((place) => ({ place, shops: shopsAsked({ ...request, input: { ...request.input, ...place } }) }))
}
const shopsOfPlaces = (request: Request) => [...new Set(placesAsked(request).flatMap(({ shops }) => shops))]
const spanOf = ({ input }: Request) => spanAsked(input, 'dateTimeStart', 'dateTimeEnd')

/** The growth in percent; null if there was nothing before. */
const percentGrown = (now: Sums, before: Sums) => {
  const grown = growth(now.amount, before.amount)
  return grown === null ? null : Math.round(grown * 10_000) / 100
}
function figuresOf({ world }: Request, shops: Branch[], span: Span) {
  const sums = sumOf(world, { shops, ...span })
  return {
    sums,
    bills: sums.bills,
    qty: sums.qty,
    price: perPiece(sums),
    customer: perBill(sums),
    discount: discountOf(sums),
    pieces: percentOf(sums.qty, sums.bills),
    returned: percentOf(sums.returnAmount, sums.amount + sums.returnAmount),
    grown: percentGrown(sums, sumOf(world, { shops, ...earlier(span, stepOf(span)) })),
    lastYear: percentGrown(sums, sumOf(world, { shops, ...earlier(span, yearBefore) })),
  }
}

/** Sales of the shops and of the online shop. */
export function salesBySource(request: Request) {
  const span = spanOf(request)
  const requestedShops = shopsOfPlaces(request)
  return {
    items: sources.map(({ isOnline, ...source }) => {
      const shops = requestedShops.filter((shop) => shop.isOnline === isOnline && wasOpen(shop, span))
      const { sums, bills, qty, customer, discount, grown, lastYear } = figuresOf(request, shops, span)
      const target = targetOf(request.world, shops, dayOf(span.from), dayOf(span.until))
      return {
        ...source,
        dataSourceStoreQty: shops.length,
        complateScore: percentOf(sums.amount, target),
        complateNum: yuan(target),
        saleAmount: yuan(sums.amount),
        saleBillQty: bills,
        saleQty: qty,
        posSameScore: lastYear,
        posYuanScore: grown,
        customPrice: customer,
        avgDiscount: discount,
      }
    }),
  }
}

export function areasBySales(request: Request) {
  const span = spanOf(request)
  const rows = placesAsked(request).flatMap(({ place, shops }) =>
    groupsOf(
      shops.filter(({ isOnline }) => !isOnline),
      ({ areaId }) => areaId,
    ).map(([areaId, areaShops]) => {
      const { sums, ...row } = figuresOf(request, areaShops, span)
      return {
        ouId: place.ouId,
        ouName: companyName(place.ouId),
        areaId,
        areaName: areaName(areaId),
        areaSaleAmount: yuan(sums.amount),
        topAreaTotalBillQty: row.bills,
        topAreaTotalQty: row.qty,
        topAreaAvgPrice: row.price,
        topAreaCustomPrice: row.customer,
        topAreaAvgDiscount: row.discount,
        topAreaYuanScore: row.grown,
        topAreaSameScore: row.lastYear,
        topAreaMoreScore: row.pieces,
      }
    }),
  )
  return {
    areaList: paged(
      rows.sort((one, other) => other.areaSaleAmount - one.areaSaleAmount),
      request.input,
    ),
  }
}

/** The shops of an area or of organisations. The lists name the same figures differently. */
export const shopsBySales = (prefix: 'topAreaStore' | 'posStore') => (request: Request) => {
  const span = spanOf(request)
  const isOnline = Number(request.input.dataSourceType) === 1
  const rows = shopsOfPlaces(request)
    .filter((shop) => shop.isOnline === isOnline && wasOpen(shop, span))
    .map((shop) => {
      const { sums, ...row } = figuresOf(request, [shop], span)
      const figuresByName = {
        TotalBillQty: row.bills,
        TotalQty: row.qty,
        AvgPrice: row.price,
        CustomPrice: row.customer,
        AvgDiscount: row.discount,
        YuanScore: row.grown,
        SameScore: row.lastYear,
        Score: row.pieces,
        ReturnScore: row.returned,
      }
      return {
        storeId: shop.id,
        storeName: shop.shopName,
        areaId: shop.areaId,
        storeSaleAmount: yuan(sums.amount),
        ...Object.fromEntries(Object.entries(figuresByName).map(([name, value]) => [prefix + name, value])),
      }
    })
  return {
    storeList: paged(
      rows.sort((one, other) => other.storeSaleAmount - one.storeSaleAmount),
      request.input,
    ),
  }
}

interface Placed {
  shop: Branch
  amount: number
  /** The shop's ranks in the area: this month's and those of the two months before. */
  places: number[]
}
/** The shops of an area with their ranks, by the sales so far. */
function placesInMonths(request: Request, shops: Branch[]): Placed[] {
  const { year, month } = request.input
  const spanOfMonth = (monthsBefore: number) =>
    days(
      dayAt(Number(year), Number(month) - monthsBefore, 1),
      dayAt(Number(year), Number(month) - monthsBefore, lastDate(Number(year), Number(month) - monthsBefore)),
    )
  const amounts = [0, 1, 2].map(
    (monthsBefore) =>
      new Map(
        shops.map((shop) => [shop, sumOf(request.world, { shops: [shop], ...spanOfMonth(monthsBefore) }).amount]),
      ),
  )
  const rankings = amounts.map((monthAmounts) =>
    [...shops].sort((one, other) => monthAmounts.get(other)! - monthAmounts.get(one)!),
  )
  return rankings[0].map((shop) => ({
    shop,
    amount: amounts[0].get(shop)!,
    places: rankings.map((ranking) => ranking.indexOf(shop) + 1),
  }))
}
const changes: Record<number, (places: number[]) => boolean> = {
  2: ([now, before]) => now < before,
  3: ([now, before]) => now > before,
  4: ([now, before, earliest]) => now > before && before > earliest,
}
function changedShops(request: Request, shops: Branch[], input: Fields) {
  const isMeant = changes[Number(input.topType)] ?? (() => false)
  const rows = placesInMonths(request, shops)
    .filter(({ places }) => isMeant(places))
    .map(({ shop, amount, places: [rank, rankBefore] }) => ({
      storeId: shop.id,
      storeName: shop.shopName,
      areaId: shop.areaId,
      storeSaleAmount: yuan(amount),
      rankDesc: `第${rankBefore}名 → 第${rank}名，${rank < rankBefore ? '上升' : '下降'}${Math.abs(rankBefore - rank)}名`,
    }))
  return paged(rows, input)
}

/** Returns no shops for a month that has not begun, because such a month has no ranks. */
function shopsOfMonth(request: Request) {
  const { year, month, ouIds } = request.input
  mustExist(ouIds)
  const firstDay = dayAt(Number(year), Number(month), 1)
  return shopsAsked(request).filter(
    ({ isOnline, opened, closed }) =>
      !isOnline && opened < firstDay + 28 && closed > firstDay && firstDay <= dayOf(Date.now()),
  )
}
export function areaChanges(request: Request) {
  const { input, world } = request
  const [firstDay, lastDay] = [
    dayAt(Number(input.year), Number(input.month), 1),
    dayAt(Number(input.year), Number(input.month), lastDate(Number(input.year), Number(input.month))),
  ]
  const hasReachedTarget = (shop: Branch) =>
    sumOf(world, { shops: [shop], ...days(firstDay, lastDay) }).amount >= targetOf(world, [shop], firstDay, lastDay)
  const rows = groupsOf(shopsOfMonth(request), ({ areaId }) => areaId).map(([areaId, shops]) => {
    const { amount } = sumOf(world, { shops, ...days(firstDay, lastDay) })
    const successQty = shops.filter(hasReachedTarget).length
    const ouId = Number([input.ouIds].flat()[0])
    return {
      areaId,
      areaName: areaName(areaId),
      ouId,
      ouName: companyName(ouId),
      saleAmount: yuan(amount),
      successQty,
      successScore: percentOf(successQty, shops.length),
      failQty: shops.length - successQty,
      failScore: percentOf(shops.length - successQty, shops.length),
      saleSuccessScore: percentOf(amount, targetOf(world, shops, firstDay, lastDay)),
      storeItems: changedShops(request, shops, { topType: 2, maxResultCount: 10 }),
    }
  })
  return {
    changes: paged(
      rows.sort((one, other) => other.saleAmount - one.saleAmount),
      input,
    ),
  }
}
export const shopChanges = (request: Request) => ({
  storeItems: changedShops(request, shopsOfMonth(request), request.input),
})
