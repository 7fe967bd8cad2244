import type { Bill } from '../../engine/kind'
import { goodsOf, total } from '../../engine/views'
import type { Fields } from '../../service'
import type { World } from '../../world'
import { addLine } from './lines'
import { shownPrices } from './prices'

/** These colours and sizes of a product, with what the bill has of each. */
export function gridOf(world: World, bill: Bill, skus: { skuId: number; productName: string; productCode: string }[]) {
  // Sizes that the bill doesn't have yet get the price of a new line.
  const copy = structuredClone(bill)
  const rows = skus.map(({ skuId }) => {
    // A SKU has one line for each batch, and its cell shows the pieces of all of them.
    const known = copy.lines.filter((line) => line.skuId === skuId)
    const lines = known.length ? known : [addLine(world, copy, { skuId })]
    const [line] = lines
    const { barCode, colorName, size, productId } = goodsOf(world, line)
    return {
      skuId,
      barCode,
      colorName,
      sizeName: size,
      productId,
      batchNo: lines.length > 1 ? '' : line.batchNo,
      ...shownPrices(copy, line),
      qty: total(lines, 'qty'),
      settlementAmount: total(
        lines.map((own) => shownPrices(copy, own)),
        'settlementAmount',
      ),
      productUniqueCodes: lines.flatMap(({ codes }) => codes.map((code: Fields) => code.productUniqueCode)),
    }
  })
  const colours = [...new Set(rows.map((row) => row.colorName))]
  return {
    productName: skus[0]?.productName,
    productCode: skus[0]?.productCode,
    sum: total(rows, 'qty'),
    total: total(rows, 'settlementAmount'),
    colorDetail: colours.map((colorName) => ({
      colorName,
      sizeDetail: rows.filter((row) => row.colorName === colorName),
    })),
  }
}
