import type { CountedScan } from '@/localdb'
import { stored } from '@/platform'
import type { ScanLine, LinePlace } from './lines'

/** The way in which a line was changed. */
export type ChangeCause = 'newLine' | 'scan' | 'step' | 'input'

export interface Unwritten {
  line: ScanLine
  place: LinePlace
  cause: ChangeCause
  gone: boolean
  /** The scans that have caused the change. */
  scans?: CountedScan[]
}

/** Set when local lines of an order have changed, so that its page reads them again when shown, also after a reload. */
export const scanFlag = stored<boolean>('scanFlag', { in: 'session', until: 'signOut' })
/** Changes that a page could not write any more when it was reloaded. */
export const unwrittenLines = stored<{ at: number; file: string; changes: Unwritten[] }>('unwrittenLines', {
  in: 'session',
  until: 'removed',
})
