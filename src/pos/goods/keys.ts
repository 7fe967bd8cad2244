import type { GiftRow } from './gifts'

declare module '@/platform/events' {
  interface AppEvents {
    /** Sent when the codes of a gift's pieces have changed, with the gift's row and all its codes. */
    inputUnique: [{ data: GiftRow }]
  }
}
