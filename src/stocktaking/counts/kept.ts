import type { CountedScan } from '@/localdb'
import { stored } from '@/platform'
import type { ScanLine, LinePlace } from './lines'

/** What changed a line. */
export type ChangeCause = 'newLine' | 'scan' | 'step' | 'input'

export interface Unwritten {
  line: ScanLine
  place: LinePlace
  cause: ChangeCause
  gone: boolean
  /** What the change comes from. */
  scans?: CountedScan[]
}

/** The local lines of an order have changed: its page reads them again when it is shown. */
export const scanFlag = stored<boolean>('scanFlag', { in: 'session', until: 'signOut' })
/** What a page could not write any more when it was reloaded. */
export const unwrittenLines = stored<{ at: number; file: string; changes: Unwritten[] }>('unwrittenLines', {
  in: 'session',
  until: 'removed',
})
