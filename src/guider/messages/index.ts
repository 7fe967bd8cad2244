/**
 * The messages that a guide sends to customers. Begin with `mailboxes.ts`, which holds the message that is being written;
 * `items.ts` says what it may contain.
 */
export type { MessageItem } from './items'
export {
  clearMailboxes,
  hasMessageDraft,
  mailboxes,
  type Choice,
  type CustomerPick,
  type FanChoice,
  type Person,
  type Phrase,
  type WebPageMessage,
} from './mailboxes'
export { uploadPicture } from './media'
export { default as MessageCard } from './MessageCard.vue'
export { default as CouponCard } from './CouponCard.vue'
export { thresholdText, validityText, valueText } from './coupons'
