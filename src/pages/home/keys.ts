import type { Entry } from '@/components/openEntry'

export interface CommonFunction extends Entry {
  pluginCode: string
  pluginName: string
}

declare module '@/platform/events' {
  interface AppEvents {
    /** Somebody has just signed in, and the launcher is there. */
    signedIn: []
    /** The shop or customer that the user works for was missing, and is there now. */
    workplaceKnown: []
  }
}
