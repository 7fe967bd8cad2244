import { AMONTDECIMAL, FLOAT_CALC } from '@/common'

const { add, subtract, multiply, divide } = FLOAT_CALC
type Typed = number | string

/** 1 the days are typed, 2 they are calculated from weights, 3 from those of a plan. */
export type Mode = 1 | 2 | 3
export interface Plan {
  tacticId: number
  tacticName: string
}
/** How a month's target is spread over its days. Each change returns a new object. */
export interface Split {
  mode: Mode
  month: Typed
  days: Typed[]
  weights: Typed[]
  plan?: Plan
}

/** Rounds up to `places` decimals; an empty text is 0. */
export const roundUp = (value: Typed, places: number) => AMONTDECIMAL(value || 0, places, 1)
export const sumOf = (values: Typed[]) => values.reduce<number>((sum, value) => add(sum, Number(value) || 0), 0)

/**
 * In proportion to the weights. Each share is rounded up, so the total is used up on or before the last day. The day on which
 * that happens gets the rest.
 */
export function shareByWeight(total: number, weights: Typed[], places: number) {
  const roundedWeights = weights.map((weight) => roundUp(weight, places))
  const weightSum = sumOf(roundedWeights)
  const amountPerWeight = weightSum ? divide(total, weightSum) : 0
  let remainingAmount = weightSum ? total : 0
  // Most days have the same weight.
  const shares = new Map<number, number>()
  for (const weight of new Set(roundedWeights)) shares.set(weight, roundUp(multiply(weight, amountPerWeight), places))
  return roundedWeights.map((weight) => {
    const share = shares.get(weight)!
    const dayShare = remainingAmount <= share ? roundUp(remainingAmount, places) : share
    remainingAmount = remainingAmount <= share ? 0 : subtract(remainingAmount, share)
    return dayShare
  })
}

/** The same amount for each day; the rest is added to the first days, unit by unit. */
export function shareEvenly(total: number, days: number, places: number) {
  const unit = Number(`1e-${places}`)
  const each = AMONTDECIMAL(divide(total, days), places, 2)
  const rest = Math.round(divide(subtract(total, multiply(each, days)), unit))
  return Array.from({ length: days }, (_, index) => (index < rest ? add(each, unit) : each))
}

const byWeight = (split: Split, places: number): Split => ({
  ...split,
  days: shareByWeight(Number(split.month) || 0, split.weights, places),
})
/** Sets the month to the total of its days. */
const byDays = (split: Split, places: number): Split => ({ ...split, month: roundUp(sumOf(split.days), places) })
const withValueAt = <T>(values: T[], index: number, value: T) =>
  values.map((old, place) => (place === index ? value : old))

/** Typed days stay, and calculated ones are updated. The field that is being typed in isn't changed. */
export const withMonth = (split: Split, month: Typed, places: number) =>
  split.mode === 1 ? { ...split, month } : byWeight({ ...split, month }, places)
export const withDay = (split: Split, index: number, value: Typed, places: number) =>
  byDays({ ...split, days: withValueAt(split.days, index, value) }, places)
export const withDays = (split: Split, valueOf: (index: number) => Typed, places: number) =>
  byDays({ ...split, days: split.days.map((_day, index) => roundUp(valueOf(index), places)) }, places)
export const withWeight = (split: Split, index: number, weight: Typed, places: number) =>
  byWeight({ ...split, weights: withValueAt(split.weights, index, weight) }, places)
export const withWeights = (split: Split, weightOf: (index: number) => Typed, places: number) =>
  byWeight({ ...split, weights: split.weights.map((_weight, index) => roundUp(weightOf(index), places)) }, places)
export const evenly = (split: Split, places: number): Split => ({
  ...split,
  days: shareEvenly(Number(split.month) || 0, split.days.length, places),
})

export function withMode(split: Split, mode: 1 | 2, places: number): Split {
  const weights = split.weights.map(() => (mode === 1 ? 0 : 1))
  return mode === 1
    ? { ...split, mode, weights, days: split.days.map(() => '') }
    : byWeight({ ...split, mode, weights }, places)
}
/** A day that the plan doesn't name keeps the weight from an earlier plan. Without an earlier plan it gets 1. */
export const withPlan = (split: Split, plan: Plan, weights: Map<number, Typed>, places: number): Split =>
  byWeight(
    {
      ...split,
      mode: 3,
      plan,
      weights: split.weights.map((weight, index) => weights.get(index + 1) ?? (split.mode === 3 ? weight : 1)),
    },
    places,
  )

export const addsUp = ({ month, days }: Split) => sumOf(days) === (Number(month) || 0)
