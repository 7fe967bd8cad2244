import { stored } from '@/platform'
import type { OrderHeader } from '@/stocktaking'

/** An order's header, for the page that edits it and returns it when it has changed. */
export const setMainDataStorage = stored<OrderHeader>('setMainDataStorage', { in: 'session', until: 'signOut' })
export const setMainDataBack = stored<OrderHeader>('setMainDataBack', { in: 'session', until: 'signOut' })
