import { onScopeDispose } from 'vue'
import { clearCurrentCachedData, joinScans, keepScans, unsavedScans } from '@/bills/goods'
import { scansByBill, type ScanRow } from '@/bills/questions'
import { useBillTexts } from '@/bills/texts'
import { useTyped } from '@/changes'
import { momentText } from '@/common'
import { dialogs, storage, whenIdle } from '@/platform'
import type { ScanRequest } from './request'
import { scanVisit, type Visit } from './kept'
import { lineOf, rowOf, totalOf, type Line } from './lines'

const run = Date.now()
/** The interval (ms) for writing lines: a long list takes a moment, and the next code must not wait. */
const pace = 1000

/**
 * Keeps the lines that no bill has yet. A reload brings them back by itself; where the bill wants it (`isCachingData`)
 * they are also offered on its next visit, until it has saved them.
 */
export function useUnsavedLines({ isCachingData, cachedDataKey = '', qtyKey }: ScanRequest, lines: () => Line[]) {
  const t = useBillTexts()
  const storedVisit = scanVisit.get()
  const visit: Visit = { id: storedVisit && storedVisit.run !== run ? storedVisit.id : Date.now(), run }
  const isReload = visit.id === storedVisit?.id
  const toRow = (line: Line) => rowOf(line, qtyKey)
  const typed = useTyped({
    about: cachedDataKey ? () => cachedDataKey : 'address',
    held: () => (isCachingData || !lines().length ? undefined : lines().map(toRow)),
    sign: lines,
    question: false,
  })
  let isDeclined = false
  let timer: ReturnType<typeof setTimeout> | undefined
  const writtenCallbacks: (() => void)[] = []

  function save() {
    if (!timer) return
    clearTimeout(timer)
    timer = undefined
    keepScans(cachedDataKey, lines(), toRow)
    // Their codes are stored separately, and removed at the same moment, so that the disk gets both changes together.
    for (const settle of writtenCallbacks.splice(0)) settle()
  }

  function leave() {
    save()
    if (isCachingData) joinScans(cachedDataKey)
  }

  // When "pagehide" fires, an unloaded page has no time left to write.
  const leaving = ['visibilitychange', 'beforeunload']
  for (const event of leaving) window.addEventListener(event, leave)
  onScopeDispose(() => {
    for (const event of leaving) window.removeEventListener(event, leave)
    if (isCachingData) leave()
    clearTimeout(timer)
    timer = undefined
    if (scanVisit.get()?.id === visit.id) scanVisit.remove()
  })

  /** Asks whether to go on with these scans; undefined if the user goes back. */
  const askToRestore = (scans: ScanRow[]) => {
    const at = momentText(scansByBill.of(cachedDataKey).get()?.at)
    const pieces = totalOf(scans.map((row) => lineOf(row, qtyKey)))
    return dialogs.choose({
      title: '提示',
      content: [
        t('hasUnsaved', '当前单据有未保存的数据，是否带出？'),
        t('scannedHere', '{0} 在本机扫描的 {1} 件', at, pieces),
      ].join('\n'),
      confirmText: t('takeAlong', '带出'),
      cancelText: t('Clear', '清除'),
    })
  }

  return {
    /** The rows to begin with. */
    async restore(): Promise<ScanRow[]> {
      if (!isCachingData) return (await typed.resume()) ?? []
      // Another window may have saved them since.
      if (!isReload) await storage.readAgain()
      let scans = unsavedScans(cachedDataKey) ?? []
      // Going back discards nothing.
      if (scans.length && !isReload && (await askToRestore(scans)) === false) {
        clearCurrentCachedData(cachedDataKey)
        isDeclined = true
        scans = []
      }
      scanVisit.set(visit)
      return scans
    },
    /** Whether the user has discarded the scans of the last visit. Then its waiting codes don't count either. */
    isDeclined: () => isDeclined,
    /** Called when the lines have changed. */
    keep: () => void (isCachingData && (timer ??= setTimeout(() => whenIdle(save, 200), pace))),
    save,
    /** Settles when the lines as they are now are stored. */
    written: () => (timer ? new Promise<void>((settle) => writtenCallbacks.push(settle)) : Promise.resolve()),
    /** Asks the user before these lines are left behind. */
    mayLeave: typed.mayReplace,
  }
}
