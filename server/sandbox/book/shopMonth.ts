// Answers 门店月报.
import { paged, refuse, type Request } from '../service'
import { areaName, mustExist, shopsAsked } from './asked'
import { dateOf, dayOf } from '../world/clock'
import { newMembers } from './members'
import { percentOf } from './rankings'
import { clerkOf } from './sale'
import { shelf } from './shelves'
import { branches, wasOpen, type Branch } from '../world/branches'
import { days, daysGone, earlier, goneBy, monthOf, yearBefore, type Span } from './spans'
import { sumOf, Sums, sumsBy } from './sums'
import { targetOf } from './targets'
import { discountOf, growth, perBill, perPiece, quotient, yuan } from './views'

const percent = (fraction: number) => quotient(fraction * 100, 1, 2)
const grown = (now: number, before: number) => {
  const rate = growth(now, before)
  return rate === null ? null : percent(rate)
}

/** The requested month. Refuses months that have not begun. */
function monthAsked({ input }: Request) {
  const span = monthOf(Number(input.year), Number(input.month))
  if (!(span.from <= Date.now())) refuse('该月份还没有开始')
  return span
}
/** The requested shop with the shops of its area and organisation. Other fields of the request are ignored. */
function asked(request: Request) {
  const { shopId } = request.input
  const shop =
    shopsAsked({ ...request, input: { shopId } }).find(({ id }) => id === Number(shopId)) ?? refuse('您不能查看该店铺')
  const all = branches(request.world)
  return {
    shop,
    inArea: all.filter(({ areaId }) => areaId === shop.areaId),
    inOu: all.filter(({ ouId }) => ouId === shop.ouId),
    span: monthAsked(request),
  }
}
const sums = ({ world }: Request, shops: Branch[], span: Span) => sumOf(world, { shops, ...span })
const target = ({ world }: Request, shops: Branch[], { from, until }: Span, whose = {}) =>
  targetOf(world, shops, dayOf(from), dayOf(until), whose)
const startText = ({ from }: Span) => new Date(from).toISOString()

/** The month, the two before it, and the same month a year ago. */
function compared(span: Span) {
  const { year, month } = dateOf(dayOf(span.from))
  return [span, monthOf(year, month - 1), monthOf(year, month - 2), monthOf(year - 1, month)]
}
/** The months of the year up to this one. */
function yearSoFar(span: Span) {
  const { year, month } = dateOf(dayOf(span.from))
  return Array.from({ length: month }, (_, index) => monthOf(year, month - index))
}

const floor = (shops: Branch[]) => shops.reduce((sum, { size }) => sum + size, 0)
const staff = (shops: Branch[]) => shops.reduce((sum, { clerks }) => sum + clerks.length, 0)
type Measure = (own: Sums, shops: Branch[]) => number
const discount: Measure = (own) => percent(discountOf(own))
const severalRate: Measure = ({ severalBills, bills }) => percentOf(severalBills, bills)
const perFloor: Measure = ({ amount }, shops) => quotient(yuan(amount), floor(shops), 2)
const perPerson: Measure = ({ amount }, shops) => quotient(yuan(amount), staff(shops), 2)

/** A figure of the shop, compared with its area and its organisation. */
const besideOthers = (measure: Measure, name: 'Discount' | 'CustomerPrice') => (request: Request) => {
  const { shop, inArea, inOu, span } = asked(request)
  return compared(span).map((month) => {
    const of = (shops: Branch[]) => {
      const open = shops.filter((one) => wasOpen(one, month))
      return measure(sums(request, open, month), open)
    }
    return { date: startText(month), [`shop${name}`]: of([shop]), [`area${name}`]: of(inArea), [`ou${name}`]: of(inOu) }
  })
}
export const discounts = besideOthers(discount, 'Discount')
export const severalRates = besideOthers(severalRate, 'Discount')
export const customerPrices = besideOthers(perBill, 'CustomerPrice')
export const floorEffects = besideOthers(perFloor, 'CustomerPrice')
export const staffEffects = besideOthers(perPerson, 'CustomerPrice')
export const memberShares = besideOthers(({ memberAmount, amount }) => percentOf(memberAmount, amount), 'Discount')

