declare module '@/platform/storage' {
  interface StorageKeys {
    /** The print service to which the next job goes. */
    wsHostURI: string
  }
}

export {}
