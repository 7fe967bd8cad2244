declare module '@/platform/events' {
  interface AppEvents {
    /** A message has gone out to many customers, or may have. */
    sentToMany: []
  }
}

export {}
