import { getCurrentScope, onScopeDispose, shallowRef } from 'vue'
import {
  columnsOf,
  createTable,
  ensureTable,
  equality,
  insert,
  mainFile,
  noteScans,
  remove,
  reportDbError,
  store,
  update,
  type CountedScan,
  type Statement,
} from '@/localdb'
import { oneByOne, patch } from '@/common'
import { events } from '@/platform'
import { unwrittenLines, scanFlag, type ChangeCause, type Unwritten } from './kept'
import {
  buildDetailConditions,
  buildQtySetValues,
  buildStocktakingInsertItem,
  newZone,
  type LinePlace,
  type LineProperties,
  type ScanLine,
} from './lines'
export type { ChangeCause } from './kept'

/** How soon changes are written, and the name under which errors are reported. */
const causes: Record<ChangeCause, { delay: number; apiKey1: string; content: string }> = {
  newLine: { delay: 300, apiKey1: 'offlineScan.insertDetail', content: '扫码首次录入写 stocktakingDetail 失败' },
  scan: { delay: 300, apiKey1: 'offlineScan.persistScanQty', content: '扫码累加数量写 stocktakingDetail 失败' },
  step: { delay: 100, apiKey1: 'offlineScan.persistQtyChange', content: '手改数量写 stocktakingDetail 失败' },
  input: { delay: 100, apiKey1: 'offlineScan.persistQtyInput', content: '输入数量写 stocktakingDetail 失败' },
}

/** A failed write is repeated after this time (ms). */
const retryPause = 10_000

/**
 * A line that changes again and again is written at least this often (ms), so that an empty battery doesn't cost the
 * whole count.
 */
const longestWait = 2000

interface Change extends Unwritten {
  since: number
  timer?: ReturnType<typeof setTimeout>
  hasFailed?: boolean
}

interface LineWriterOptions {
  /** The warehouse and zone of the lines, as they are now. */
  place: () => LinePlace
  /** Supplier and properties, for pages that show them. */
  properties?: (line: ScanLine) => LineProperties | undefined
}

/** How long a reload may take (ms). Older changes may have been replaced by newer ones. */
const reloadTime = 60_000

const keyOf = ({ billCode, locationCode = '' }: LinePlace, { skuId, batchNo = '' }: ScanLine) =>
  JSON.stringify([billCode, locationCode, String(skuId), batchNo])

const tables = ['stocktakingDetail', 'stocktakingSubmitRecord', 'stocktakingZoneRecord', 'countedScan'] as const

/**
 * Stores the counted lines of an order in the local database. Call it for each line that has changed; a moment later the line
 * is written once, with its latest values. `await flush()` before the page is left.
 */
export class LineWriter {
  private readonly changes = new Map<string, Change>()
  /** Changes that are being written. */
  private underWay: Change[] = []
  /** Callers that wait until earlier changes are written. */
  private waiting: { at: number; settle: () => void }[] = []
  private readonly inTurn = oneByOne()
  /** Why counted lines are only in memory; otherwise empty. */
  readonly fault = shallowRef('')
  private retry: ReturnType<typeof setTimeout> | undefined
  /** Bound to the present group, whoever signs in before the lines are written. */
  private readonly file = mainFile

  constructor(private readonly options: LineWriterOptions) {
    // A page in the background may never be shown again, and at "pagehide" it is too late to write.
    const save = () => void this.flush().catch(() => {})
    const leave = () => {
      // Includes changes whose write may be interrupted.
      const changes = [...this.underWay, ...this.changes.values()].map(({ line, place, cause, gone, scans }) => ({
        line,
        place,
        cause,
        gone,
        scans,
      }))
      if (changes.length) unwrittenLines.set({ at: Date.now(), file: this.file, changes })
      save()
    }
    const events = { visibilitychange: save, beforeunload: leave }
    for (const [event, listener] of Object.entries(events)) window.addEventListener(event, listener)
    if (getCurrentScope()) {
      onScopeDispose(() => {
        for (const [event, listener] of Object.entries(events)) window.removeEventListener(event, listener)
        save()
      })
    }
    this.takeUp()
  }

  /** Continues with the changes that were interrupted by a reload: call `flush()` before the lines are read. */
  private takeUp() {
    const unwritten = unwrittenLines.get()
    if (!unwritten || Date.now() - unwritten.at > reloadTime || (unwritten.file ?? this.file) !== this.file) return
    for (const change of unwritten.changes)
      this.changes.set(keyOf(change.place, change.line), { ...change, since: unwritten.at })
  }

  /** The line is new or has another quantity. */
  touch(line: ScanLine, cause: ChangeCause = 'scan', scan?: CountedScan) {
    this.note(line, cause, false, scan)
  }

  /** The line was removed from the list. */
  remove(line: ScanLine, scan?: CountedScan) {
    this.note(line, 'scan', true, scan)
  }

