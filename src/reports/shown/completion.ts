import { AMONTDECIMAL, FLOAT_CALC } from '@/common'

/** How much of a target is reached, in percent with two decimals; 0 without a target. */
export const completion = (amount: number, target: number) =>
  FLOAT_CALC.multiply(AMONTDECIMAL(FLOAT_CALC.divide(amount, AMONTDECIMAL(target)), 4), 100)
