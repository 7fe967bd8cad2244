// Answers 会员总览.
import { isHeadOffice } from '../engine/own'
import { members } from '../memberSystem/people'
import { refuse, type Request } from '../service'
import { shopsAsked, spanAsked } from './asked'
import { dateOf, dayAt, dayOf, dayText, lastDate } from '../world/clock'
import { newMembers } from './members'
import { membersSince } from './memberList'
import { days, daysGone, type Span } from './spans'
import { sumOf } from './sums'
import { quotient, yuan } from './views'

/** All members are in one centre. Requests to it name no shop, so only the head office may make them. */
function asked(request: Request) {
  if (!isHeadOffice(request.user)) refuse('您不能查看会员总览')
  return shopsAsked({ ...request, input: {} })
}
const today = () => dayOf(Date.now())
function monthBefore(before: number): Span {
  const { year, month } = dateOf(today())
  const first = dayAt(year, month - before, 1)
  const { year: ownYear, month: ownMonth } = dateOf(first)
  return days(first, dayAt(ownYear, ownMonth, lastDate(ownYear, ownMonth)))
}

/** Four of five members also follow the chain, and the same number of people who aren't members. */
const fans = (count: number) => Math.round(count * 1.6)
export function headCount(request: Request) {
  const shops = asked(request)
  const count = (span: Span) => newMembers(request.world, shops, span)
  const [now, before, month, monthAgo] = [
    days(today(), today()),
    days(today() - 1, today() - 1),
    monthBefore(0),
    monthBefore(1),
  ].map(count)
  const memberQty = shops.reduce((sum, shop) => sum + membersSince(shop), 0) + members(request.world).length
  return {
    memberQty,
    newMemberQty: now,
    preNewMemberQty: before,
    newMemberQtyMonth: month,
    preNewMemberQtyMonth: monthAgo,
    fanQty: fans(memberQty),
    newFanQty: fans(now),
    preNewFanQty: fans(before),
    newFanQtyMonth: fans(month),
    preNewFanQtyMonth: fans(monthAgo),
  }
}

function salesIn(request: Request, spans: { name: string; span: Span }[], total: string) {
  const shops = asked(request)
  const sums = spans.map(({ name, span }) => ({ name, ...sumOf(request.world, { shops, ...span }) }))
  return {
    memberSalesGraph: sums.map(({ name, memberAmount }) => ({ name, value: yuan(memberAmount) })),
    nonMemberSalesGraph: sums.map(({ name, amount, memberAmount }) => ({ name, value: yuan(amount - memberAmount) })),
    [total]: sums.map(({ name, amount }) => ({ name, value: yuan(amount) })),
  }
}
const lastOf = (request: Request) =>
  Array.from({ length: Math.min(31, Number(request.input.top) || 7) }, (_, index) => index).reverse()
export const salesByDay = (request: Request) =>
  salesIn(
    request,
    lastOf(request).map((before) => ({
      name: dayText(today() - before).slice(5),
      span: days(today() - before, today() - before),
    })),
    'daySalesGraph',
  )
export const salesByMonth = (request: Request) =>
  salesIn(
    request,
    lastOf(request).map((before) => ({
      name: dayText(dayOf(monthBefore(before).from)).slice(0, 7),
      span: monthBefore(before),
    })),
    'monthSalesGraph',
  )

const spanOf = ({ input }: Request) => spanAsked(input, 'dateTimeStart', 'dateTimeEnd')
export function membersByDay(request: Request) {
  const { amount, memberAmount, bills, memberBills } = sumOf(request.world, {
    shops: asked(request),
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
  const shops = asked(request)
  return {
    newMembersGraph: daysGone(spanOf(request))
      .reverse()
      .map((day) => ({ name: `${dayText(day)} 00:00:00`, value: newMembers(request.world, shops, days(day, day)) })),
  }
}
