/* What no contract names yet. The sandbox does it as it is written here; with a real back end it has to be agreed on. */

/** Each service knows which bills, and which of their lines, its own can be made of. */
export const assumedCalls = { sources: 'GetSourceList', sourceLines: 'GetSourceDtlList' }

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
