import { stored } from '@/platform'
import type { ScanLine, LinePlace } from './dbService'

/** What has changed a line. */
export type ChangeCause = 'newLine' | 'scan' | 'step' | 'input'

export interface Unwritten {
  line: ScanLine
  place: LinePlace
  cause: ChangeCause
  gone: boolean
}

/** The app's version when the database was last migrated; shown in reports for support. */
export const currentVersionCode = stored<string>('currentVersionCode', { in: 'local', until: 'removed' })
/** The local lines of an order have changed: its page reads them again when it is shown. */
export const scanFlag = stored<boolean>('scanFlag', { in: 'session', until: 'signOut' })
/** Changes that a page could not write before it was reloaded. */
export const unwrittenLines = stored<{ at: number; file: string; changes: Unwritten[] }>('unwrittenLines', {
  in: 'session',
  until: 'removed',
})