/** All shops by sales. For other shops the user only sees the rank. */
export function nationalRanking(request: Request) {
  const { span } = asked(request)
  const own = new Set(shopsAsked({ ...request, input: {} }).map(({ id }) => id))
  return branches(request.world)
    .filter((shop) => wasOpen(shop, span))
    .map((shop) => ({ shop, amount: sums(request, [shop], span).amount }))
    .sort((one, other) => other.amount - one.amount)
    .map(({ shop, amount }, index) => ({
      ouIndex: index + 1,
      shopId: shop.id,
      shopName: shop.shopName,
      areaName: areaName(shop.areaId),
      actualPayamount: own.has(shop.id) ? yuan(amount) : null,
    }))
}

export function operations(request: Request) {
  const { shop, span } = asked(request)
  const own = sums(request, [shop], span)
  const [lastMonth, lastYear] = [{ months: 1 }, yearBefore].map((step) => sums(request, [shop], earlier(span, step)))
  const aim = target(request, [shop], span)
  const { year } = dateOf(dayOf(span.from))
  const [gone, all] = [daysGone(span).length, dayOf(span.until) - dayOf(span.from) + 1]
  const places = nationalRanking(request)
  return {
    monthActualPayamount: yuan(own.amount),
    actualPayamountYearRate: grown(own.amount, lastYear.amount),
    actualPayamountMonthRate: grown(own.amount, lastMonth.amount),
    saleTarget: yuan(aim),
    successRate: percentOf(own.amount, aim),
    yearToNowPerformanceAmount: yuan(sums(request, [shop], { from: monthOf(year, 1).from, until: span.until }).amount),
    monthDiscount: discount(own, []),
    allDiscount: discount(sums(request, branches(request.world), span), []),
    monthJointOrderRate: severalRate(own, []),
    upMonthJointOrderRate: severalRate(lastMonth, []),
    yearMonthJointOrderRate: severalRate(lastYear, []),
    monthJointRate: quotient(own.qty, own.bills, 2),
    monthCustomerPrice: perBill(own),
    monthOnePrice: perPiece(own),
    monthDiscountSize: perFloor(own, [shop]),
    monthPeopleSize: perPerson(own, [shop]),
    predictionSaleTargetSuccess: percentOf((own.amount * all) / Math.max(1, gone), aim),
    remainingAmount: yuan(Math.max(0, aim - own.amount)),
    dateSchedule: percentOf(gone, all),
    monthBillCount: own.bills,
    upMonthBillCount: lastMonth.bills,
    yearMonthBillCount: lastYear.bills,
    nationwideIndex: places.find(({ shopId }) => shopId === shop.id)?.ouIndex ?? null,
    shopCount: places.length,
  }
}

export function targetsByMonth(request: Request) {
  const { shop, span } = asked(request)
  return yearSoFar(span).map((month) => {
    const { amount } = sums(request, [shop], month)
    const aim = target(request, [shop], month)
    return {
      date: startText(month),
      actualPayamount: yuan(amount),
      saleTarget: yuan(aim),
      successRate: percentOf(amount, aim),
    }
  })
}
export function salesByMonth(request: Request) {
  const { shop, span } = asked(request)
  return yearSoFar(span).map((month) => {
    const own = sums(request, [shop], month)
    return {
      date: startText(month),
      actualPayamount: yuan(own.amount),
      shopDiscount: discount(own, []),
      jointRate: quotient(own.qty, own.bills, 2),
    }
  })
}

/** The sales of the month, of its last day and of its last week so far, which may begin in the month before. */
export function headline(request: Request) {
  const { shop, span } = asked(request)
  const own = sums(request, [shop], span)
  const last = dayOf(goneBy(span).until)
  const since = (first: number) => yuan(sums(request, [shop], days(first, last)).amount)
  return {
    performanceAmount: yuan(own.amount),
    dayPerformanceAmount: since(last),
    weetPerformanceAmount: since(last - ((dateOf(last).weekday + 6) % 7)),
    completionRate: percentOf(own.amount, target(request, [shop], span)),
    yearOrYeaeRate: grown(own.amount, sums(request, [shop], earlier(span, yearBefore)).amount),
    montOrMonthRate: grown(own.amount, sums(request, [shop], earlier(span, { months: 1 })).amount),
  }
}

