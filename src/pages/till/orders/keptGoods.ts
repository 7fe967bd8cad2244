import { serverTime } from '@/common'
import { AppQueryOnDuty } from '@/pos/orders'
import { askSoldOrder, type SoldOrder } from '@/pos/returns'
import { saleTypes } from '@/pos/sale'

const quiet = { quiet: true }

/**
 * The order by which a customer has kept goods of this one. What was paid with coupons or points comes back whole, and what stays is
 * sold anew: only from that order can it be returned.
 */
export async function orderOfKeptGoods({ billCode, billDate, isOvercharge, mbCardCode, detailList }: SoldOrder) {
  const gone = detailList.filter(({ rejQty }) => rejQty > 0)
  if (!isOvercharge || !gone.length) return undefined
  const question = {
    maxResultCount: 10,
    billDateStart: billDate,
    billDateEnd: serverTime().toISOString(),
    counterIds: [],
    counterName: '',
    saleTypeId: [saleTypes.goodsBack],
    ...(mbCardCode ? { smailBillCodeOrMobileOrMemberCode: mbCardCode } : { productCode: gone[0].productCode }),
  }
  const { items } = await AppQueryOnDuty(question, quiet)
  for (const later of items) {
    const lines = (await askSoldOrder(later.billCode, quiet)).detailList
    const isKept = lines.some(({ qty, skuId }) => qty > 0 && gone.some((line) => line.skuId === skuId))
    if (isKept && lines.some(({ sourceBillNo }) => sourceBillNo === billCode)) return later.billCode
  }
  return undefined
}
