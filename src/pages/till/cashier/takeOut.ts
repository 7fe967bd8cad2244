import type { Translate } from '@/api'
import { toast } from '@/platform'
import { removeLine } from '@/pos/cart'
import { cart, sale, type CartLine, type Employee } from '@/pos/sale'

const isMade = ({ placedQty, packageProductCollectionList = [] }: CartLine) =>
  [{ placedQty }, ...packageProductCollectionList].some((part) => part.placedQty)

/** Takes a line out of the cart. Of an order from hold it says what becomes of the rest, which a table may still owe. */
export function takeOut(line: CartLine, salespersons: Employee[], t: Translate) {
  const wasOnHold = !!sale.sdPosCacheorder
  removeLine(line, salespersons)
  if (!wasOnHold || cart().some(({ lineId }) => lineId === line.lineId)) return
  if (!cart().length) toast(t('isBackOnHold', '已放回挂单。要换商品，请先加新的，再删旧的'))
  else if (isMade(line)) toast(t('placedGoodsAreGone', '已下单的商品，结算后不再挂单。分开付款请整单结算，每人付一笔'))
}
