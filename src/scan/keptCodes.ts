import { storedFamily } from '@/platform'
import type { RefusedCode, Scan } from './keys'

interface OpenCodes {
  waiting: Scan[]
  refused: RefusedCode[]
}

/** The codes of an open page that haven't been counted, under the page's own name. They are stored as long as its counts. */
export const keptCodes = storedFamily<OpenCodes>('codes:', { in: 'large', until: 'removed' })
export const codesOfWindow = storedFamily<OpenCodes>('windowCodes:', { in: 'session', until: 'signOut' })
