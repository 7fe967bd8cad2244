import { subtract } from '@/common/posArithmetic'
import type { CartLine } from '../sale/sale'

/**
 * Begins a wish that was changed after the kitchen got its ticket, and says for how many dishes: these aren't made again, all
 * others are.
 */
const changedMark = /^改([\d.]*)(?:,|$)/

/** A wish without its mark, as the dish has it once the kitchen knows of the change. */
export const withoutMark = (wish: string) => wish.replace(changedMark, '')

/** A wish that was changed for so many dishes. For none it has no mark. */
export const withMark = (wish: string, changedQty: number) =>
  [changedQty && `改${changedQty}`, withoutMark(wish)].filter(Boolean).join()

/** How many dishes of a line have a changed wish: all of them if its mark has no number. */
export function changedQtyOf({ productProperty, qty }: Pick<CartLine, 'productProperty' | 'qty'>) {
  const mark = changedMark.exec(productProperty)
  return mark ? Number(mark[1] || Math.abs(qty)) : 0
}

/** What belongs to single pieces of a line, divided among its parts: each code and each dish that is made goes to one of them. */
export function sharesOf(line: CartLine, quantities: number[]) {
  let [codeIndex, placedQty, changedQty] = [0, line.placedQty ?? 0, changedQtyOf(line)]
  return quantities.map(Math.abs).map((qty) => {
    const [placed, changed] = [Math.min(placedQty, qty), Math.min(changedQty, qty)]
    placedQty = subtract(placedQty, placed)
    changedQty = subtract(changedQty, changed)
    return {
      sdPosOrderUniqueDto: line.sdPosOrderUniqueDto.slice(codeIndex, (codeIndex += qty)),
      placedQty: placed,
      productProperty: withMark(line.productProperty, changed),
    }
  })
}
