import { FLOAT_CALC, serverTime } from '@/common'

/** An article in the supply stock: one row for each storage place. */
export interface Line {
  key: string
  prodcutName: string
  barCode: string
  image?: string
  skuId: number
  productId?: number
  storageLocationId?: number
  /** The quantity in stock. */
  most: number
  qty: number
  checked: boolean
  retailPrice?: number
}

interface Return {
  ouId: number
  ouStockId: number
  returnStockId: number
  lines: Line[]
}
/** The transfer that returns the goods: one line for each SKU, with its storage places. */
export function returnBody({ ouId, ouStockId, returnStockId, lines }: Return, now = serverTime()) {
  const skus = [...new Set(lines.map(({ skuId }) => skuId))]
  return {
    outdate: now,
    indate: now,
    outOuId: ouId,
    inOuId: ouId,
    outStockId: ouStockId,
    inStockId: returnStockId,
    remark: '退仓生成调拨单据',
    inoutDtlCreatList: skus.map((skuId) => {
      const skuLines = lines.filter((line) => line.skuId === skuId)
      const [{ productId, retailPrice }] = skuLines
      const qty = skuLines.reduce((sum, line) => FLOAT_CALC.add(sum, line.qty), 0)
      const amount = retailPrice === undefined ? undefined : FLOAT_CALC.multiply(qty, retailPrice)
      return { skuId, productId, retailPrice, outQty: qty, inQty: qty, outAmount: amount, inAmount: amount }
    }),
    locationDtlList: lines.map(({ storageLocationId: locationId, skuId, qty: inQty }) => ({
      locationId,
      skuId,
      inQty,
    })),
  }
}
