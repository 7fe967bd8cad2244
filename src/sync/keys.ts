import type { Kind, Scope } from './kinds'

export interface SyncScope extends Scope {
  /** For orders that are already on the device: whether to prefer its own lines or the back end's. */
  stocktakingDtlType: 'app' | 'pc'
}

declare module '@/platform/events' {
  interface AppEvents {
    /** Downloads the changes of these kinds since their last download. */
    syncData: [kinds: { value: Kind; date: string }[], scope: SyncScope]
  }
}
