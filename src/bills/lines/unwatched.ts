import { toRaw } from 'vue'
import type { BillLine } from './line'

/** The lines beneath what watches them. With thousands of them, to read each through it would hold up the screen. */
export const unwatched = (lines: BillLine[]): BillLine[] => toRaw(lines).map(toRaw)
