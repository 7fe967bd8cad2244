import { untranslated, type Text, type Translate } from '@/api'
import { FLOAT_CALC } from '@/common'
import type { ScanQuestion, ScanVerdict } from '../questions/keys'

/** The pieces of a SKU that are still open on the bill that this one follows. */
export interface OpenQuantity {
  skuId: number
  qty: number
}

interface Follows {
  anyGoods?: boolean
  anyQuantity?: boolean
  /** The message for too many pieces. */
  excess: Text
  t?: Translate
}

/** May this quantity be scanned? A SKU may stand on the source in several lines. */
export function sourceVerdict(
  { skuId, skuCode, newQty }: ScanQuestion,
  openQuantities: OpenQuantity[],
  { anyGoods, anyQuantity, excess, t = untranslated }: Follows,
): ScanVerdict {
  const rows = openQuantities.filter((row) => row.skuId === skuId)
  const refusal = (text: Text) => ({ isSuccess: false, failedMsg: t(...text, skuCode) })
  if (!rows.length) return anyGoods ? {} : refusal(['notOnSource', '来源单不存在SKU: {0}'])
  const openQty = rows.reduce((sum, row) => FLOAT_CALC.add(sum, row.qty), 0)
  const recordableQty = FLOAT_CALC.subtract(openQty, newQty)
  return recordableQty < 0 && !anyQuantity ? refusal(excess) : { recordableQty }
}
