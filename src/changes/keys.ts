declare module '@/platform/events' {
  interface AppEvents {
    /** A record has changed. The list beside it hears this; one that is covered finds the flag when it is seen again. */
    refreshStatus: []
  }
}

export {}
