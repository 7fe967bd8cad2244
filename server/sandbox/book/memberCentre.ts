// Answers 会员总览.
import { isHeadOffice } from '../engine/ownership'
import { members } from '../memberSystem/people'
import { refuse, type Request } from '../service'
import { shopsAsked, spanAsked } from './requestedShops'
import { dateOf, dayAt, dayOf, dayText, lastDate } from '../world/clock'
import { newMembers } from './members'
import { totalJoined } from './memberList'
import { days, elapsedDays, type Span } from './spans'
import { sumOf } from './sums'
import { quotient, yuan } from './ratios'

/** All members are in one centre. Requests to it name no shop, so only the head office may make them. */
function allShops(request: Request) {
  if (!isHeadOffice(request.user)) refuse('您不能查看会员总览')
  return shopsAsked({ ...request, input: {} })
}
const today = () => dayOf(Date.now())
function monthBefore(monthsAgo: number): Span {
  const { year, month } = dateOf(today())
  const first = dayAt(year, month - monthsAgo, 1)
  const { year: ownYear, month: ownMonth } = dateOf(first)
  return days(first, dayAt(ownYear, ownMonth, lastDate(ownYear, ownMonth)))
}

/** Four of five members also follow the chain, and the same number of people who aren't members. */
const fans = (count: number) => Math.round(count * 1.6)
export function headCount(request: Request) {
  const shops = allShops(request)
  const count = (span: Span) => newMembers(request.world, shops, span)
  const [newToday, newYesterday, newThisMonth, newLastMonth] = [
    days(today(), today()),
    days(today() - 1, today() - 1),
    monthBefore(0),
    monthBefore(1),
  ].map(count)
  const memberQty = shops.reduce((sum, shop) => sum + totalJoined(shop), 0) + members(request.world).length
  return {
    memberQty,
    newMemberQty: newToday,
    preNewMemberQty: newYesterday,
    newMemberQtyMonth: newThisMonth,
    preNewMemberQtyMonth: newLastMonth,
    fanQty: fans(memberQty),
    newFanQty: fans(newToday),
    preNewFanQty: fans(newYesterday),
    newFanQtyMonth: fans(newThisMonth),
    preNewFanQtyMonth: fans(newLastMonth),
  }
}

function salesIn(request: Request, spans: { name: string; span: Span }[], totalField: string) {
  const shops = allShops(request)
  const sums = spans.map(({ name, span }) => ({ name, ...sumOf(request.world, { shops, ...span }) }))
  return {
    memberSalesGraph: sums.map(({ name, memberAmount }) => ({ name, value: yuan(memberAmount) })),
    nonMemberSalesGraph: sums.map(({ name, amount, memberAmount }) => ({ name, value: yuan(amount - memberAmount) })),
    [totalField]: sums.map(({ name, amount }) => ({ name, value: yuan(amount) })),
  }
}
const stepsBack = (request: Request) =>
  Array.from({ length: Math.min(31, Number(request.input.top) || 7) }, (_, index) => index).reverse()
export const salesByDay = (request: Request) =>
  salesIn(
    request,
    stepsBack(request).map((daysAgo) => ({
      name: dayText(today() - daysAgo).slice(5),
      span: days(today() - daysAgo, today() - daysAgo),
    })),
    'daySalesGraph',
  )
export const salesByMonth = (request: Request) =>
  salesIn(
    request,
    stepsBack(request).map((monthsAgo) => ({
      name: dayText(dayOf(monthBefore(monthsAgo).from)).slice(0, 7),
      span: monthBefore(monthsAgo),
    })),
    'monthSalesGraph',
  )

const spanOf = ({ input }: Request) => spanAsked(input, 'dateTimeStart', 'dateTimeEnd')
export function membersByDay(request: Request) {
  const { amount, memberAmount, bills, memberBills } = sumOf(request.world, {
    shops: allShops(request),
    ...spanOf(request),
  })
  const share = (part: number, whole: number) => quotient(part * 100, whole, 2)
  return {
    memberPayamount: yuan(memberAmount),
    memberPayamountCore: share(memberAmount, amount),
    nonMemberPayamount: yuan(amount - memberAmount),
    nonMemberPayamountCore: share(amount - memberAmount, amount),
    memberBillCount: memberBills,
    memberBillCountCore: share(memberBills, bills),
    nonMemberBillCount: bills - memberBills,
    nonMemberBillCountCore: share(bills - memberBills, bills),
  }
}
export function newMemberGraph(request: Request) {
  const shops = allShops(request)
  return {
    newMembersGraph: elapsedDays(spanOf(request))
      .reverse()
      .map((day) => ({ name: `${dayText(day)} 00:00:00`, value: newMembers(request.world, shops, days(day, day)) })),
  }
}
