import type { World } from '../world'
import { dateOf, dayAt, lastDate } from '../world/clock'
import { expectedBills } from './sales'
import type { Branch } from '../world/branches'
import type { Sums } from './sums'

/** A little more than a usual bill, in cents. */
const targetPerBill = 50_000
const thousand = 100_000

export interface TargetKind {
  /** The number in finance. Kinds that the retailer has added have a type of their own. */
  id: number
  typeId?: number
  name: string
  /** The kind's part of the sales target, unless a target was saved for it. */
  share: number
  /** The value that is compared with the target: cents, or hundredths of pieces and people. */
  reached: (sums: Sums) => number
}

/** The kinds of targets. */
export const targetKinds: TargetKind[] = [
  { id: 1, name: '销售目标', share: 1, reached: ({ amount }) => amount },
  { id: 2, name: '会员销售目标', share: 0.45, reached: ({ memberAmount }) => memberAmount },
  { id: 3, name: '新会员销售目标', share: 0.12, reached: ({ newMemberAmount }) => newMemberAmount },
  {
    id: 4,
    name: '会员复购目标',
    share: 0.33,
    reached: ({ memberAmount, newMemberAmount }) => memberAmount - newMemberAmount,
  },
  { id: 12, name: '销售件数目标', share: 1 / 300, reached: ({ qty }) => qty * 100 },
  { id: 901, typeId: 1, name: '连单冲刺', share: 1 / 1200, reached: ({ severalBills }) => severalBills * 100 },
]

export interface MonthOfTarget {
  shop: Branch
  year: number
  /** 1 to 12. */
  month: number
  /** The kind of target; 1 if missing. */
  kind?: number
  /** If it is missing, the target is for the whole shop. */
  clerkId?: number
}

/**
 * The targets of each day of a month, in hundredths. All reports read this table, which holds saved targets and those
 * that were already calculated.
 */
const table = (world: Pick<World, 'keep'>) =>
  world.keep('targets', () => ({ set: new Map<string, number[]>(), known: new Map<string, number[]>() }))
const keyOf = ({ shop, year, month, kind = 1, clerkId = 0 }: MonthOfTarget) =>
  [shop.id, year, month, kind, clerkId].join('/')

/** Splits a sum so that rounding loses nothing: evenly, or with more for the first parts. */
const splitSum = (sum: number, parts: number, shareUpTo = (upTo: number) => upTo) =>
  Array.from(
    { length: parts },
    (_, index) => Math.round(sum * shareUpTo((index + 1) / parts)) - Math.round(sum * shareUpTo(index / parts)),
  )

function usualTargets(world: Pick<World, 'keep'>, targetMonth: MonthOfTarget): number[] {
  const { shop, year, month, kind = 1, clerkId = 0 } = targetMonth
  // The first clerks of a shop sell the most, and get more of its target.
  if (clerkId) {
    const place = shop.clerks.findIndex(({ id }) => id === clerkId)
    return targetDays(world, { ...targetMonth, clerkId: 0 }).map(
      (day) => splitSum(day, shop.clerks.length, Math.sqrt)[place] ?? 0,
    )
  }
  if (kind !== 1) {
    const share = targetKinds.find(({ id }) => id === kind)?.share ?? 0
    // Targets of pieces and people are whole numbers.
    const whole = (sum: number) => Math.round((sum * share) / 100) * 100
    let upTo = 0
    return targetDays(world, { ...targetMonth, kind: 1 }).map((day) => -whole(upTo) + whole((upTo += day)))
  }
  const length = lastDate(year, month)
  let bills = 0
  for (let date = 1; date <= length; date++) bills += expectedBills(shop, dayAt(year, month, date))
  return splitSum(Math.round((bills * targetPerBill) / thousand) * thousand, length)
}

/** The target of each day of a month. */
export function targetDays(world: Pick<World, 'keep'>, targetMonth: MonthOfTarget): number[] {
  const { set, known } = table(world)
  const key = keyOf(targetMonth)
  const days = set.get(key) ?? known.get(key) ?? usualTargets(world, targetMonth)
  known.set(key, days)
  return days
}

/** Saves the target of each day. Targets that depend on it, such as the clerks' parts, are calculated again. */
export function setTarget(world: Pick<World, 'keep'>, targetMonth: MonthOfTarget, days: number[]) {
  const { set, known } = table(world)
  set.set(keyOf(targetMonth), days)
  known.clear()
}

const total = (days: number[]) => days.reduce((sum, day) => sum + day, 0)
export const monthlyTarget = (world: Pick<World, 'keep'>, shop: Branch, year: number, month: number) =>
  total(targetDays(world, { shop, year, month }))

/** The target of a period is the sum of its days. */
export function targetOf(
  world: Pick<World, 'keep'>,
  shops: Iterable<Branch>,
  firstDay: number,
  lastDay: number,
  kindAndClerk: Pick<MonthOfTarget, 'kind' | 'clerkId'> = {},
) {
  let sum = 0
  for (const shop of new Set(shops)) {
    for (let day = firstDay; day <= lastDay;) {
      const { year, month, date } = dateOf(day)
      const end = Math.min(lastDay, day + lastDate(year, month) - date)
      sum += total(targetDays(world, { shop, year, month, ...kindAndClerk }).slice(date - 1, date + end - day))
      day = end + 1
    }
  }
  return sum
}
