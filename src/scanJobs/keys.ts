import type { CountChange, ScanWork } from '@/localdb'

declare module '@/platform/storage' {
  interface StorageKeys {
    /** Counts that a job could not write any more when the app was reloaded. */
    unwrittenScans: { work: ScanWork; billId: number; changes: CountChange[] }
  }
}
