import { FLOAT_CALC } from './floatCalc'

export const { add, subtract, multiply } = FLOAT_CALC

/** The till's rules need infinity for a zero divisor, where FLOAT_CALC gives 0. */
export const divide = (a: number, b: number) => (Number(b) === 0 ? a / b : FLOAT_CALC.divide(a, b))
