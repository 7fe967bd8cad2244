import { AMONTDECIMAL } from '@/common'
import { divide, multiply } from '@/common/posArithmetic'
import type { Currency } from '../sale/payment'

const up = (amount: number) => AMONTDECIMAL(amount, 2, 1)
const nearest = (amount: number) => Number(AMONTDECIMAL(amount, 2))

/** The amount due in a currency, rounded up, so that it is never worth less. */
export function inCurrency(base: number, { fixExrateValue: rate = 1, exrateModeValue: mode = '*' }: Currency) {
  const amount = up(mode === '*' ? Math.abs(base) / rate : Math.abs(base) * rate)
  return base < 0 ? -amount : amount
}

/** The part of the amount due that money in a currency pays. All that is due in the currency settles all of it. */
export function inBase(amount: number, due: number, currency: Currency) {
  const { fixExrateValue: rate = 1, exrateModeValue: mode = '*' } = currency
  if (rate === 1) return nearest(amount)
  if (amount === inCurrency(due, currency)) return up(due)
  return up(mode === '*' ? multiply(amount, rate) : divide(amount, rate))
}
