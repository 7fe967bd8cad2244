declare module '@/platform/events' {
  interface AppEvents {
    /** Counts were written into the local lines. */
    linesCounted: []
  }
}

export {}
