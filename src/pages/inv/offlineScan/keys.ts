import type { ScanRow } from '@/bills'

export interface Visit {
  id: number
  /** In which run of the app it was last seen: another one means that the page was reloaded. */
  run: number
}

export type Parameters = Record<string, string | string[]>

declare module '@/platform/storage' {
  interface StorageKeys {
    /** The open scan page of this window. */
    scanVisit: Visit
    scanVisitLines: { id: number; rows: ScanRow[] }
    /** The settings of a stocktaking order's organisation, for counting without a network. */
    systemParamsForScan: Parameters
    /** What the user has chosen on the scan page. */
    showDtlQty: boolean
    isOnlineScan: boolean
    /** 1: a code counts; else it searches for goods. */
    offlineScanType: number
  }
}
