/* Assumptions that no contract covers. The sandbox follows them; with a real back end they have to be agreed on. */

/**
 * Each service knows from which bills and lines its own bills can be made. For one without these calls they are
 * searched for in the source's list: then the lines of its 25 newest bills are offered, unless one is named. Lines of
 * returns have to say what is left of them as `surplusQty`: otherwise a return is only found by 流转退货入库单 on its own
 * page.
 */
export const assumedCalls = { sources: 'GetSourceList', sourceLines: 'GetSourceDtlList' }

/*
 * `canDeliveryQty` of an outbound line is the most that the line may hold, including its own pieces. If it is what may
 * still be added, a half-counted bill takes no more: then `scannedPieces.ts` has to add the line's pieces.
 */

/*
 * The lines of an outbound bill include the codes of their pieces. Otherwise a bill that is counted in several sessions
 * takes the codes of later pieces without growing, and more pieces leave than are on the bill: then its codes have to
 * be requested (`uncoded` in `scannedPieces.ts`).
 */

/**
 * The answer of `Price/GetNewRetailAndWholePrice` for a SKU, in the bill's currency. Without these names no goods have a
 * price, and none can be entered.
 *
 * `wholePrice` is the price of the unit in which the line counts, though the request names none. Otherwise ten cartons
 * are sold at the price of ten bottles: then `newLines.ts` has to ask with `isUnitEnabled`, `basicUnit` and
 * `salesUnit`, as the store terminal does.
 */
export interface SalePrice {
  skuId: number
  wholePrice?: number
  retailPrice?: number
}
