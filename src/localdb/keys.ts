import type { ScanLine, LinePlace } from './dbService'

/** What changed a line. */
export type ChangeCause = 'newLine' | 'scan' | 'step' | 'input'

export interface Unwritten {
  line: ScanLine
  place: LinePlace
  cause: ChangeCause
  gone: boolean
}

declare module '@/platform/storage' {
  interface StorageKeys {
    /** The app's version when the database was last brought up to date; support reads it in reports. */
    currentVersionCode: string
    /** The local lines of an order have changed: its page reads them again when it is shown. */
    scanFlag: boolean
    /** What a page could not write any more when it was reloaded. */
    unwrittenLines: { at: number; changes: Unwritten[] }
  }
}
