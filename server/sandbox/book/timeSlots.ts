// Answers 时段分析.
import { paged, type Fields, type Request } from '../service'
import type { World } from '../world'
import { shopsAsked, spanAsked } from './requestedShops'
import { dateOf, dayAt, dayOf, hourOf, lastDate, startOf } from '../world/clock'
import { clerkOf, type Sale, type SoldLine } from './sale'
import type { Branch } from '../world/branches'
import { elapsedDayCount, days, earlier, monthOf, stepOf, weeksIn, yearBefore, type Span, type Step } from './spans'
import { sumOf, Sums, sumsBy } from './sums'
import { targetOf } from './targets'
import { discountOf, growth, perBill, piecesOfBill, quotient, yuan } from './ratios'

/** Some hours or weekdays of a period, with the periods that they are compared with. */
interface Stretch {
  span: Span
  only?: (sale: Sale) => boolean
  stepBack?: Step
}

/** The period, the one before it, and the same a year ago. */
interface Three {
  now: Sums
  before: Sums
  lastYear: Sums
}

const noSales = new Sums()

function threeOf(world: World, shops: Branch[], { span, only, stepBack = stepOf(span) }: Stretch): Three {
  const [now, previous, lastYear] = [span, earlier(span, stepBack), earlier(span, yearBefore)].map((period) =>
    sumOf(world, { shops, only, ...period }),
  )
  return { now, before: previous, lastYear }
}

function threeBy<Key>(
  world: World,
  shops: Branch[],
  { span, only, stepBack = stepOf(span) }: Stretch,
  keyOf: (sale: Sale, line: SoldLine) => Key,
) {
  const [now, previous, lastYear] = [span, earlier(span, stepBack), earlier(span, yearBefore)].map((period) =>
    sumsBy(world, { shops, only, ...period }, keyOf),
  )
  return [...now].map(
    ([key, sums]) =>
      [key, { now: sums, before: previous.get(key) ?? noSales, lastYear: lastYear.get(key) ?? noSales }] as const,
  )
}

const figures = ({ now, before, lastYear }: Three, span: Span, shops: Branch[], world: World) => ({
  payamount: yuan(now.amount),
  qty: now.qty,
  billCount: now.bills,
  customerPrice: perBill(now),
  cusomerPrice: perBill(now),
  closeRate: quotient(now.bills, now.visitors),
  associateRate: piecesOfBill(now),
  saleDiscount: discountOf(now),
  dayAvgBusinessAmount: quotient(yuan(now.amount), elapsedDayCount(span), 2),
  qoqRate: growth(now.amount, before.amount),
  onYearRate: growth(now.amount, lastYear.amount),
  shopSaleTargetAmount: yuan(targetOf(world, shops, dayOf(span.from), dayOf(span.until))),
})

const startText = (day: number) => new Date(startOf(day)).toISOString()
const inHours = (from: number, until: number) => (sale: Sale) => hourOf(sale.at) >= from && hourOf(sale.at) < until
const onWeekday = (weekday: number) => (sale: Sale) => dateOf(dayOf(sale.at)).weekday === weekday

const weeksOf = (year: number, month: number) =>
  weeksIn(dayAt(year, month, 1), dayAt(year, month, lastDate(year, month)))
const monthAsked = ({ year, month }: Fields) => monthOf(Number(year), Number(month))

/** Groups by shop or clerk if a request names them, else by time. */
const splits: Record<number, (sale: Sale, line: SoldLine) => number> = { 1: ({ shop }) => shop.id, 2: clerkOf }

function salesByDimension(request: Request, stretch: Stretch, timeFields: Fields = {}) {
  const { input, world } = request
  const shops = shopsAsked(request)
  const rows = threeBy(world, shops, stretch, splits[Number(input.dimensionId)]).map(([id, three]) => {
    const shop = shops.find((one) => one.id === id)
    const clerk = shops.flatMap(({ clerks }) => clerks).find((one) => one.id === id)
    const owner =
      Number(input.dimensionId) === 1
        ? { shopId: id, shopName: shop?.shopName }
        : { employeeId: id, employeeName: clerk?.employeeName ?? '' }
    return { ...timeFields, ...owner, ...figures(three, stretch.span, shop ? [shop] : [], world) }
  })
  const order = input.orderByIsAsc ? 1 : -1
  return paged(
    rows.sort((one, other) => (one.payamount - other.payamount) * order),
    input,
  )
}

/** Sorted by time, or by amount with the lowest first. */
const inOrder = <Row extends { payamount: number }>(rows: Row[], input: Fields) =>
  input.orderByIsAsc ? [...rows].sort((one, other) => one.payamount - other.payamount) : rows

export function slots(request: Request) {
  const { input, world } = request
  const span = spanAsked(input)
  if (input.dimensionId) {
    const [fromHour, untilHour] = [Number(input.startTimeValue), Number(input.endTimeValue)]
    return salesByDimension(
      request,
      { span, only: inHours(fromHour, untilHour) },
      { startValue: fromHour, endValue: untilHour, basTimeConfigId: fromHour },
    )
  }
  const shops = shopsAsked(request)
  const rows = threeBy(world, shops, { span }, ({ at: time }) => Math.floor(hourOf(time))).sort(
    ([one], [other]) => one - other,
  )
  return paged(
    inOrder(
      rows.map(([hour, three]) => ({
        startValue: hour,
        endValue: hour + 1,
        basTimeConfigId: hour,
        ...figures(three, span, [], world),
      })),
      input,
    ),
    input,
  )
}

