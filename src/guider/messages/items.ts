import type { GuideActivity, GuideCoupon, MallGoods } from '../requests/assumed'
import type { WebPageMessage } from './mailboxes'

/** Something that a guide sends to customers. Each item has only the fields of its own kind. */
export type MessageItem =
  /** For a text with a phrase of the word book: which phrase. */
  | { kind: 'text'; text: string; wordId?: number }
  | { kind: 'Pic'; url: string }
  | { kind: 'Voucher'; coupon: GuideCoupon }
  | { kind: 'Goods'; goods: MallGoods }
  | { kind: 'Special'; activity: GuideActivity }
  | { kind: 'net'; page: WebPageMessage }
