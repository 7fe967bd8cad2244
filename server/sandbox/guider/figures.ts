import { dateOf, dayAt, dayOf, lastDate } from '../world/clock'
import { Dice } from '../book/dice'
import { areas, firstBookDay, branches, type Branch } from '../world/branches'
import { clerkOf } from '../book/sale'
import { days, earlier, monthOf, type Span } from '../book/spans'
import { Sums, sumsBy } from '../book/sums'
import { targetOf } from '../book/targets'
import { yuan } from '../book/ratios'
import { refuse, type Request } from '../service'
import type { World } from '../world'
import { couponUses } from '../memberSystem/couponUses'
import { commissionOf } from './commissions'
import { customersOf } from './customers'
import { guideOf } from './guides'
import { salesOfGuide } from './soldBills'

const rate = (part: number, whole: number) => (whole ? Math.round((part / whole) * 10_000) / 10_000 : 0)
const change = (now: number, before: number) => (before ? rate(now - before, before) : 0)
/** New customers of a guide: members, or fans who only follow the chain. For guides of other shops there are only counts. */
function countNewCustomers(world: World, clerkId: number, { from, until }: Span, isMember: boolean) {
  const customers = customersOf(world, clerkId)
  if (customers.length)
    return customers.filter(
      ({ id, joined }) => !!id === isMember && Date.parse(joined) >= from && Date.parse(joined) <= until,
    ).length
  let count = 0
  for (let day = dayOf(from); day <= dayOf(Math.min(until, Date.now())); day++)
    count += Math.floor(new Dice(clerkId, day, Number(isMember)).next() * 1.5)
  return count
}

/** What each salesperson of these shops has sold. */
const byClerk = (world: World, shops: Branch[], span: Span) =>
  sumsBy(world, { shops, ...span }, (sale, line) => clerkOf(sale, line) || undefined)
const shopsOf = (world: World, ids: number[]) => branches(world).filter(({ id }) => ids.includes(id))
const today = () => days(dayOf(Date.now()), dayOf(Date.now()))
function thisMonth() {
  const { year, month } = dateOf(dayOf(Date.now()))
  return monthOf(year, month)
}

/** Each guide's target of new members in a month. */
const memberTarget = 12
/** The guide's sales target of this month in cents, from the table that the office reads too. */
function saleTargetOf(world: World, shops: Branch[], clerkId: number) {
  const { from, until } = thisMonth()
  return targetOf(world, shops, dayOf(from), dayOf(until), { clerkId })
}

function guideAndShops(request: Request) {
  const guide = guideOf(request)
  const shopId = Number(request.input.shopId)
  const shops = shopsOf(
    request.world,
    guide.shopIds.filter((id) => !shopId || id === shopId),
  )
  const sums = (span: Span) => byClerk(request.world, shops, span).get(guide.id) ?? new Sums()
  return { guide, shops, sums }
}

export function homePage(request: Request) {
  const { guide, shops, sums } = guideAndShops(request)
  const [todaySums, monthSums] = [sums(today()), sums(thisMonth())]
  const colleagues = [...byClerk(request.world, shops, thisMonth())].filter(([id]) => id !== guide.id)
  const countNew = (span: Span, isMember: boolean) => countNewCustomers(request.world, guide.id, span, isMember)
  const yesterday = earlier(today(), { days: 1 })
  const [members, fans] = [countNew(today(), true), countNew(today(), false)]
  return {
    todaySaleAmount: yuan(todaySums.amount),
    todayBillCount: todaySums.bills,
    todayPerformanceAmount: yuan(todaySums.amount),
    estimatedAmount: yuan(
      salesOfGuide(request.world, guide, today().from).reduce((sum, sale) => sum + commissionOf(sale), 0),
    ),
    todayNewFanQty: fans,
    todayNewMemberQty: members,
    todayNewMemberFanChgRate: change(members + fans, countNew(yesterday, true) + countNew(yesterday, false)),
    todayMemberSaleRate: rate(todaySums.memberBills, todaySums.bills),
    todayMemberSaleAmoutRate: rate(todaySums.memberAmount, todaySums.amount),
    monthNewMemberCompletionRate: rate(countNew(thisMonth(), true), memberTarget),
    monthDefeatRate: rate(colleagues.filter(([, other]) => other.amount < monthSums.amount).length, colleagues.length),
  }
}

