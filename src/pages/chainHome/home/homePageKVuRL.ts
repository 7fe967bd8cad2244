import { stored } from '@/platform'

/** The web page that a banner opens. */
export const homePageKVuRL = stored<{ url?: string }>('homePageKVuRL', { in: 'session', until: 'signOut' })
