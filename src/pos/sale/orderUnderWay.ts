import type { Refund } from '../settlement/wallets'
import type { SalesOrder } from '../orders/salesOrder'

/** An order from its first sending on. Until its end is known, cart and payments are locked. */
export interface OrderUnderWay {
  sent: SalesOrder
  /** unanswered: nobody knows whether it was made. missing: it was looked for, and isn't there. */
  stage: 'sent' | 'unanswered' | 'missing' | 'created'
  id?: number
  /** Found by the sale's number, after a full disk had kept nothing of it: nobody knows which of its refunds were sent. */
  wasForgotten?: boolean
  /** Money that wallets give back once the order is made. */
  refunds?: Refund[]
  /** Fans have their coupons back. */
  couponsAreBack?: boolean
  /** Whether the returned order's invoice was taken back. */
  redInvoice?: 'sent' | 'done'
}
