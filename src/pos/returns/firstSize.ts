import type { Translate } from '@/api'
import { subtract } from '@/common/posArithmetic'
import { unearnedPieces } from '../cart/returnRules'
import { saleTypes } from '../sale/sale'
import { askSoldOrder, readySoldOrder, type SoldOrder } from './soldOrder'

/**
 * If the returned goods had replaced another size, the gifts of the first size are on the earlier order, and have to be
 * returned there. Returns a message that names them, or nothing.
 */
export async function giftsOfFirstSize({ detailList }: SoldOrder, t: Translate): Promise<string | undefined> {
  const newSizeLine = detailList.find((line) => line.isCheck && line.qty > 0 && line.saleTypeID === saleTypes.newSize)
  const firstSizeLine = detailList.find(({ showQty, sourceBillNo }) => showQty < 0 && sourceBillNo)
  if (!newSizeLine || !firstSizeLine) return undefined
  // The first order may be too old to be found. The goods can be returned even so, also without an answer.
  const answer = await askSoldOrder(firstSizeLine.sourceBillNo!).catch(console.warn)
  if (!answer) return undefined
  const source = readySoldOrder(answer)
  // The first size counts as kept for as long as the customer has the other one.
  const keptQty = subtract(newSizeLine.showQty, newSizeLine.rejQty ?? 0)
  const lines = source.detailList.map((line) =>
    line.seq === Number(firstSizeLine.sourceSeq)
      ? { ...line, isCheck: true, qty: newSizeLine.qty, rejQty: subtract(line.rejQty ?? 0, keptQty) }
      : line,
  )
  const unearnedBySeq = unearnedPieces(lines)
  const gifts = lines
    .filter(({ seq }) => unearnedBySeq.has(seq))
    .map(({ seq, productName }) => `${productName} × ${unearnedBySeq.get(seq)}`)
  return gifts.length
    ? t('giftsOfFirstOrder', '赠品 {0} 在原订单 {1} 中，请先在那里退回。', gifts.join('、'), source.billCode)
    : giftsOfFirstSize({ ...source, detailList: lines }, t)
}
