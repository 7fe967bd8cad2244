import { call } from '@/api'
import type { PageOfRows } from '@/components'
import type { HeldOrder } from './heldOrder'
import type { SalesOrder } from './salesOrder'

/**
 * Assumptions about the back end that only the sandbox has confirmed so far:
 *
 * - `SdPosOrder/GetAppQueryOnDutyInfo`: `amount` of a payment is the part that earlier returns have left, while
 *   `orgAmount` is the whole. Otherwise a second return asks for money that was already refunded, and earlier refunds
 *   (`refundPayamount` of the goods) would have to be subtracted first.
 * - The same request: lines have no `ouId`, `integral`, `usedCouponAmount` or `dischargeIntegralAmount`. Otherwise one
 *   of three returned pieces carries the whole amount, until these fields are added to `splitFields` in
 *   `returns/returnLines.ts`.
 * - The same request: `code` 1, for an order that can't be returned, is a field of the order, and not beside it.
 *   Otherwise only the service refuses the return.
 * - `SdPosOrder/Create` accepts a payment of the returned order under its old number. Otherwise exchanges are refused,
 *   until payments with `ofReturn` leave out `out_trade_no`.
 * - `SdPosOrder/Create` calculates 实收 itself, because `actualPayamount` includes points, coupons and 抹零. Otherwise a
 *   receipt says 10.07 where the till said 10.00.
 * - `SdPosOrder/GetPayOutBill` also finds top-ups, gift cards and vouchers. Otherwise the number on a top-up's receipt
 *   also pays for goods.
 * - `SdPosOrder/GetOrderPrintValue` returns `printCount`. Otherwise a kitchen may get a guest's order twice after a
 *   lost answer.
 */

/** The tags that the cashier gives an order. Their field isn't agreed on with the back end yet, either. */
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
  /** Without an answer the order may have been made all the same. The order in the answer may have only its number. */
  create: (body: SalesOrder) =>
    call.post<{ id?: number }>('retailPort', 'SdPosOrder/Create', body, {
      quiet: true,
      timeout: 20_000,
    }),
  /**
   * Replaces the order that is on hold already under this `id`. This assumes that its lines return their `placedQty`: else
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
   * Notes it on the order, for the office. This assumes that a sold order returns its `isUnionPayFail`: then a return at any
   * till knows that the credit may never have been taken.
   */
  UpdateRefundFailedOder: (outcome: Outcome) =>
    call.post('retailPort', 'SdPosOrder/UpdateRefundFailedOder', outcome, { quiet: true }),
}
