import { stored } from '@/platform'

/** The request that another page has just changed: its own page loads it anew. */
export const changedRequest = stored<number>('storeChangedRequest', { in: 'session', until: 'signOut' })
