import { billOfType, kindWith } from '../../bills/kinds'
import { progressOf } from '../../bills/progress'
import { conditionsOf } from '../../masterData/goodsConditions'
import type { Line } from '../../engine/kind'
import { codesOf } from '../../engine/lines'
import { ownBillWithCode } from '../../engine/ownership'
import { stock } from '../../engine/stock'
import { goodsOf } from '../../engine/views'
import { refuse, service, type Request } from '../../service'
import { catalogue } from '../../world/catalogue'

/** The safety stock of these products in each warehouse. */
const safetyStock: Record<string, number> = { 牛皮腰带: 5 }

/** The lines of a bill that a rule refuses, as the tips page shows them. */
function heldBack(request: Request, isHeld: (line: Line & { qty: number }, stockId: number) => boolean) {
  const { input, world } = request
  const { kind, bill } = billOfType(request, input.billType, input.id)
  const lines = bill.lines.map((line) => ({ ...line, qty: Number(line[kind.lines.qty] ?? 0) }))
  return lines
    .filter((line) => isHeld(line, Number(bill.outStockId)))
    .map((line) => ({ ...goodsOf(world, line), id: line.id, qty: line.qty }))
}

export default service(['ShopTools'], {
  SafetyInvCheck: (request) =>
    heldBack(request, ({ skuId, qty }, stockId) => {
      const safetyQty = safetyStock[catalogue(request.world).sku(skuId).productName]
      return !!safetyQty && stock(request.world).qty(stockId, skuId) - qty < safetyQty
    }),
  /** Goods that are no longer sold and services can't be transferred. */
  ProhibitProdictCheck: (request) =>
    heldBack(request, ({ skuId }) => {
      const { status, serviceProductEnabled } = catalogue(request.world).sku(skuId)
      return !status || serviceProductEnabled
    }),
  CheckBillDetailZeroQty(request) {
    const { input, world } = request
    const { kind, bill } = billOfType(request, input.billType, input.dataId)
    const emptyLines = bill.lines.filter((line) => !line[kind.lines.qty])
    return {
      isAllZero: emptyLines.length === bill.lines.length,
      idList: emptyLines.map((line) => line.id),
      barcodes: emptyLines.map((line) => goodsOf(world, line).barcode),
    }
  },

  /** What is left of a bill's source. The source of a transfer is its request, and that of a receipt what was sent. */
  SbillDateQuery(request) {
    const { input, world } = request
    const kind = kindWith('billType', input.billType)
    const openRows =
      Number(input.billType) === 12
        ? ownBillWithCode(request, kind, input.billCode).lines.map((line) => ({
            skuId: line.skuId,
            qty: (line.outQty ?? 0) - (line.inQty ?? 0),
          }))
        : progressOf(world, ownBillWithCode(request, kind.source!(), input.billCode), kind).map(
            ({ skuId, reqQty, outQty }) => ({
              skuId,
              qty: Math.max(reqQty - outQty, 0),
            }),
          )
    return openRows.map((row) => ({ ...goodsOf(world, row), ...row }))
  },
  /** The unique codes on a bill. */
  billDateQuery(request) {
    const kind = kindWith('billType', request.input.billType)
    const { lines: lineRules } = kind
    const skuIds = new Set((request.input.skuIds ?? []).map(Number))
    const matchingLines = ownBillWithCode(request, kind, request.input.billCode).lines.filter((line) =>
      skuIds.has(line.skuId),
    )
    return matchingLines.flatMap((line) =>
      codesOf(line, lineRules).map((code) => ({ skuId: line.skuId, uniqueCode: code.productUniqueCode })),
    )
  },

  /** Whether a SKU fits the conditions of a stocktaking order. */
  CheckSkuIdByFilters: ({ input, world }) => conditionsOf(input.productFilterJson)(catalogue(world).sku(input.skuId)),

  /** Refuses shops of other organisations. */
  GetSysSD0086({ input, world }) {
    const shop = world.shops.find((other) => other.id === Number(input.shopId)) ?? refuse('店铺不存在')
    if (shop.memberOuId !== Number(input.ouId)) refuse(`${shop.shopName}不能在该业务组织开单`)
    return true
  },
})
