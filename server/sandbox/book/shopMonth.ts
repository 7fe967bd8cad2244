// Answers 门店月报.
import { paged, refuse, type Request } from '../service'
import { areaName, mustExist, shopsAsked } from './requestedShops'
import { dateOf, dayOf } from '../world/clock'
import { newMembers } from './members'
import { percentOf } from './rankings'
import { clerkOf } from './sale'
import { shelf } from './shopStock'
import { branches, wasOpen, type Branch } from '../world/branches'
import { days, elapsedDays, earlier, elapsedPart, monthOf, yearBefore, type Span } from './spans'
import { sumOf, Sums, sumsBy } from './sums'
import { targetOf } from './targets'
import { discountOf, growth, perBill, perPiece, quotient, yuan } from './ratios'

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
function questionOf(request: Request) {
  const { shopId } = request.input
  const shop =
    shopsAsked({ ...request, input: { shopId } }).find(({ id }) => id === Number(shopId)) ?? refuse('您不能查看该店铺')
  const allShops = branches(request.world)
  return {
    shop,
    inArea: allShops.filter(({ areaId }) => areaId === shop.areaId),
    inOu: allShops.filter(({ ouId }) => ouId === shop.ouId),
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
  const { shop, inArea, inOu, span } = questionOf(request)
  return compared(span).map((month) => {
    const figureOf = (shops: Branch[]) => {
      const openShops = shops.filter((one) => wasOpen(one, month))
      return measure(sums(request, openShops, month), openShops)
    }
    return {
      date: startText(month),
      [`shop${name}`]: figureOf([shop]),
      [`area${name}`]: figureOf(inArea),
      [`ou${name}`]: figureOf(inOu),
    }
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
  const { span } = questionOf(request)
  const ownShopIds = new Set(shopsAsked({ ...request, input: {} }).map(({ id }) => id))
  return branches(request.world)
    .filter((shop) => wasOpen(shop, span))
    .map((shop) => ({ shop, amount: sums(request, [shop], span).amount }))
    .sort((one, other) => other.amount - one.amount)
    .map(({ shop, amount }, index) => ({
      ouIndex: index + 1,
      shopId: shop.id,
      shopName: shop.shopName,
      areaName: areaName(shop.areaId),
      actualPayamount: ownShopIds.has(shop.id) ? yuan(amount) : null,
    }))
}

export function operations(request: Request) {
  const { shop, span } = questionOf(request)
  const shopSums = sums(request, [shop], span)
  const [lastMonth, lastYear] = [{ months: 1 }, yearBefore].map((step) => sums(request, [shop], earlier(span, step)))
  const aim = target(request, [shop], span)
  const { year } = dateOf(dayOf(span.from))
  const [daysPassed, daysInMonth] = [elapsedDays(span).length, dayOf(span.until) - dayOf(span.from) + 1]
  const ranking = nationalRanking(request)
  return {
    monthActualPayamount: yuan(shopSums.amount),
    actualPayamountYearRate: grown(shopSums.amount, lastYear.amount),
    actualPayamountMonthRate: grown(shopSums.amount, lastMonth.amount),
    saleTarget: yuan(aim),
    successRate: percentOf(shopSums.amount, aim),
    yearToNowPerformanceAmount: yuan(sums(request, [shop], { from: monthOf(year, 1).from, until: span.until }).amount),
    monthDiscount: discount(shopSums, []),
    allDiscount: discount(sums(request, branches(request.world), span), []),
    monthJointOrderRate: severalRate(shopSums, []),
    upMonthJointOrderRate: severalRate(lastMonth, []),
    yearMonthJointOrderRate: severalRate(lastYear, []),
    monthJointRate: quotient(shopSums.qty, shopSums.bills, 2),
    monthCustomerPrice: perBill(shopSums),
    monthOnePrice: perPiece(shopSums),
    monthDiscountSize: perFloor(shopSums, [shop]),
    monthPeopleSize: perPerson(shopSums, [shop]),
    predictionSaleTargetSuccess: percentOf((shopSums.amount * daysInMonth) / Math.max(1, daysPassed), aim),
    remainingAmount: yuan(Math.max(0, aim - shopSums.amount)),
    dateSchedule: percentOf(daysPassed, daysInMonth),
    monthBillCount: shopSums.bills,
    upMonthBillCount: lastMonth.bills,
    yearMonthBillCount: lastYear.bills,
    nationwideIndex: ranking.find(({ shopId }) => shopId === shop.id)?.ouIndex ?? null,
    shopCount: ranking.length,
  }
}

export function targetsByMonth(request: Request) {
  const { shop, span } = questionOf(request)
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
  const { shop, span } = questionOf(request)
  return yearSoFar(span).map((month) => {
    const shopSums = sums(request, [shop], month)
    return {
      date: startText(month),
      actualPayamount: yuan(shopSums.amount),
      shopDiscount: discount(shopSums, []),
      jointRate: quotient(shopSums.qty, shopSums.bills, 2),
    }
  })
}

/** The sales of the month, of its last day and of its last week so far, which may begin in the month before. */
export function headline(request: Request) {
  const { shop, span } = questionOf(request)
  const shopSums = sums(request, [shop], span)
  const lastDay = dayOf(elapsedPart(span).until)
  const amountSince = (first: number) => yuan(sums(request, [shop], days(first, lastDay)).amount)
  return {
    performanceAmount: yuan(shopSums.amount),
    dayPerformanceAmount: amountSince(lastDay),
    weetPerformanceAmount: amountSince(lastDay - ((dateOf(lastDay).weekday + 6) % 7)),
    completionRate: percentOf(shopSums.amount, target(request, [shop], span)),
    yearOrYeaeRate: grown(shopSums.amount, sums(request, [shop], earlier(span, yearBefore)).amount),
    montOrMonthRate: grown(shopSums.amount, sums(request, [shop], earlier(span, { months: 1 })).amount),
  }
}

export function indicators(request: Request) {
  const { shop, span } = questionOf(request)
  const { world } = request
  const shopSums = sums(request, [shop], span)
  const soldGoods = sumsBy(world, { shops: [shop], ...span }, (_sale, { sku }) => sku.skuId)
  // Tills may also sell goods that the other shops don't have.
  const offeredSkuIds = new Set([...shelf(world, shop).map(({ sku }) => sku.skuId), ...soldGoods.keys()])
  const atFullPrice =
    sumsBy(
      world,
      { shops: [shop], ...span },
      (_sale, { sku, qty, amount }) => amount >= Math.round(sku.retailPrice * 100) * qty,
    ).get(true) ?? new Sums()
  return {
    qty: shopSums.qty,
    billCount: shopSums.bills,
    customerPrice: perBill(shopSums),
    orderOnePrice: perPiece(shopSums),
    jointRate: quotient(shopSums.qty, shopSums.bills, 2),
    discount: discount(shopSums, []),
    newMemberCount: newMembers(world, [shop], span),
    memberSaleRate: percentOf(shopSums.memberAmount, shopSums.amount),
    sellingRate: percentOf(soldGoods.size, offeredSkuIds.size),
    chenldRate: percentOf(shopSums.bills, shopSums.visitors),
    forwardSaleAmount: yuan(atFullPrice.amount),
    forwardSaleQty: atFullPrice.qty,
  }
}

export function performanceByDay(request: Request) {
  const { shop, span } = questionOf(request)
  return elapsedDays(span).map((day) => {
    const daySums = sums(request, [shop], days(day, day))
    return {
      date: startText(days(day, day)),
      actualPayamount: yuan(daySums.amount),
      performanceAmount: yuan(daySums.amount),
      completionRate: percentOf(daySums.amount, target(request, [shop], days(day, day))),
      discount: discount(daySums, []),
    }
  })
}

export function performanceByBrand(request: Request) {
  const { shop, span } = questionOf(request)
  const [monthSums, lastMonth, lastYear] = [span, earlier(span, { months: 1 }), earlier(span, yearBefore)].map((time) =>
    sumsBy(request.world, { shops: [shop], ...time }, (_sale, { sku }) => sku.brandName),
  )
  const amountOf = (sumsByBrand: typeof monthSums, name: string) => sumsByBrand.get(name)?.amount ?? 0
  const rows = [...monthSums]
    .sort(([, one], [, other]) => other.amount - one.amount)
    .map(([brandName, brandSums]) => ({
      brandName,
      actualPayamount: yuan(brandSums.amount),
      performanceAmount: yuan(brandSums.amount),
      discount: discount(brandSums, []),
      yearOnYearRate: grown(brandSums.amount, amountOf(lastYear, brandName)),
      monthOnMonthRate: grown(brandSums.amount, amountOf(lastMonth, brandName)),
    }))
  return paged(rows, request.input)
}

export function performanceByClerk(request: Request) {
  const { shop, span } = questionOf(request)
  const totalAmount = sums(request, [shop], span).amount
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
        contributionRate: percentOf(amount, totalAmount),
      }
    })
    .sort((one, other) => other.performanceAmount - one.performanceAmount)
}

