import { money } from '../engine/views'
import type { World } from '../world'
import { orders, type Order } from './orders'
import { paymentMethods } from './tills'
import { momentOf } from '../world/clock'

/** The requested sales: by time, shift, counter or cashier. Missing fields and 0 mean all. */
export interface Sales {
  shopId: number
  /** The first moment, and the one after the last. */
  from: number
  until?: number
  shiftId?: number
  counterId?: number
  cashierId?: number
}

/** The payments by one method in the shop's currency, less refunds. */
export interface Taking {
  payTypeId: number
  paymentId: number
  paymentName: string
  currencyId: number
  currencyName: string
  amount: number
}

/** The day that begins with this moment. */
export function dayFrom(moment: unknown) {
  const from = momentOf(moment)
  return { from, until: from + 86_400_000 }
}

const kinds: Record<number, string> = {
  0: '现金',
  2: '支付宝',
  3: '微信',
  4: '储值',
  5: '优惠券',
  6: '积分',
  11: '礼品卡',
}
export const kindName = (payTypeId: number) => kinds[payTypeId] ?? '其他'

export const salesOf = (
  world: Pick<World, 'keep'>,
  { shopId, from, until = Infinity, shiftId, counterId, cashierId }: Sales,
) =>
  orders(world).filter((order) => {
    const at = Date.parse(order.billDate)
    const fits = (asked: number | undefined, value: unknown) => !asked || asked === Number(value)
    return (
      order.shopID === shopId &&
      at >= from &&
      at < until &&
      fits(shiftId, order.posShiftId) &&
      fits(counterId, order.counterID) &&
      fits(cashierId, order.cashierID)
    )
  })

const {
  id: ownCash,
  paymentName,
  currencyId,
  currencyName,
} = paymentMethods.find(({ payTypeid, currencyId: own }) => payTypeid === 0 && own === 1)!
const cash = { payTypeId: 0, paymentId: ownCash, paymentName, currencyId, currencyName }

/** The payments of these sales by method. Together they equal the sales. */
export function takings(sales: Order[]): Taking[] {
  const sums = new Map<string, Taking>()
  const add = (method: Omit<Taking, 'amount'>, amount: number) => {
    const key = [method.payTypeId, method.paymentId, method.currencyId].join()
    sums.set(key, { ...method, amount: money((sums.get(key)?.amount ?? 0) + amount) })
  }
  for (const payment of sales.flatMap(({ scPayList }) => scPayList)) {
    const paymentMethod = {
      payTypeId: Number(payment.payTypeId) || 0,
      paymentId: Number(payment.paymentId) || 0,
      paymentName: String(payment.paymentName ?? ''),
      currencyId: Number(payment.currencyId) || currencyId,
      currencyName: String(payment.currencyName ?? currencyName),
    }
    // Change is given in the shop's currency, whatever was paid in.
    const change = paymentMethod.currencyId === currencyId ? 0 : Number(payment.changeBaseCurrency) || 0
    add(paymentMethod, Number(payment.amount) + change)
    if (change) add(cash, -change)
  }
  return [...sums.values()]
}
