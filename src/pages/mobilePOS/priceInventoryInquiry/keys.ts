declare module '@/platform/storage' {
  interface StorageKeys {
    /** The design that this device's price labels have, beside the printer chosen for them. */
    printSETtemplate: { id: number; templateName: string }
  }
}
export {}
