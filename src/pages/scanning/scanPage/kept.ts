import { stored } from '@/platform'

export interface Visit {
  id: number
  /** The run of the app in which the page was last seen: another one means that the page was reloaded. */
  run: number
}

/** The open scan page of this window, whose lines its bill keeps. */
export const scanVisit = stored<Visit>('scanVisit', { in: 'session', until: 'signOut' })
/** The user's choices on the scan page. */
export const showDtlQty = stored<boolean>('showDtlQty', { in: 'local', until: 'removed' })
export const isOnlineScan = stored<boolean>('isOnlineScan', { in: 'local', until: 'removed' })
/** 1: a code counts; else it searches for goods. */
export const offlineScanType = stored<number>('offlineScanType', { in: 'local', until: 'removed' })