export function indicators(request: Request) {
  const { shop, span } = asked(request)
  const { world } = request
  const own = sums(request, [shop], span)
  const soldGoods = sumsBy(world, { shops: [shop], ...span }, (_sale, { sku }) => sku.skuId)
  // Tills may also sell goods that the other shops don't have.
  const offered = new Set([...shelf(world, shop).map(({ sku }) => sku.skuId), ...soldGoods.keys()])
  const atFullPrice =
    sumsBy(
      world,
      { shops: [shop], ...span },
      (_sale, { sku, qty, amount }) => amount >= Math.round(sku.retailPrice * 100) * qty,
    ).get(true) ?? new Sums()
  return {
    qty: own.qty,
    billCount: own.bills,
    customerPrice: perBill(own),
    orderOnePrice: perPiece(own),
    jointRate: quotient(own.qty, own.bills, 2),
    discount: discount(own, []),
    newMemberCount: newMembers(world, [shop], span),
    memberSaleRate: percentOf(own.memberAmount, own.amount),
    sellingRate: percentOf(soldGoods.size, offered.size),
    chenldRate: percentOf(own.bills, own.visitors),
    forwardSaleAmount: yuan(atFullPrice.amount),
    forwardSaleQty: atFullPrice.qty,
  }
}

export function performanceByDay(request: Request) {
  const { shop, span } = asked(request)
  return daysGone(span).map((day) => {
    const own = sums(request, [shop], days(day, day))
    return {
      date: startText(days(day, day)),
      actualPayamount: yuan(own.amount),
      performanceAmount: yuan(own.amount),
      completionRate: percentOf(own.amount, target(request, [shop], days(day, day))),
      discount: discount(own, []),
    }
  })
}

export function performanceByBrand(request: Request) {
  const { shop, span } = asked(request)
  const [now, lastMonth, lastYear] = [span, earlier(span, { months: 1 }), earlier(span, yearBefore)].map((time) =>
    sumsBy(request.world, { shops: [shop], ...time }, (_sale, { sku }) => sku.brandName),
  )
  const before = (when: typeof now, name: string) => when.get(name)?.amount ?? 0
  const rows = [...now]
    .sort(([, one], [, other]) => other.amount - one.amount)
    .map(([brandName, own]) => ({
      brandName,
      actualPayamount: yuan(own.amount),
      performanceAmount: yuan(own.amount),
      discount: discount(own, []),
      yearOnYearRate: grown(own.amount, before(lastYear, brandName)),
      monthOnMonthRate: grown(own.amount, before(lastMonth, brandName)),
    }))
  return paged(rows, request.input)
}

export function performanceByClerk(request: Request) {
  const { shop, span } = asked(request)
  const all = sums(request, [shop], span).amount
  const byClerk = sumsBy(request.world, { shops: [shop], ...span }, clerkOf)
  const names = new Map([
    ...[...byClerk.keys()].map((id) => [id, id ? '已离职' : '未指定店员'] as const),
    ...shop.clerks.map(({ id, employeeName }) => [id, employeeName] as const),
  ])
  return [...names]
    .map(([employeeId, employeeName]) => {
      const amount = byClerk.get(employeeId)?.amount ?? 0
      const aim =
        shop.clerks.some(({ id }) => id === employeeId) && target(request, [shop], span, { clerkId: employeeId })
      return {
        employeeId,
        employeeName,
        performanceAmount: yuan(amount),
        successRate: aim ? percentOf(amount, aim) : null,
        contributionRate: percentOf(amount, all),
      }
    })
    .sort((one, other) => other.performanceAmount - one.performanceAmount)
}

