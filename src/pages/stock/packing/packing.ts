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
  /** 3: no more boxes can be made. */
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

/** How boxes get their codes: the back end numbers a new one (2), or the user scans a label. */
export const automatic = 2

export const piecesIn = (lines: BoxLine[]) => lines.reduce((sum, line) => FLOAT_CALC.add(sum, line.pickUpQty), 0)

/** The contents of a box, as one text to compare. */
export const contentsOf = (lines: BoxLine[]) =>
  lines
    .map(({ skuId, pickUpQty }) => `${skuId}:${pickUpQty}`)
    .sort()
    .join()

/** Whether each piece has a code of its own. */
export const haveAllCodes = (lines: BoxLine[]) =>
  lines.every(({ pickUpQty, productUniqueCodes }) => productUniqueCodes?.length === pickUpQty)
const codesIn = (lines: BoxLine[]) => lines.flatMap(({ productUniqueCodes }) => productUniqueCodes ?? []).sort()
export const haveSameCodes = (one: BoxLine[], other: BoxLine[]) => codesIn(one).join() === codesIn(other).join()

/** The packed pieces of a line's goods, in all boxes. */
export const packedOf = ({ allPickUpQtyNotThis, pickUpQty }: BoxLine) => FLOAT_CALC.add(allPickUpQtyNotThis, pickUpQty)
/** The order wants one more piece of a line. */
export const needsPiece = (line: BoxLine) => packedOf(line) + 1 <= line.qty

export const newLine = (line: OrderLine, boxCode: string): BoxLine => ({
  ...line,
  boxCode,
  pickUpQty: 0,
  allPickUpQtyNotThis: line.pickUpQty,
})

/** The lines with one piece more, or one fewer. A line without pieces is removed. `code` is the piece's own. */
export function withPiece(lines: BoxLine[], line: BoxLine, change: 1 | -1, code = ''): BoxLine[] {
  const codes = line.productUniqueCodes?.filter((other) => other !== code) ?? []
  const changedLine = {
    ...line,
    pickUpQty: FLOAT_CALC.add(line.pickUpQty, change),
    ...(code && { productUniqueCodes: change > 0 ? [...codes, code] : codes }),
  }
  const others = lines.filter(({ skuId }) => skuId !== line.skuId)
  // The line that was changed last stands on top, since the clerk looks for its count.
  return changedLine.pickUpQty > 0 ? [changedLine, ...others] : others
}

export type Completion = 'nothing' | 'tooMany' | 'tooFew' | 'askTooFew' | 'ask'

/** Whether an order can be completed, and what is asked first. `KC0062` "1" lets it go with goods missing. */
export function completionOf({ pickUpQty, qty }: Pick<PickUpOrder, 'pickUpQty' | 'qty'>, KC0062?: string): Completion {
  if (!pickUpQty) return 'nothing'
  if (pickUpQty > qty) return 'tooMany'
  if (pickUpQty < qty) return KC0062 === '1' ? 'askTooFew' : 'tooFew'
  return 'ask'
}
