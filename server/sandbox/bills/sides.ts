import { hasBatches, needsCodes } from '../engine/codes'
import type { Bill, BillKind, Line } from '../engine/kind'
import { among, type Rule } from '../engine/list'
import type { Move } from '../engine/moves'
import { refuse } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { stocks } from '../world/stocks'

/** What every bill between two warehouses must name. */
export function checkSides({ outOuId, outStockId, inOuId, inStockId }: Bill, world: World) {
  if (!Number(outOuId)) refuse('请选择调出组织!')
  if (!Number(outStockId)) refuse('请选择调出仓库!')
  if (!Number(inOuId)) refuse('请选择调入组织!')
  if (!Number(inStockId)) refuse('请选择调入仓库!')
  if (Number(outStockId) === Number(inStockId)) refuse('调出仓库与调入仓库不能相同')
  const known = new Set(stocks(world).map((stock) => stock.id))
  if (![outStockId, inStockId].every((id) => known.has(Number(id)))) refuse('仓库不存在')
}

/** The filters that all lists of bills between warehouses have. */
export const sideRules = (world: World): Record<string, Rule<Bill>> => ({
  outOuId: among('outOuId'),
  outStockId: among('outStockId'),
  inOuId: among('inOuId'),
  inStockId: among('inStockId'),
  customersupplierId: (bill, customer) =>
    stocks(world).some(
      (stock) =>
        stock.customerSupplierId === Number(customer) &&
        [bill.outStockId, bill.inStockId].map(Number).includes(stock.id),
    ),
})

/** The fields of a line that say what moves. */
interface Counted {
  qty: string
  codes: string
  batchOf: (line: Line) => string
}

/** The moves of the lines in one warehouse: `sign` is 1 for coming in, -1 for going out. */
export const movesOf = (lines: Line[], stockId: unknown, sign: 1 | -1, { qty, codes, batchOf }: Counted): Move[] =>
  lines
    .filter((line) => line[qty] > 0)
    .map((line) => ({
      stockId: Number(stockId),
      skuId: line.skuId,
      batchNo: batchOf(line),
      qty: sign * line[qty],
      codes: (line[codes] ?? []).map((code: { productUniqueCode: string }) => code.productUniqueCode),
    }))

export function checkQuantity(lines: Line[], qty: string) {
  if (!lines.some((line) => line[qty] > 0)) refuse('整单商品数量为0，请调整！')
}

/** Whether the pieces of a SKU are only counted by scanning their codes. */
export const isCoded = (world: World, kind: Pick<BillKind, 'moves'>, { skuId }: Pick<Line, 'skuId'>) =>
  !!kind.moves && needsCodes(world, skuId)

/** Refuses a bill that moves nothing, or that doesn't name the codes or batches of its goods. */
export function checkDetails(lines: Line[], world: World, { qty, codes, batchOf }: Counted) {
  checkQuantity(lines, qty)
  for (const line of lines.filter((other) => other[qty] > 0)) {
    const sku = catalogue(world).sku(line.skuId)
    if (needsCodes(world, line.skuId) && (line[codes]?.length ?? 0) !== line[qty])
      refuse(`条码 ${sku.barcode} 启用了唯一码，请扫描每件的唯一码`)
    if (hasBatches(world, line.skuId) && !batchOf(line)) refuse(`条码 ${sku.barcode} 启用了批次，请选择批次`)
  }
}
