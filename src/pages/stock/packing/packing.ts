import { FLOAT_CALC } from '@/common'
import type { PackedCodes } from './assumed'

export interface PickUpOrder {
  id: number
  billCode: string
  ouId: number
  /** The organisation in which goods are looked up. */
  outOuId: number
  qty: number
  /** The pieces in boxes, the open one included. */
  pickUpQty: number
  boxQty: number
  /** At 3 no box is made any more. */
  pickUpStatus: number
  isBusinessError?: boolean
  businessErrorMes?: string
}

export interface Box {
  id: number
  boxCode: string
  /** 2 is sealed. */
  sealedBoxStatus: number
}
export const isSealed = (box?: Box) => box?.sealedBoxStatus === 2

/** Goods of the order. */
export interface OrderLine {
  skuId: number
  skuCode: string
  barcode: string
  productId: number
  productCode: string
  productName: string
  spec?: string
  unit?: string
  categoryName?: string
  brandName?: string
  qty: number
  /** The pieces in boxes. */
  pickUpQty: number
}

/** The same goods in one box: `pickUpQty` is what it holds, `allPickUpQtyNotThis` what the others do. */
export interface BoxLine extends OrderLine, PackedCodes {
  boxCode: string
  allPickUpQtyNotThis: number
}

/** Where a box comes from: the back end numbers a new one, or somebody reads its code. */
export const automatic = 2

export const piecesIn = (lines: BoxLine[]) => lines.reduce((sum, line) => FLOAT_CALC.add(sum, line.pickUpQty), 0)

/** The contents of a box, as one text to compare. */
export const contentsOf = (lines: BoxLine[]) =>
  lines
    .map(({ skuId, pickUpQty }) => `${skuId}:${pickUpQty}`)
    .sort()
    .join()

/** Each piece has a code of its own, which tells it from all others. */
export const areNamed = (lines: BoxLine[]) =>
  lines.every(({ pickUpQty, productUniqueCodes }) => productUniqueCodes?.length === pickUpQty)
const codesIn = (lines: BoxLine[]) => lines.flatMap(({ productUniqueCodes }) => productUniqueCodes ?? []).sort()
export const haveSameCodes = (one: BoxLine[], other: BoxLine[]) => codesIn(one).join() === codesIn(other).join()

/** The packed pieces of a line's goods, in all boxes. */
export const packedOf = ({ allPickUpQtyNotThis, pickUpQty }: BoxLine) => FLOAT_CALC.add(allPickUpQtyNotThis, pickUpQty)
/** The order wants one more piece of a line. */
export const hasRoom = (line: BoxLine) => packedOf(line) + 1 <= line.qty

export const newLine = (line: OrderLine, boxCode: string): BoxLine => ({
  ...line,
  boxCode,
  pickUpQty: 0,
  allPickUpQtyNotThis: line.pickUpQty,
})

/** The lines with one piece more, or one fewer; without its last piece a line goes. `code` is the piece's own. */
export function withPiece(lines: BoxLine[], line: BoxLine, change: 1 | -1, code = ''): BoxLine[] {
  const codes = line.productUniqueCodes?.filter((other) => other !== code) ?? []
  const changed = {
    ...line,
    pickUpQty: FLOAT_CALC.add(line.pickUpQty, change),
    ...(code && { productUniqueCodes: change > 0 ? [...codes, code] : codes }),
  }
  const others = lines.filter(({ skuId }) => skuId !== line.skuId)
  // The last one touched stands on top: its count is what one looks for.
  return changed.pickUpQty > 0 ? [changed, ...others] : others
}

export type Completion = 'nothing' | 'tooMany' | 'tooFew' | 'askTooFew' | 'ask'

/** Whether an order can be completed, and what is asked first. `KC0062` "1" lets it go with goods missing. */
export function completionOf({ pickUpQty, qty }: Pick<PickUpOrder, 'pickUpQty' | 'qty'>, KC0062?: string): Completion {
  if (!pickUpQty) return 'nothing'
  if (pickUpQty > qty) return 'tooMany'
  if (pickUpQty < qty) return KC0062 === '1' ? 'askTooFew' : 'tooFew'
  return 'ask'
}
