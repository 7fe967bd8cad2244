import type { ScanQuestion, ScanVerdict } from '../keys'

/** What is still open of each SKU on the bill that this one follows. */
export interface OpenQuantity {
  skuId: number
  qty: number
}

interface Follows {
  anyGoods?: boolean
  anyQuantity?: boolean
  /** What too many pieces are told. */
  excess: (skuCode: string) => string
}

/** May this quantity be scanned? A SKU may stand on the source in several lines. */
export function sourceVerdict(
  { skuId, skuCode, newQty }: ScanQuestion,
  open: OpenQuantity[],
  { anyGoods, anyQuantity, excess }: Follows,
): ScanVerdict {
  const rows = open.filter((row) => row.skuId === skuId)
  if (!rows.length) return anyGoods ? {} : { isSuccess: false, failedMsg: `来源单不存在SKU: ${skuCode}` }
  const recordableQty = rows.reduce((sum, row) => sum + row.qty, 0) - newQty
  return recordableQty < 0 && !anyQuantity ? { isSuccess: false, failedMsg: excess(skuCode) } : { recordableQty }
}
