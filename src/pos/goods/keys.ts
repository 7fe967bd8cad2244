import type { GiftRow } from './gifts'

declare module '@/platform/events' {
  interface AppEvents {
    /** The codes of a gift's pieces have changed: its row, with all of them. */
    inputUnique: [{ data: GiftRow }]
  }
}
