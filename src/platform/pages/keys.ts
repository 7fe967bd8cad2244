import type { SavedPage } from './stack'

declare module '@/platform/storage' {
  interface StorageKeys {
    /** The open pages of this window, for its reload. */
    pageStack: SavedPage[]
  }
}