const ofMembers = (request: Request, shops: Branch[], span: Span) =>
  sumOf(request.world, { shops, ...span, only: ({ memberId }) => !!memberId })
export function memberSales(request: Request) {
  const { shop, span } = asked(request)
  const own = ofMembers(request, [shop], span)
  return {
    actualPayamount: yuan(own.amount),
    saleRate: percentOf(own.amount, sums(request, [shop], span).amount),
    jointRate: quotient(own.qty, own.bills, 2),
    jointOrderRate: severalRate(own, []),
  }
}
export function memberGoods(request: Request) {
  const { shop, span } = asked(request)
  const sold = sumsBy(
    request.world,
    { shops: [shop], ...span, only: ({ memberId }) => !!memberId },
    (_sale, { sku }) => sku.productName,
  )
  return [...sold]
    .sort(([, one], [, other]) => other.qty - one.qty || other.amount - one.amount)
    .slice(0, 10)
    .map(([productName, { qty, amount }], index) => ({ ouIndex: index + 1, productName, qty, amount: yuan(amount) }))
}
/** A figure of the members' purchases by month, compared with earlier ones. */
const membersByMonth = (measure: Measure) => (request: Request) => {
  const { shop, span } = asked(request)
  return compared(span).map((month) => {
    const [now, lastMonth, lastYear] = [month, earlier(month, { months: 1 }), earlier(month, yearBefore)].map((time) =>
      measure(ofMembers(request, [shop], time), [shop]),
    )
    return {
      date: startText(month),
      joinRate: now,
      yearOnYearRate: grown(now, lastYear),
      monthOnMonthRate: grown(now, lastMonth),
    }
  })
}
export const memberPieces = membersByMonth(({ qty, bills }) => quotient(qty, bills, 2))
export const memberSeveral = membersByMonth(severalRate)

/** The shops of a company in a month, and how many of them each filter finds. */
export function shopsByTarget(request: Request) {
  const { input } = request
  mustExist(input.ouId)
  const span = monthAsked(request)
  const all = shopsAsked(request)
    .filter((shop) => wasOpen(shop, span))
    .map((shop) => {
      const { amount } = sums(request, [shop], span)
      const aim = target(request, [shop], span)
      const [lastYear, lastMonth] = [yearBefore, { months: 1 }].map((step) =>
        growth(amount, sums(request, [shop], earlier(span, step)).amount),
      )
      return { shop, amount, aim, rate: percentOf(amount, aim), lastYear, lastMonth }
    })
  type Placed = (typeof all)[number]
  // Shops without earlier sales or without a target fit neither of two opposite filters.
  const filters: Record<number, (row: Placed) => boolean> = {
    1: () => true,
    2: ({ aim, amount }) => !!aim && amount >= aim,
    3: ({ lastYear }) => lastYear !== null && lastYear > 0,
    4: ({ lastMonth }) => lastMonth !== null && lastMonth > 0,
    5: ({ aim, amount }) => !!aim && amount < aim,
    6: ({ lastYear }) => lastYear !== null && lastYear < 0,
    7: ({ lastMonth }) => lastMonth !== null && lastMonth < 0,
  }
  const typeSaleNums = Object.entries(filters).map(([dimension, fits]) => ({
    dimension: Number(dimension),
    shopCount: all.filter(fits).length,
  }))
  const byRate = [...all].sort((one, other) => other.rate - one.rate)
  const rows = [...all]
    .sort((one, other) => other.amount - one.amount)
    .map((row, index) => ({ row, performanceIndex: index + 1, completionRateIndex: byRate.indexOf(row) + 1 }))
  return paged(
    rows
      .filter(({ row }) => filters[Number(input.dimension) || 1]?.(row))
      .map(({ row: { shop, amount, rate }, ...places }) => ({
        ...places,
        shopId: shop.id,
        shopName: shop.shopName,
        areaId: shop.areaId,
        completionRate: rate,
        actualPayamount: yuan(amount),
        performanceAmount: yuan(amount),
        typeSaleNums,
      })),
    input,
  )
}
