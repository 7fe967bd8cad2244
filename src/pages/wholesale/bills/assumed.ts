/* What no contract names yet. The sandbox does it as it is written here; with a real back end it has to be agreed on. */

/**
 * Each service knows which bills, and which of their lines, its own can be made of. One without these calls has them looked up in the
 * list of the source: then the lines of its 25 newest bills are offered, unless one is named. Those of returns have to say what is left
 * of them, as `surplusQty`: else a return is found only by 流转退货入库单 on its own page.
 */
export const assumedCalls = { sources: 'GetSourceList', sourceLines: 'GetSourceDtlList' }

/*
 * `canDeliveryQty` of an outbound line is the most that the line may hold, with its own pieces. If it's what may still come on top,
 * a bill that is half counted takes no more: then `scanned.ts` has to add the line's pieces.
 */

/*
 * The lines of an outbound bill tell the codes of their pieces. Else one that is counted in several goes takes the codes of later pieces
 * without growing, and more leave than are on the bill: then its codes have to be asked for (`uncoded` in `scanned.ts`).
 */

/**
 * The answer of `Price/GetNewRetailAndWholePrice` for a SKU, in the bill's currency. Without these names no goods have a
 * price, and none can be entered.
 *
 * `wholePrice` is that of the unit in which the line counts, though the question names none. Else ten cartons are sold at the price
 * of ten bottles: then `newLines.ts` has to ask with `isUnitEnabled`, `basicUnit` and `salesUnit`, as the store terminal does.
 */
export interface SalePrice {
  skuId: number
  wholePrice?: number
  retailPrice?: number
}
