import { ref } from 'vue'
import { reasonOf, showError } from '@/api'
import { fastResult, stockStorageTipsResult } from '@/bills/questions'
import { useBillTexts } from '@/bills/texts'
import { dialogs, events, toast, usePage } from '@/platform'
import { besides, scannedSince, type Line } from './lines'
import type { ScanRequest } from './request'
import type { Sheet } from './useSheet'

/**
 * Hands the lines to the bill: by event while this page waits, through storage, or through the local table. Asks before
 * the page is left without them.
 */
export function useHandBack(
  { emitKey, pageKey, isLocalDatabase, cachedDataKey, qtyKey }: ScanRequest,
  sheet: Sheet,
  allCounted: () => Promise<boolean>,
  confirmRefused: () => Promise<boolean>,
) {
  const t = useBillTexts()
  const { stack, isShown, onLeave, onHold } = usePage()
  const isFinishing = ref(false)
  /** The lines that the bill has been given, and whether it has saved them. */
  let takenLines: Line[] | undefined
  let isSaved = false
  let takenAt = 0
  const sinceTaken = () => (takenLines ? scannedSince(takenLines, sheet.lines.value) : [])

  async function hand() {
    const at = sheet.lines.value.findIndex((line) => line.qty === '')
    if (at >= 0) {
      const { barcode, barCode } = sheet.lines.value[at]
      return toast(t('OfflineScanLang9', '条码: {0} 数量异常，请先检查。行数：{1}。', barcode || barCode, at + 1))
    }
    if (isLocalDatabase) return stack.back()
    // Written before the bill saves them, or they would come back as unsaved.
    await sheet.flush()
    takenLines = sheet.lines.value
    takenAt = performance.now()
    isSaved = false
    if (emitKey) {
      if (!events.emit(emitKey, sheet.rows(), pageKey))
        toast(t('openerGone', '单据已关闭，请返回后从单据中重新打开扫描'))
      return
    }
    fastResult.set(sheet.rows())
    await stack.back()
  }

  events.on('fastSaveEnd', async () => {
    if (!takenLines) return
    isSaved = isFinishing.value = true
    // A code that was still being looked up wasn't among them.
    const isComplete = await allCounted()
    isFinishing.value = false
    const newLines = sinceTaken()
    if (isComplete && !newLines.length) return void (isShown.value && stack.back())
    takenLines = undefined
    sheet.replaceLines(newLines)
    toast(t('scannedMeanwhile', '之前的商品已保存。保存时又扫描的，请再点一次“确定”'))
  })

  // A reload has come between the bill's save and its answer.
  events.on('scansSaved', async (key, rows) => {
    if (key !== cachedDataKey) return
    await sheet.ready()
    sheet.replaceLines(besides(rows, sheet.lines.value, qtyKey))
    takenLines = undefined
    if (!sheet.lines.value.length && isShown.value) await stack.back()
  })

  /**
   * Whether the user's choice on the tips page may lead past this one: the bill goes on with the lines that it was given.
   */
  async function mayPass() {
    if ((await allCounted()) && !sinceTaken().length) return true
    stockStorageTipsResult.remove()
    toast(t('scannedSinceThen', '确定后又扫描了商品，请再点一次“确定”'))
    return false
  }
  // Even if its pieces are kept for the next visit, no other bill may take this page's place: the next pieces would
  // count there.
  onHold(() => sheet.lines.value.length > 0)
  onLeave(async () => {
    if (!isLocalDatabase) {
      if (takenLines && emitKey && stockStorageTipsResult.get()) return mayPass()
      const isSettled = !!takenLines && (isSaved || !emitKey) && !sinceTaken().length
      return isSettled || sheet.mayLeave()
    }
    try {
      // Below another page, codes wait until this page is closed, and are written then.
      if (isShown.value) await allCounted()
      if (isShown.value && !(await confirmRefused())) return false
      await sheet.flush()
      return true
    } catch (error) {
      return dialogs.confirm(t('notOnDevice', '{0}。最后的盘点数量没有保存到本机，确定离开？', reasonOf(error)))
    }
  })

  return {
    isFinishing,
    async finish() {
      // A second tap must not bring the same lines into the bill twice.
      if (takenLines === sheet.lines.value && performance.now() - takenAt < 1000) return
      isFinishing.value = true
      try {
        if ((await allCounted()) && (await confirmRefused())) await hand()
      } catch (error) {
        showError(error)
      } finally {
        isFinishing.value = false
      }
    },
  }
}
