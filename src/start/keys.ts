declare module '@/platform/events' {
  interface AppEvents {
    /** Somebody has just signed in, and their first page is open. */
    signedIn: []
    /** The shop or customer that the user works for was missing, and is known now. */
    workplaceKnown: []
  }
}
export {}
