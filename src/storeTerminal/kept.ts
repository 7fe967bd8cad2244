import { stored } from '@/platform'
import type { NewLine } from './addLines'
import type { RequestHeader } from './header'

/**
 * A request that was changed on another page, so that the request's own page loads it again. Without `lines`, only the
 * header was changed.
 */
export const changedRequest = stored<{ id: number; lines?: NewLine[] }>('storeChangedRequest', {
  in: 'session',
  until: 'signOut',
})
/** A header whose consignee was changed on a page of its own. */
export const dataInfo = stored<RequestHeader>('dataInfo', { in: 'session', until: 'signOut' })
