import { storedFamily } from '@/platform'
import type { GiftCardLine } from './giftCard'

/** The cards that a counter is selling. A thousand are too many for the storage of a window, which keeps the screen waiting. */
export const giftCards = storedFamily<GiftCardLine[]>('giftCards:', { in: 'large', until: 'removed' })
