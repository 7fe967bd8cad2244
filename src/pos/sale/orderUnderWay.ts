import type { Refund } from '../settlement/wallets'
import type { SalesOrder } from '../orders/salesOrder'

/** An order, from when it is first sent. Until its result is known, cart and payments are locked. */
export interface OrderUnderWay {
  sent: SalesOrder
  /** unanswered: nobody knows whether it was made. missing: it was looked for, and isn't there. */
  stage: 'sent' | 'unanswered' | 'missing' | 'created'
  id?: number
  /** Found by the sale's number, after a full disk had kept nothing of it: nobody knows which of its refunds were sent. */
  wasForgotten?: boolean
  /** Refunds by wallets, requested once the order is made. */
  refunds?: Refund[]
  /** Whether fans have got their coupons back. */
  couponsAreBack?: boolean
  /** Whether the returned order's invoice was cancelled. */
  redInvoice?: 'sent' | 'done'
}
