import { computed, shallowRef, toRaw } from 'vue'
import { showError } from '@/api'
import { reportDbError, type CountedScan } from '@/localdb'
import { withLoading } from '@/platform'
import { LineWriter, stringifyPropertyDtos, type ChangeCause, type ScanLine } from '@/stocktaking'
import { kept, setSkuList, setZoneData, state } from '@/store'
import { lineOf, rowOf, totalOf, withZone, type Line } from './lines'
import type { Preferences } from './preferences'
import type { ScanRequest } from './request'
import { useUnsavedLines } from './unsavedLines'
import { useStoredLines } from './useStoredLines'

export type Sheet = ReturnType<typeof useSheet>

/** The lines of this visit, newest first, and where they are kept: in the order's local table, or until a bill takes them. */
export function useSheet(request: ScanRequest, preferences: Preferences) {
  const { isLocalDatabase, isZoning, billCode, locationCode, qtyKey } = request
  const lines = shallowRef<Line[]>([])
  const rows = () => lines.value.map((line) => rowOf(line, qtyKey))

  const unsavedLines = isLocalDatabase ? undefined : useUnsavedLines(request, () => lines.value)
  const writer = isLocalDatabase
    ? new LineWriter({
        place: () => ({
          billCode,
          locationCode,
          groupId: kept.USER_INFO.get()?.groupId,
          isOffline: preferences.isOnline ? 0 : 1,
        }),
        properties: ({ supplierName, basProductPropertyRpcDtos }) =>
          supplierName === undefined
            ? undefined
            : { supplierName, basProductPropertyRpcDtos: stringifyPropertyDtos(basProductPropertyRpcDtos) },
      })
    : undefined
  const storedLines = useStoredLines(request, lines)
  let isUnsaved = false
  /** The order has handed over the lines of its zones, and wants them back. */
  let isHandedOver = false
  const toScanLine = ({ qty, ...line }: Line) => ({ ...line, firstQty: qty }) as ScanLine

  async function begin() {
    const ofZone = isZoning ? (toRaw(state.scanSkuList) as object[]) : []
    isHandedOver = ofZone.length > 0
    setSkuList([])
    const restoredRows = (await unsavedLines?.restore()) ?? []
    isUnsaved = restoredRows.length > 0
    if (restoredRows.length || isHandedOver || unsavedLines) {
      lines.value = (restoredRows.length ? restoredRows : ofZone).map((row) => lineOf(row, qtyKey))
      return
    }
    await withLoading('加载数据中...', async () => {
      await writer!.flush()
      await storedLines.begin()
    })
  }

  let loading: Promise<void> | undefined
  async function load() {
    try {
      await begin()
    } catch (err) {
      loading = undefined
      void reportDbError({ apiKey1: 'offlineScan.loadSkuList', apiKey2: billCode, content: '读取盘点明细失败', err })
      throw err
    }
  }

  /** Loads the earlier lines. No code may count before that, or it would count from nothing. */
  const ready = () => (loading ??= load())

  return {
    lines,
    rows,
    total: computed(() => Math.round((totalOf(lines.value) + storedLines.remaining.qty) * 1e6) / 1e6),
    /** Why the last lines couldn't be stored. */
    fault: computed(() => writer?.fault.value),
    size: computed(() => lines.value.length + storedLines.remaining.lines),
    ready,
    isDeclined: () => !!unsavedLines?.isDeclined(),
    /** Loads more of the stored lines when the user looks through the list. */
    more: () => storedLines.more().catch(showError),
    /** Loads all lines of a SKU. Nothing may be done with the SKU before that. */
    know: async (skuId: number) => void (isLocalDatabase && !isHandedOver && (await storedLines.know(skuId))),
    /** Asks a user who leaves lines behind that would be lost with the page. */
    mayLeave: () => !isUnsaved || !unsavedLines || unsavedLines.mayLeave(),

    /** Replaces the lines, and stores what has changed. */
    replaceLines(linesNow: Line[], cause: ChangeCause = 'scan', scan?: CountedScan) {
      if (writer) {
        const linesBefore = new Set(lines.value)
        const keysBefore = new Set(lines.value.map((line) => line.key))
        const keysNow = new Set(linesNow.map((line) => line.key))
        for (const line of lines.value) if (!keysNow.has(line.key)) writer.remove(toScanLine(line), scan)
        for (const line of linesNow)
          if (!linesBefore.has(line)) writer.touch(toScanLine(line), keysBefore.has(line.key) ? cause : 'newLine', scan)
      }
      lines.value = linesNow
      isUnsaved = linesNow.length > 0
      unsavedLines?.keep()
    },

    /** Settles when all lines so far are stored, whenever that is. */
    written: () => (writer ?? unsavedLines!).written(),

    /** Writes the lines that aren't written yet. Fails when that is impossible. */
    async flush() {
      if (isHandedOver) setZoneData(withZone(toRaw(state.zoneData), locationCode, rows()))
      unsavedLines?.save()
      await writer?.flush()
    },
  }
}
