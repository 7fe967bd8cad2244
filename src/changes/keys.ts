declare module '@/platform/events' {
  interface AppEvents {
    /** A record has changed. A visible list loads again at once, a covered one when it is shown again. */
    refreshStatus: []
  }
}

export {}
