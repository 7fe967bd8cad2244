import { storedFamily } from '@/platform'
import type { GiftCardLine } from './giftCard'

/** The cards that a counter is selling. */
export const giftCards = storedFamily<GiftCardLine[]>('giftCards:', { in: 'session', until: 'removed' })
