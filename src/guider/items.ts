import type { GuideActivity, GuideCoupon, MallGoods } from './assumed'
import type { WebPageMessage } from './mailboxes'

/** What a guide sends, to one customer or to many. Each item carries its own content and nothing of another. */
export type MessageItem =
  /** Words that hold a phrase of the word book say which one. */
  | { kind: 'text'; text: string; wordId?: number }
  | { kind: 'Pic'; url: string }
  | { kind: 'Voucher'; coupon: GuideCoupon }
  | { kind: 'Goods'; goods: MallGoods }
  | { kind: 'Special'; activity: GuideActivity }
  | { kind: 'net'; page: WebPageMessage }
