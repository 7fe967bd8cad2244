import { stored } from '@/platform'
import type { RequestHeader } from './header'

/** The request that another page has just changed: its own page loads it anew. */
export const changedRequest = stored<number>('storeChangedRequest', { in: 'session', until: 'signOut' })
/** A header whose consignee was changed on a page of its own. */
export const dataInfo = stored<RequestHeader>('dataInfo', { in: 'session', until: 'signOut' })