export function monthOverview(request: Request) {
  const { guide, shops, sums } = guideAndShops(request)
  const [monthSums, sumsBefore] = [sums(thisMonth()), sums(earlier(thisMonth(), { months: 1 }))]
  const [members, membersBefore] = [thisMonth(), earlier(thisMonth(), { months: 1 })].map((span) =>
    countNewCustomers(request.world, guide.id, span, true),
  )
  const profile = profileOf(request.world, guide.id)
  return {
    nickName: guide.employeeName,
    wxAvatar: '',
    remark: profile.remark,
    saleAmount: yuan(monthSums.amount),
    billCount: monthSums.bills,
    performanceCompletionRate: rate(monthSums.amount, saleTargetOf(request.world, shops, guide.id)),
    billCountIncreaseRate: change(monthSums.bills, sumsBefore.bills),
    newMemberQty: members,
    newMemberCompletionRate: rate(members, memberTarget),
    newMemberIncreaseRate: change(members, membersBefore),
  }
}

/** One figure over time: sales or new customers, compared with the period before. */
export const indicator = (kind: 'bills' | 'amount' | 'fans' | 'members') => (request: Request) => {
  const { guide, shops } = guideAndShops(request)
  const currentDay = dayOf(Date.now())
  const yearAgo = currentDay - 364
  const byDay =
    kind === 'bills' || kind === 'amount'
      ? sumsBy(request.world, { shops, ...days(yearAgo, currentDay), clerkId: guide.id }, ({ at }) => dayOf(at))
      : undefined
  const value = (first: number, last: number) => {
    if (!byDay) return countNewCustomers(request.world, guide.id, days(first, last), kind === 'members')
    let sum = 0
    for (let day = first; day <= last; day++) sum += byDay.get(day)?.[kind as 'bills' | 'amount'] ?? 0
    return kind === 'amount' ? yuan(sum) : sum
  }
  const { year, month, date, weekday } = dateOf(currentDay)
  const monday = currentDay - ((weekday + 6) % 7)
  const [monthStart, lastMonthStart] = [dayAt(year, month, 1), dayAt(year, month - 1, 1)]
  const difference = (one: number, other: number) => Math.round((one - other) * 100) / 100
  const lastDays = (count: number) =>
    Array.from({ length: count }, (_, ago) => ({
      monthDay: `${dateOf(currentDay - ago).month}.${dateOf(currentDay - ago).date}`,
      data: value(currentDay - ago, currentDay - ago),
    }))
  return {
    day: value(currentDay, currentDay),
    moreThanYesterday: difference(value(currentDay, currentDay), value(currentDay - 1, currentDay - 1)),
    week: value(monday, currentDay),
    moreThanLastWeek: difference(value(monday, currentDay), value(monday - 7, currentDay - 7)),
    month: value(monthStart, currentDay),
    moreThanLastMonth: difference(
      value(monthStart, currentDay),
      value(lastMonthStart, Math.min(lastMonthStart + date, monthStart) - 1),
    ),
    total: value(yearAgo, currentDay),
    nearSevenDays: lastDays(7),
    nearThirtyDays: lastDays(30),
  }
}

/** A month's figures of one of the guide's shops. */
export function monthDetail(request: Request) {
  const { guide, shops, sums } = guideAndShops(request)
  const { world } = request
  const shop = shops.find(({ id }) => id === Number(request.input.shopId)) ?? refuse('您不在这家店铺工作')
  const monthSums = byClerk(world, [shop], thisMonth()).get(guide.id) ?? new Sums()
  const [members, fans] = [true, false].map((isMember) => countNewCustomers(world, guide.id, thisMonth(), isMember))
  const saleTarget = saleTargetOf(world, [shop], guide.id)
  const { memberBills, memberAmount } = sums(thisMonth())
  const withCoupon = Math.round(memberBills * 0.1)
  const usedCouponCount = withCoupon + couponUses(world, guide.id, {}).length
  const rankAmong = (ids: number[]) =>
    ids.map((id) => countNewCustomers(world, id, thisMonth(), true)).filter((other) => other > members).length + 1
  const colleagues = [...byClerk(world, [shop], thisMonth())].filter(([id]) => id !== guide.id)
  return {
    dataTime: new Date().toISOString(),
    shopName: shop.shopName,
    defeatRate: rate(colleagues.filter(([, other]) => other.amount < monthSums.amount).length, colleagues.length),
    newMemberShopRankNr: rankAmong(shop.clerks.map(({ id }) => id)),
    newMemberGeneralRankNr: rankAmong(branches(world).flatMap(({ clerks }) => clerks.map(({ id }) => id))),
    saleTarget: yuan(saleTarget),
    saleAmount: yuan(monthSums.amount),
    saleCompletionRate: rate(monthSums.amount, saleTarget),
    memberTarget,
    newMemberQty: members,
    newMemberCompletionRate: rate(members, memberTarget),
    fanTarget: memberTarget,
    newFanQty: fans,
    newFanCompletionRate: rate(fans, memberTarget),
    newMemberFanChgRate: rate(members, members + fans),
    couponReceivedQty: 18,
    couponUsageQty: usedCouponCount,
    couponAccumulateReceivedQty: 86,
    couponAccumulateUsageQty: 31 + usedCouponCount,
    couponAccumulateUsageRatio: rate(31 + usedCouponCount, 86),
    couponSaleAmount: yuan(withCoupon && (memberAmount * withCoupon) / memberBills),
  }
}

