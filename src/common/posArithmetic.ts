import { FLOAT_CALC } from './floatCalc'

/** The till's names for sum, difference and product. */
export const { add, subtract: reduce, multiply: ride } = FLOAT_CALC

/** The till's quotient: a zero divisor gives infinity, where FLOAT_CALC gives 0. */
export const except = (a: number, b: number) => (Number(b) === 0 ? a / b : FLOAT_CALC.divide(a, b))
