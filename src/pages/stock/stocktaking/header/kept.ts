import { stored } from '@/platform'
import type { OrderHeader } from '@/stocktaking'

/** An order's header, for the page that edits it alone; changed, it comes back. */
export const setMainDataStorage = stored<OrderHeader>('setMainDataStorage', { in: 'session', until: 'signOut' })
export const setMainDataBack = stored<OrderHeader>('setMainDataBack', { in: 'session', until: 'signOut' })