/** What guides have written about themselves. */
export const profileOf = (world: World, employeeId: number) => {
  const profilesByGuide = world.keep('guideProfiles', () => new Map<number, { remark: string }>())
  if (!profilesByGuide.has(employeeId)) profilesByGuide.set(employeeId, { remark: '' })
  return profilesByGuide.get(employeeId)!
}

function spanOf(kind: string, dateTime: string): Span {
  const currentDay = dayOf(Date.now())
  if (kind === 'All') return days(Math.max(firstBookDay(), dayAt(dateOf(currentDay).year, 1, 1)), currentDay)
  const [year, month, date] = dateTime.split('-').map(Number)
  const first = dayAt(year, month, date)
  if (kind === 'LastWeek') return days(first, first + 6)
  return kind === 'ThisMonth' ? days(first, dayAt(year, month, lastDate(year, month))) : days(first, first)
}

/** The people or shops that are ranked, with the field for their names. */
function rivals(world: World, { searchType, shopId, opAreaId }: Request['input']): [shops: Branch[], field: string] {
  const shops = branches(world).filter(({ isOnline }) => !isOnline)
  if (searchType === 'Shop') return [shops.filter(({ id }) => id === Number(shopId)), 'shopRankNr']
  if (searchType === 'Ou') return [shops.filter(({ ouId }) => ouId === 311), 'ouRankNr1']
  if (searchType === 'General') return [shops, 'generalRankNr']
  return [
    shops.filter(({ areaId, theatreId }) => [areaId, theatreId].includes(Number(opAreaId))),
    `opAreaRankNr${String(searchType).slice(-1)}`,
  ]
}

/** A ranking by new fans, sales or new members. */
export const ranking = (kind: 'fans' | 'sale' | 'member') => (request: Request) => {
  const { world, input } = request
  const guide = guideOf(request)
  const span = spanOf(input.searchDateType, String(input.dateTime ?? ''))
  const [shops, field] = rivals(world, input)
  const sums = kind === 'sale' ? byClerk(world, shops, span) : undefined
  const scoreOf = (id: number) =>
    sums ? yuan(sums.get(id)?.amount ?? 0) : countNewCustomers(world, id, span, kind === 'member')
  const clerks = new Map(
    shops.flatMap((shop) =>
      shop.clerks.map(({ id, employeeName }) => [id, { id, employeeName, shopName: shop.shopName }] as const),
    ),
  )
  const rows = [...clerks.values()]
    .map((clerk) => ({ ...clerk, wxAvatar: '', score: scoreOf(clerk.id) }))
    .sort((one, other) => other.score - one.score)
    .map((row, index) => ({ ...row, [field]: index + 1 }))
  const skip = Number(input.skipCount)
  return {
    totalCount: rows.length,
    data: rows.slice(skip, skip + Number(input.maxResultCount)),
    guiderData: rows.find(({ id }) => id === guide.id) ?? { score: 0, [field]: 0 },
  }
}

export const opAreas = () =>
  areas
    .filter(({ id }) => [11, 1].includes(id))
    .sort((one, other) => other.id - one.id)
    .map(({ id, name, parentId }) => ({ id, areaName: name, levelNo: parentId ? 2 : 1 }))
