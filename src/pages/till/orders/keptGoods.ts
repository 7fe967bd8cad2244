import { serverTime } from '@/common'
import { AppQueryOnDuty } from '@/pos/orders'
import { askSoldOrder, type SoldOrder } from '@/pos/returns'
import { saleTypes } from '@/pos/sale'

const quiet = { quiet: true }

/**
 * The new order for the goods that a customer has kept of this one. An order that was paid with coupons or points, or
 * has an invoice, is returned whole, and the kept goods are sold again: they can only be returned from that new order.
 */
export async function orderOfKeptGoods({ billCode, billDate, isOvercharge, mbCardCode, detailList }: SoldOrder) {
  const returnedLines = detailList.filter(({ rejQty }) => rejQty > 0)
  // An order doesn't show that it was returned whole because of its invoice.
  const isWhole = isOvercharge || detailList.every(({ qty, rejQty }) => qty <= (rejQty ?? 0))
  if (!isWhole || !returnedLines.length) return undefined
  const question = {
    maxResultCount: 10,
    billDateStart: billDate,
    billDateEnd: serverTime().toISOString(),
    counterIds: [],
    counterName: '',
    saleTypeId: [saleTypes.goodsBack],
    ...(mbCardCode ? { smailBillCodeOrMobileOrMemberCode: mbCardCode } : { productCode: returnedLines[0].productCode }),
  }
  const { items } = await AppQueryOnDuty(question, quiet)
  for (const laterOrder of items) {
    const lines = (await askSoldOrder(laterOrder.billCode, quiet)).detailList
    const isKept = lines.some(({ qty, skuId }) => qty > 0 && returnedLines.some((line) => line.skuId === skuId))
    if (isKept && lines.some(({ sourceBillNo }) => sourceBillNo === billCode)) return laterOrder.billCode
  }
  return undefined
}
