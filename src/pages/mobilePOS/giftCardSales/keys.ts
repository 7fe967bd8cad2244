import type { GiftCardLine } from './giftCard'

declare module '@/platform/storage' {
  interface StorageKeys {
    /** The cards that a counter is selling. */
    [cards: `giftCards:${string}`]: GiftCardLine[]
  }
}
