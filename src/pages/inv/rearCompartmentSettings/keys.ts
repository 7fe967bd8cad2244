declare module '@/platform/storage' {
  interface StorageKeys {
    /** The settings as they stand, for the page that changes the type and then saves them all. */
    setreartypeName: { typeName: string; typeId: number; ouId: number | ''; stockId: number | '' }
  }
}

export {}
