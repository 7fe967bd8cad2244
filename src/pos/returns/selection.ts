import type { Translate } from '@/api'
import { organisationNumber } from '../counter/parameters'
import { unearnedPieces } from '../cart/returnRules'
import type { SoldLine, SoldOrder } from './soldOrder'

export const mayGoBack = (order: SoldOrder, line: SoldLine) => order.allowRefund && line.allowRefund && line.qty > 0

/** Lines that are bound by the back end's marks; else a line goes with its gifts. */
const isMarked = ({ detailList }: SoldOrder) =>
  organisationNumber('SD0072') !== 1 || detailList.some((line) => line.giftCouponCode || Number(line.packageId) > 0)

/** Which lines go with a tapped one. */
function goesWith(order: SoldOrder, line: SoldLine): (other: SoldLine) => boolean {
  if (!isMarked(order)) return (other) => other.giftAssociation === line.giftAssociation
  if (order.allReturn) return () => true
  if (line.returnType != null) return (other) => other.returnType === line.returnType
  return (other) => other === line
}

/** Ticks a line, or takes its tick away, with all that it is bound to. A size exchange takes one line alone. */
export function checkboxChange(order: SoldOrder, line: SoldLine, isSameParagraph: boolean): SoldLine[] {
  if (!mayGoBack(order, line)) return order.detailList
  const isCheck = !line.isCheck
  if (isSameParagraph) return order.detailList.map((other) => ({ ...other, isCheck: other === line && isCheck }))
  const fits = goesWith(order, line)
  return order.detailList.map((other) => (mayGoBack(order, other) && fits(other) ? { ...other, isCheck } : other))
}

/** Why a line's quantity can't change, or nothing. */
export function fixedQtyFault(order: SoldOrder, line: SoldLine, t: Translate): string | undefined {
  if (!isMarked(order)) return undefined
  if (order.allReturn) return t('NoChangeQuantity', '整单退不允许改数量')
  const hasTwin =
    !!line.returnType && order.detailList.some((other) => other.id !== line.id && other.returnType === line.returnType)
  return line.isReturnEnabled || hasTwin ? t('UnalterableQuantity', '当前商品有捆绑性质不可改数量') : undefined
}

/** Gifts, and goods that were cheaper beside others, go back too when nothing stays that earned them. */
export function withLostGifts(order: SoldOrder): SoldLine[] {
  const lost = unearnedPieces(order.detailList)
  return order.detailList.map((line) => {
    const more = lost.get(line.seq)
    if (!more || !mayGoBack(order, line)) return line
    return { ...line, isCheck: true, qty: line.isCheck ? line.qty + more : more }
  })
}
