import { toRaw } from 'vue'
import type { BillLine } from './line'

/** The lines without their reactive proxies: reading thousands of lines through these would block the screen. */
export const unwatched = (lines: BillLine[]): BillLine[] => toRaw(lines).map(toRaw)
