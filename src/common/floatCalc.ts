import { Big } from 'big.js'

/** An empty text and null count as 0; other texts that are no number make the result NaN. */
type Operand = number | string | null

const Exact = Big()
// Enough decimals for a very small quotient to have all the digits that a number can hold.
Exact.DP = 40

function exactly(calculate: (a: Big, b: Big) => Big | number) {
  return (a: Operand, b: Operand): number => {
    const [x, y] = [Number(a), Number(b)]
    if (!Number.isFinite(x) || !Number.isFinite(y)) return NaN
    return Number(calculate(new Exact(x), new Exact(y)).toString())
  }
}

/** Values with up to four decimals, as money and quantities have them, are calculated as whole numbers: exact and fast. */
const scale = 10_000
const toWhole = (value: Operand) => {
  const scaled = typeof value === 'number' ? Math.round(value * scale) : NaN
  return scaled / scale === value ? scaled : NaN
}
function quickly(calculate: (a: number, b: number) => number, unit: number, otherwise: ReturnType<typeof exactly>) {
  return (a: Operand, b: Operand) => {
    const result = calculate(toWhole(a), toWhole(b))
    return Math.abs(result) <= Number.MAX_SAFE_INTEGER ? result / unit + 0 : otherwise(a, b)
  }
}

/** Arithmetic without binary rounding errors: 0.1 + 0.2 is 0.3. */
export const FLOAT_CALC = {
  add: quickly(
    (a, b) => a + b,
    scale,
    exactly((a, b) => a.plus(b)),
  ),
  subtract: quickly(
    (a, b) => a - b,
    scale,
    exactly((a, b) => a.minus(b)),
  ),
  multiply: quickly(
    (a, b) => a * b,
    scale * scale,
    exactly((a, b) => a.times(b)),
  ),
  /** 0 when either side is 0. */
  divide: exactly((a, b) => (a.eq(0) || b.eq(0) ? 0 : a.div(b))),
}