  /** Settles when all changes so far are stored, whenever that is. */
  written(): Promise<void> {
    return new Promise((settle) => {
      this.waiting.push({ at: Date.now(), settle })
      this.tellWaiting()
    })
  }

  private tellWaiting() {
    const oldest = Math.min(...[...this.underWay, ...this.changes.values()].map(({ since }) => since))
    for (const { at, settle } of this.waiting) if (at < oldest) settle()
    this.waiting = this.waiting.filter(({ at }) => at >= oldest)
  }

  /** Writes all open changes now. Throws when that fails; they are kept for the next try. */
  flush(): Promise<void> {
    return this.inTurn(() => this.write([...this.changes]))
  }

  private note(line: ScanLine, cause: ChangeCause, gone: boolean, scan?: CountedScan) {
    const place = this.options.place()
    const key = keyOf(place, line)
    const earlierChange = this.changes.get(key)
    clearTimeout(earlierChange?.timer)
    const scans = [...(earlierChange?.scans ?? []), ...(scan ? [scan] : [])]
    const change: Change = { line, place, cause, gone, scans, since: earlierChange?.since ?? Date.now() }
    change.timer = setTimeout(
      () => {
        change.timer = undefined
        void this.writeDue()
      },
      Math.min(causes[cause].delay, change.since + longestWait - Date.now()),
    )
    this.changes.set(key, change)
  }

  /** Changes that failed before are written together with the present ones. */
  private async writeDue() {
    try {
      await this.inTurn(() => this.write([...this.changes].filter(([, change]) => !change.timer)))
    } catch {
      // The page shows the problem while it lasts. The next change tries again, and so does a timer: somebody may free space.
      clearTimeout(this.retry)
      this.retry = setTimeout(() => void this.writeDue(), retryPause)
    }
  }

  private async write(batch: [key: string, change: Change][]) {
    if (!batch.length) return
    for (const [key, change] of batch) {
      clearTimeout(change.timer)
      change.timer = undefined
      this.changes.delete(key)
    }
    this.underWay = batch.map(([, change]) => change)
    try {
      const isHere = this.file === mainFile
      if (isHere) for (const table of tables) await ensureTable(table)
      const lines = batch.flatMap(([, change]) => this.statementsFor(change))
      await store(isHere ? lines : [...tables.flatMap(createTable), ...lines], this.file)
      scanFlag.set(true)
      events.emit('linesCounted')
      // A reload may still interrupt later changes.
      if (!this.changes.size) unwrittenLines.remove()
      if (![...this.changes.values()].some((change) => change.hasFailed)) this.fault.value = ''
    } catch (error) {
      // A change made during the write is newer than the one that failed.
      for (const [key, change] of batch) {
        const newer = this.changes.get(key)
        if (!newer) this.changes.set(key, { ...change, hasFailed: true })
        else patch(newer, { since: change.since, scans: [...(change.scans ?? []), ...(newer.scans ?? [])] })
      }
      if (!this.fault.value) this.report(batch[0][1], error)
      this.fault.value = (error as Error).message
      throw error
    } finally {
      this.underWay = []
      this.tellWaiting()
    }
  }

  private report({ cause, line, place }: Change, err: unknown) {
    const { apiKey1, content } = causes[cause]
    const context = { skuId: line.skuId, batchNo: line.batchNo, locationCode: place.locationCode, value: line.firstQty }
    void reportDbError({ apiKey1, apiKey2: place.billCode, content, err, context })
  }

  /** Works whether or not the line was stored before. */
  private statementsFor({ line, place, gone, scans = [] }: Change): Statement[] {
    const key = buildDetailConditions({ ...place, skuId: line.skuId, batchNo: line.batchNo })
    const submitFlagRemoval = remove('stocktakingSubmitRecord', { billCode: place.billCode })
    if (gone) return [remove('stocktakingDetail', key), submitFlagRemoval, ...noteScans(scans)]
    const properties = Object.entries(this.options.properties?.(line) ?? {}) as ['supplierName', string][]
    const sets = [
      ...buildQtySetValues(line.firstQty, line.productUniqueCode, line.invQty),
      ...properties.map(([key, value]) => ({ key, value })),
    ]
    const row = columnsOf('stocktakingDetail', buildStocktakingInsertItem(line, place, this.options.properties))
    const zone = place.locationCode && columnsOf('stocktakingZoneRecord', newZone(place.billCode, place.locationCode))
    return [
      update('stocktakingDetail', sets, key),
      // The stored key may be longer than this one: see `createTable`.
      insert('stocktakingDetail', row, { unless: equality('stocktakingDetail', key) }),
      submitFlagRemoval,
      ...(zone ? [insert('stocktakingZoneRecord', zone)] : []),
      ...noteScans(scans),
    ]
  }
}
