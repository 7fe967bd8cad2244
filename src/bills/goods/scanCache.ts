import { FLOAT_CALC } from '@/common'
import { forgetCodes } from '@/scan'
import type { Bill } from '../bill/kind'
import { cachedDataKey, scanChangesByBill, scansByBill } from '../questions/kept'
import type { ScanRow } from '../questions/keys'

type Scanned = Pick<Bill, 'id' | 'draft'> & { kind: { pageKey: string } }

const mostBills = 3
/** With more changed rows than this the whole list is written again. */
const mostChanges = 200

/** The lists that this window last wrote in full, with the place of each line in them. */
const writtenLists = new Map<string, { at: number; places: Map<object, number> }>()

/** The name of a bill's scan page, under which its codes wait until they are counted. */
export const scanPageOf = (key: string) => `scanPage/${key}`

/** A bill's scans that are not saved yet, by its `cachedDataKey`. */
export function unsavedScans(key: string): ScanRow[] | undefined {
  const fullList = scansByBill.of(key).get()
  const changes = scanChangesByBill.of(key).get()
  if (!fullList || changes?.since !== fullList.at) return fullList?.rows
  return changes.rows.map((row) => (typeof row === 'number' ? fullList.rows[row] : row))
}

/**
 * Keeps scans until their bill is saved. Writing a long list after each scan takes too long, so for lines that are
 * still the same object only their place is written. Scans of at most three bills are kept; the oldest are deleted.
 */
export function keepScans<L extends object>(key: string, lines: readonly L[], rowOf: (line: L) => ScanRow) {
  const lastWritten = writtenLists.get(key)
  if (lastWritten && lines.filter((line) => !lastWritten.places.has(line)).length <= mostChanges) {
    const rows = lines.map((line) => lastWritten.places.get(line) ?? rowOf(line))
    return scanChangesByBill.of(key).set({ since: lastWritten.at, rows })
  }
  const at = Date.now()
  scansByBill.of(key).set({ at, rows: lines.map(rowOf) })
  scanChangesByBill.of(key).remove()
  writtenLists.set(key, { at, places: new Map(lines.map((line, index) => [line, index])) })
  // The clock may have been set back since: what was just written never counts as the oldest.
  const otherNames = scansByBill.names().filter((name) => name !== key)
  if (otherNames.length < mostBills) return
  const ages = otherNames.map((name) => ({ name, at: scansByBill.of(name).get()!.at }))
  for (const { name } of ages.sort((one, other) => other.at - one.at).slice(mostBills - 1)) giveUpScans(name)
}

/**
 * Writes a bill's scans as one complete list again when their page closes or is hidden, because another window may have
 * written scans of the same bill.
 */
export function joinScans(key: string) {
  if (!scanChangesByBill.of(key).get()) return
  scansByBill.of(key).set({ at: Date.now(), rows: unsavedScans(key)! })
  scanChangesByBill.of(key).remove()
  writtenLists.delete(key)
}

/** Forgets a bill's unsaved scans: they are saved now, or nobody wants them. */
export function clearCurrentCachedData(key: string) {
  writtenLists.delete(key)
  scansByBill.of(key).remove()
  scanChangesByBill.of(key).remove()
}

/** Forgets a bill's unsaved scans, and the codes that its scan page hasn't counted yet. */
export function giveUpScans(key: string) {
  clearCurrentCachedData(key)
  forgetCodes(scanPageOf(key))
}

/**
 * The names under which a scan page may keep this bill's scans. A page that was open while a new bill got its id
 * continues under the first name.
 */
export const scanNamesOf = ({ kind, id, draft }: Scanned) => [
  cachedDataKey({ kind, id, draft }),
  ...(id && draft ? [cachedDataKey({ kind, id: 0, draft })] : []),
]

/**
 * Moves a bill's scans to its current name, and returns that name. Scans that an open scan page has written under the
 * first name are the latest.
 */
export function gatherScans(bill: Scanned) {
  const [name, draftName] = scanNamesOf(bill)
  const rows = draftName ? unsavedScans(draftName) : undefined
  if (rows?.length) {
    scansByBill.of(name).set({ at: Date.now(), rows })
    clearCurrentCachedData(draftName)
  }
  return name
}

/** The number of pieces scanned on this device that aren't on the bill. */
export const scansLeft = (bill: Scanned) =>
  (unsavedScans(gatherScans(bill)) ?? []).reduce((sum, { qty }) => FLOAT_CALC.add(sum, Number(qty) || 0), 0)
