import { call } from '@/api'
import type { PageOfRows } from '@/components'
import type { HeldOrder } from './heldOrder'
import type { SalesOrder } from './salesOrder'

/**
 * What the till relies on, and only the sandbox has answered so far:
 *
 * - `SdPosOrder/GetAppQueryOnDutyInfo`: `amount` of a payment is what later returns have left of it, beside `orgAmount`. Else the second
 *   of two returns asks for money that has gone back. Earlier refunds (`refundPayamount` of the goods) would have to come off first.
 * - The same: lines have no `ouId`, `integral`, `usedCouponAmount` or `dischargeIntegralAmount`. Else one of three returned pieces carries
 *   all of it, until they join `shared` in `returns/returnLines.ts`.
 * - The same: `code` 1, of an order that may not go back, stands in the order and not beside it. Else only the service refuses it.
 * - `SdPosOrder/Create` takes a payment of the returned order under its old number. Else exchanges are refused, until payments with
 *   `ofReturn` leave `out_trade_no` out.
 * - `SdPosOrder/Create` works out 实收 by itself: `actualPayamount` has points, coupons and 抹零 in it. Else a receipt says 10.07 where
 *   the till said 10.00.
 * - `SdPosOrder/GetPayOutBill` knows top-ups, gift cards and vouchers, too. Else the number on a top-up's paper also pays for goods.
 * - `SdPosOrder/GetOrderPrintValue` has `printCount`. Else a kitchen may get a guest's order twice after a lost answer.
 */

/** What the cashier says about an order, in a field that isn't agreed on with the back end yet either. */
export const orderTags = (tags: { id: number; tagName: string }[]) => ({
  tagList: tags.map(({ id, tagName }) => ({ tagId: id, tagName })),
})

/** How an order's credit, or a refund by a wallet, has ended. */
export interface Outcome {
  billCode: string
  outTradeNo?: string
  remark?: string
  outRefundNo?: string
  refundNo?: string
  isUnionPayFail?: boolean
}

/** Not agreed on with the back end yet. Only the sandbox has answered these. */
export const orderCalls = {
  /** A number for a new order. */
  billCode: () => call.post<string>('retailPort', 'SdPosOrder/GetBillCode?billCodeTpye=1', undefined, { quiet: true }),
  /** Without an answer the order may have been made all the same. The one that is answered may have only its number. */
  create: (body: SalesOrder) =>
    call.post<{ id?: number }>('retailPort', 'SdPosOrder/Create', body, {
      quiet: true,
      timeout: 20_000,
    }),
  /**
   * Replaces the order that is on hold already under this `id`. That its lines bring their `placedQty` back is assumed: else
   * the kitchen makes them twice.
   */
  hold: (body: SalesOrder) => call.post<number>('retailPort', 'SdPosCacheorder/Create', body, { timeout: 20_000 }),
  heldOrders: (question: object) =>
    call.post<PageOfRows<HeldOrder>>('retailPort', 'SdPosCacheorder/QuestCacheOrder', question, { timeout: 20_000 }),
  /** An order on hold with its lines; null once it is sold or deleted. */
  heldOrder: (id: number) =>
    call.get<HeldOrder | null>('retailPort', 'SdPosCacheorder/Get', { id }, { timeout: 20_000 }),
  deleteHeldOrder: (id: number) => call.delete('retailPort', 'SdPosCacheorder/Delete', { id }),
  /**
   * Notes it on the order, for the office. That a sold order brings its `isUnionPayFail` along is assumed: a return then
   * knows, at any till, that the credit may never have been taken.
   */
  UpdateRefundFailedOder: (outcome: Outcome) =>
    call.post('retailPort', 'SdPosOrder/UpdateRefundFailedOder', outcome, { quiet: true }),
}
