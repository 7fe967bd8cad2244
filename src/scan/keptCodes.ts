import { storedFamily } from '@/platform'
import type { RefusedCode, Scan } from './keys'

interface OpenCodes {
  waiting: Scan[]
  refused: RefusedCode[]
}

/** The codes of an open page that have not been counted, by the page's own name for them. They live as long as what it has counted. */
export const keptCodes = storedFamily<OpenCodes>('codes:', { in: 'large', until: 'removed' })
export const codesOfWindow = storedFamily<OpenCodes>('windowCodes:', { in: 'session', until: 'signOut' })
