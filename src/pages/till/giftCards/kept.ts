import { storedFamily } from '@/platform'
import type { GiftCardLine } from './giftCard'

/**
 * The cards that a counter is selling. A thousand cards are too many for the window's own storage, which blocks the
 * screen while it writes.
 */
export const giftCards = storedFamily<GiftCardLine[]>('giftCards:', { in: 'large', until: 'removed' })