/** The days, or with `isMonth` the months, that have begun. */
export function daysOrMonths(request: Request) {
  const { input, world } = request
  const period = spanAsked(input)
  if (input.dimensionId) return salesByDimension(request, { span: period }, { dataTime: startText(dayOf(period.from)) })
  const shops = shopsAsked(request)
  const lastDay = Math.min(dayOf(period.until), dayOf(Date.now()))
  const daysSoFar = Array.from(
    { length: Math.max(0, lastDay - dayOf(period.from) + 1) },
    (_, index) => dayOf(period.from) + index,
  )
  const firstDays = input.isMonth ? daysSoFar.filter((day, index) => !index || dateOf(day).date === 1) : daysSoFar
  // Where only a part of a month is requested, only the requested days count.
  const spans = firstDays.map((day, index) =>
    days(day, (firstDays[index + 1] ?? (input.isMonth ? dayOf(period.until) : lastDay) + 1) - 1),
  )
  const rowOf = (span: Span) => ({
    dataTime: startText(dayOf(span.from)),
    ...figures(
      threeOf(world, shops, { span, stepBack: input.isMonth ? { months: 1 } : { days: 1 } }),
      span,
      shops,
      world,
    ),
  })
  if (input.orderByIsAsc) return paged(inOrder(spans.map(rowOf), input), input)
  const { items, totalCount } = paged(spans, input)
  return { totalCount, items: items.map(rowOf) }
}

export function weeks(request: Request) {
  const { input, world } = request
  const allWeeks = weeksOf(Number(input.year), Number(input.month))
  const weekFields = (index: number) => ({
    week: index + 1,
    weekStartTime: startText(dayOf(allWeeks[index].from)),
    weekEndTime: startText(dayOf(allWeeks[index].until)),
  })
  if (input.dimensionId)
    return salesByDimension(
      request,
      { span: allWeeks[Number(input.week) - 1], stepBack: { days: 7 } },
      weekFields(Number(input.week) - 1),
    )
  const shops = shopsAsked(request)
  const rows = allWeeks
    .filter(({ from }) => from <= Date.now())
    .map((span, index) => {
      const byDay = sumsBy(world, { shops, ...span }, (sale) => dateOf(dayOf(sale.at)).weekday)
      return {
        ...weekFields(index),
        ...figures(threeOf(world, shops, { span, stepBack: { days: 7 } }), span, shops, world),
        dayList: [...byDay].map(([week, { amount }]) => ({ week, payamount: yuan(amount) })),
      }
    })
  return paged(inOrder(rows, input), input)
}

/** How many times a weekday was in a period so far. */
const timesOf = (weekday: number, { from, until }: Span) =>
  Array.from({ length: dayOf(Math.min(until, Date.now())) - dayOf(from) + 1 }, (_, index) =>
    dateOf(dayOf(from) + index),
  ).filter((date) => date.weekday === weekday).length

export function weekdays(request: Request) {
  const { input, world } = request
  const span = monthAsked(input)
  const dates = { weekStartTime: startText(dayOf(span.from)), weekEndTime: startText(dayOf(span.until)) }
  const averaged = (row: { payamount: number }, weekday: number) => ({
    ...row,
    weekDay: weekday,
    dayAvgBusinessAmount: quotient(row.payamount, timesOf(weekday, span), 2),
  })
  if (input.dimensionId) {
    const weekday = Number(input.weetNum)
    const answer = salesByDimension(request, { span, only: onWeekday(weekday) }, dates)
    return { ...answer, items: answer.items.map((row) => averaged(row, weekday)) }
  }
  const shops = shopsAsked(request)
  const rows = threeBy(world, shops, { span }, (sale) => dateOf(dayOf(sale.at)).weekday).sort(
    ([one], [other]) => one - other,
  )
  return paged(
    inOrder(
      rows.map(([weekday, three]) => ({ ...dates, ...averaged(figures(three, span, [], world), weekday) })),
      input,
    ),
    input,
  )
}

/** The sums above a table. */
export function totals(request: Request, { span, only }: Stretch = { span: spanAsked(request.input) }) {
  const shops = shopsAsked(request)
  const sums = sumOf(request.world, { shops, only, ...span })
  return {
    saleAmount: yuan(sums.amount),
    qty: sums.qty,
    billCount: sums.bills,
    customerPrice: perBill(sums),
    shopSaleTargetAmount: yuan(targetOf(request.world, shops, dayOf(span.from), dayOf(span.until))),
  }
}
export const slotTotals = (request: Request) =>
  totals(request, {
    span: spanAsked(request.input),
    only: inHours(Number(request.input.startTimeValue), Number(request.input.endTimeValue)),
  })
export const weekTotals = (request: Request) =>
  totals(request, {
    span: weeksOf(Number(request.input.year), Number(request.input.month))[Number(request.input.week) - 1],
  })
export const weekdayTotals = (request: Request) =>
  totals(request, { span: monthAsked(request.input), only: onWeekday(Number(request.input.weetNum)) })
