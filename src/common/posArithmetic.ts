import { FLOAT_CALC } from './floatCalc'

export const { add, subtract, multiply } = FLOAT_CALC

/** Division at the till. A zero divisor gives infinity, where FLOAT_CALC returns 0. */
export const divide = (a: number, b: number) => (Number(b) === 0 ? a / b : FLOAT_CALC.divide(a, b))

/** Older names of the same functions. New code uses those above. */
export { subtract as reduce, multiply as ride, divide as except }
