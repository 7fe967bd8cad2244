import { dateOf, dayAt, dayOf, lastDate, startOf } from '../world/clock'
import type { Sale } from '../book/sale'
import type { Branch } from '../world/branches'
import { earlier, yearBefore, type Span } from '../book/spans'
import { growth, quotient } from '../book/ratios'
import { buyers, ordersIn, type Buyer } from '../book/wholesale'
import type { World } from '../world'
import { tallyOf, type Tally } from './tally'

/** Today, this month and this year, each up to now. */
export function periods(): Record<'today' | 'month' | 'year', Span> {
  const until = Date.now()
  const today = dayOf(until)
  const { year, month } = dateOf(today)
  return {
    today: { from: startOf(today), until },
    month: { from: startOf(dayAt(year, month, 1)), until },
    year: { from: startOf(dayAt(year, 1, 1)), until },
  }
}

/** This year without today, except on 1 January, when it has no other day. */
export function yearUntilYesterday(): Span {
  const { today, year } = periods()
  return today.from === year.from ? year : { ...year, until: today.from - 1 }
}

/** The last days of the whole month and year, for which targets are set. */
export function periodEnds() {
  const today = dayOf(Date.now())
  const { year, month } = dateOf(today)
  return { today, month: dayAt(year, month, lastDate(year, month)), year: dayAt(year, 12, 31) }
}

export const percent = (part: number, whole: number) => (whole ? quotient(part * 100, whole, 1) : null)
export const grown = (now: number, before: number) => {
  const part = growth(now, before)
  return part === null ? null : Math.round(part * 1000) / 10
}
/** Converts cents to 万元. */
export const tenThousands = (cents: number) => quotient(cents, 1_000_000, 2)

export interface Measure {
  figure: (tally: Tally) => number
  /** The whole of which the figure is a part. Without it the figure is compared with the year before. */
  whole?: (tally: Tally) => number
  convert?: (value: number) => number
}
export const measures = {
  retail: { figure: ({ amount }) => amount, convert: tenThousands },
  cans: { figure: ({ coreQty }) => coreQty, whole: ({ qty }) => qty },
  newcomers: { figure: ({ coreNew }) => coreNew, whole: ({ newMembers }) => newMembers },
} satisfies Record<string, Measure>

/** The fields for today, the month and the year, each with its comparison. */
const amountFields = (figure: (span: Span) => [value: number, beside: number | null]) =>
  Object.fromEntries(
    Object.entries(periods()).flatMap(([name, span]) => {
      const [value, comparison] = figure(span)
      return [
        [`${name}Amount`, value],
        [`yoy${name[0].toUpperCase()}${name.slice(1)}Amount`, comparison],
      ]
    }),
  ) as Record<string, number | null>

/** The customers of the organisations of some shops. */
export function buyersOf(world: World, shops: Branch[]) {
  const ous = new Set(shops.map(({ ouId }) => ouId))
  return buyers(world).filter(({ ouId }) => ous.has(ouId))
}
/** What customers have ordered, as in the wholesale reports. */
export function wholesaleFigures(world: World, someBuyers: Buyer[]) {
  const sum = (span: Span) =>
    ordersIn(world, someBuyers, span)
      .flatMap(({ lines }) => lines)
      .reduce((all, { amount }) => all + amount, 0)
  return amountFields((span) => [
    tenThousands(sum(span)),
    grown(sum(span), sum({ ...span, ...earlier(span, yearBefore) })),
  ])
}

/** One figure for today, the month and the year, each with its change or its share. */
export function threeFigures(
  world: World,
  shops: Branch[],
  { figure: valueOf, whole, convert = (value) => value }: Measure,
  { only }: { only?: (sale: Sale) => boolean } = {},
) {
  return amountFields((span) => {
    const tally = tallyOf(world, { shops, only, ...span })
    const change = whole
      ? percent(valueOf(tally), whole(tally))
      : grown(valueOf(tally), valueOf(tallyOf(world, { shops, only, ...earlier(span, yearBefore) })))
    return [convert(valueOf(tally)), change]
  })
}

/** By month: the buyers, the amount of each, and the share in the whole group. */
export function contribution(world: World, shops: Branch[], group: Branch[]) {
  const { year, month } = dateOf(dayOf(Date.now()))
  return Array.from({ length: month }, (_, index) => {
    const span = {
      from: startOf(dayAt(year, index + 1, 1)),
      until: Math.min(Date.now(), startOf(dayAt(year, index + 2, 1)) - 1),
    }
    const [ownTally, groupTally] = [shops, group].map((some) => tallyOf(world, { shops: some, ...span }))
    const amountPerBuyer = ({ memberAmount, buyers }: Tally) =>
      buyers.size ? quotient(memberAmount / 100, buyers.size, 2) : null
    return {
      monthDate: `${index + 1}月`,
      vipCount: ownTally.buyers.size,
      memberContribution: amountPerBuyer(ownTally),
      averageContribution: amountPerBuyer(groupTally),
    }
  })
}
