import { FLOAT_CALC } from '@/common'
import { forgetCodes } from '@/scan'
import type { Bill } from '../bill/kind'
import { cachedDataKey, scanChangesOf, scansOf } from '../questions/kept'
import type { ScanRow } from '../questions/keys'

type Scanned = Pick<Bill, 'id' | 'draft'> & { kind: { pageKey: string } }

const mostBills = 3
/** With more changed rows than this the whole list is written again. */
const mostChanges = 200

/** The lists as this window wrote them last, whole: the place of each line there. */
const written = new Map<string, { at: number; places: Map<object, number> }>()

/** The name of a bill's scan page, under which its codes wait until they are counted. */
export const scanPageOf = (key: string) => `scanPage/${key}`

/** A bill's scans that are not saved yet, by its `cachedDataKey`. */
export function unsavedScans(key: string): ScanRow[] | undefined {
  const whole = scansOf.of(key).get()
  const changes = scanChangesOf.of(key).get()
  if (!whole || changes?.since !== whole.at) return whole?.rows
  return changes.rows.map((row) => (typeof row === 'number' ? whole.rows[row] : row))
}

/**
 * Keeps them until the bill is saved. A long list takes too long to write after each scan: of lines that are still the
 * same object only their place is written. Those of more than three bills are not kept: the oldest go.
 */
export function keepScans<L extends object>(key: string, lines: readonly L[], rowOf: (line: L) => ScanRow) {
  const last = written.get(key)
  if (last && lines.filter((line) => !last.places.has(line)).length <= mostChanges) {
    const rows = lines.map((line) => last.places.get(line) ?? rowOf(line))
    return scanChangesOf.of(key).set({ since: last.at, rows })
  }
  const at = Date.now()
  scansOf.of(key).set({ at, rows: lines.map(rowOf) })
  scanChangesOf.of(key).remove()
  written.set(key, { at, places: new Map(lines.map((line, index) => [line, index])) })
  // The clock may have been set back since: what was just written never counts as the oldest.
  const others = scansOf.names().filter((name) => name !== key)
  if (others.length < mostBills) return
  const ages = others.map((name) => ({ name, at: scansOf.of(name).get()!.at }))
  for (const { name } of ages.sort((one, other) => other.at - one.at).slice(mostBills - 1)) giveUpScans(name)
}

/** Writes what is kept as one list again, for a page that goes: another window may have written the same bill's since. */
export function joinScans(key: string) {
  if (!scanChangesOf.of(key).get()) return
  scansOf.of(key).set({ at: Date.now(), rows: unsavedScans(key)! })
  scanChangesOf.of(key).remove()
  written.delete(key)
}

/** Forgets a bill's unsaved scans: they are saved now, or nobody wants them. */
export function clearCurrentCachedData(key: string) {
  written.delete(key)
  scansOf.of(key).remove()
  scanChangesOf.of(key).remove()
}

/** Forgets a bill's unsaved scans, and the codes that its scan page hasn't counted yet. */
export function giveUpScans(key: string) {
  clearCurrentCachedData(key)
  forgetCodes(scanPageOf(key))
}

/** The names of the bill that a scan page may use: one that was open while a new bill got its number goes on under the first. */
export const scanNamesOf = ({ kind, id, draft }: Scanned) => [
  cachedDataKey({ kind, id, draft }),
  ...(id && draft ? [cachedDataKey({ kind, id: 0, draft })] : []),
]

/**
 * Brings a bill's scans together under its present name, and answers that name. What an open scan page has written under the
 * first one is the latest.
 */
export function gatherScans(bill: Scanned) {
  const [name, first] = scanNamesOf(bill)
  const rows = first ? unsavedScans(first) : undefined
  if (rows?.length) {
    scansOf.of(name).set({ at: Date.now(), rows })
    clearCurrentCachedData(first)
  }
  return name
}

/** The pieces that lie on the device for a bill and aren't on it. */
export const scansLeft = (bill: Scanned) =>
  (unsavedScans(gatherScans(bill)) ?? []).reduce((sum, { qty }) => FLOAT_CALC.add(sum, Number(qty) || 0), 0)
