import type { Kind, Scope } from './kinds'

export interface SyncScope extends Scope {
  /** Whose lines are preferred for orders that the device has already: its own or the back end's. */
  stocktakingDtlType: 'app' | 'pc'
}

declare module '@/platform/events' {
  interface AppEvents {
    /** Downloads these kinds, each from the date of its last download. */
    syncData: [kinds: { value: Kind; date: string }[], scope: SyncScope]
  }
}
