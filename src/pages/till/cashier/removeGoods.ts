import type { Translate } from '@/api'
import { toast } from '@/platform'
import { removeLine, subtraction } from '@/pos/cart'
import { cart, sale, type CartLine, type Employee } from '@/pos/sale'

/** How many pieces of a line have been ordered from the kitchen; for a package, those of each part. */
const placed = ({ placedQty = 0, packageProductCollectionList: parts }: CartLine) =>
  parts?.map((part) => part.placedQty ?? 0) ?? [placedQty]

const sayUnpaid = (t: Translate) =>
  toast(t('placedGoodsAreGone', '去掉的商品不会留在挂单，也不会再收款。删错：清空商品再取单；分开付：整单分笔收款'))

/**
 * Removes a line from the cart. For an order from hold, it also says what happens to the order or to the removed goods,
 * which a table may still owe.
 */
export function takeOut(line: CartLine, salespersons: Employee[], t: Translate) {
  const wasOnHold = !!sale.sdPosCacheorder
  removeLine(line, salespersons)
  if (!wasOnHold || cart().some(({ lineId }) => lineId === line.lineId)) return
  if (!cart().length) toast(t('isBackOnHold', '已放回挂单。顾客不要了：在那里删除；换商品：先加新的，再删旧的'))
  else if (placed(line).some(Boolean)) sayUnpaid(t)
}

/**
 * Removes pieces from a line. The message about ordered food shows only when the quantity first falls below what was
 * ordered, because several taps may follow each other.
 */
export function takeOff(line: CartLine, count: number, t: Translate) {
  subtraction(line, count)
  const left = cart().find(({ lineId }) => lineId === line.lineId)?.qty ?? 0
  if (sale.sdPosCacheorder && placed(line).some((qty) => left < qty && qty <= line.qty)) sayUnpaid(t)
}
