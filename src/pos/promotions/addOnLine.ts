import { multiply } from '@/common/posArithmetic'
import type { CartLine } from '../sale/sale'
import { firstSlot, type Activity } from '../cart/activity'
import { saleTypes } from '../sale/sale'

/** Goods bought cheaper have the price that their promotion sets, which its next answer confirms. */
export const addOnLine = (line: CartLine, { activity, price }: { activity: Activity; price?: number }): CartLine => {
  const payPrice = price ?? line.retailPrice
  const payamount = multiply(payPrice, line.qty)
  return {
    ...line,
    saleTypeID: saleTypes.gift,
    ...firstSlot(activity),
    matchRule: true,
    payPrice,
    payamount,
    preferentialAmount: Math.max(0, Number((line.retailPrice * line.qty - payamount).toFixed(2))),
  }
}