const ofMembers = (request: Request, shops: Branch[], span: Span) =>
  sumOf(request.world, { shops, ...span, only: ({ memberId }) => !!memberId })
export function memberSales(request: Request) {
  const { shop, span } = questionOf(request)
  const memberSums = ofMembers(request, [shop], span)
  return {
    actualPayamount: yuan(memberSums.amount),
    saleRate: percentOf(memberSums.amount, sums(request, [shop], span).amount),
    jointRate: quotient(memberSums.qty, memberSums.bills, 2),
    jointOrderRate: severalRate(memberSums, []),
  }
}
export function memberGoods(request: Request) {
  const { shop, span } = questionOf(request)
  const sumsByProduct = sumsBy(
    request.world,
    { shops: [shop], ...span, only: ({ memberId }) => !!memberId },
    (_sale, { sku }) => sku.productName,
  )
  return [...sumsByProduct]
    .sort(([, one], [, other]) => other.qty - one.qty || other.amount - one.amount)
    .slice(0, 10)
    .map(([productName, { qty, amount }], index) => ({ ouIndex: index + 1, productName, qty, amount: yuan(amount) }))
}
/** A figure of the members' purchases by month, compared with earlier ones. */
const membersByMonth = (measure: Measure) => (request: Request) => {
  const { shop, span } = questionOf(request)
  return compared(span).map((month) => {
    const [figure, lastMonth, lastYear] = [month, earlier(month, { months: 1 }), earlier(month, yearBefore)].map(
      (time) => measure(ofMembers(request, [shop], time), [shop]),
    )
    return {
      date: startText(month),
      joinRate: figure,
      yearOnYearRate: grown(figure, lastYear),
      monthOnMonthRate: grown(figure, lastMonth),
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
  const shopRows = shopsAsked(request)
    .filter((shop) => wasOpen(shop, span))
    .map((shop) => {
      const { amount } = sums(request, [shop], span)
      const aim = target(request, [shop], span)
      const [lastYear, lastMonth] = [yearBefore, { months: 1 }].map((step) =>
        growth(amount, sums(request, [shop], earlier(span, step)).amount),
      )
      return { shop, amount, aim, rate: percentOf(amount, aim), lastYear, lastMonth }
    })
  type Placed = (typeof shopRows)[number]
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
    shopCount: shopRows.filter(fits).length,
  }))
  const byRate = [...shopRows].sort((one, other) => other.rate - one.rate)
  const rows = [...shopRows]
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
