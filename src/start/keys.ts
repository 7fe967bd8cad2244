declare module '@/platform/events' {
  interface AppEvents {
    /** Somebody has just signed in, and his first page is there. */
    signedIn: []
    /** The shop or customer that the user works for was missing, and is there now. */
    workplaceKnown: []
  }
}
export {}
