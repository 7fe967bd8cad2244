import { call, showError } from '@/api'
import { useBillTexts } from '@/bills/texts'
import { dialogs, withLoading } from '@/platform'
import { playErrorSound } from '@/scan'
import { kept } from '@/store'
import { scanCalls } from './addresses'
import type { ScanJob } from './scanJob'

/** Shipments are picked by one user at a time, and reviewed by one. Returns whether this user may begin. */
export function useClaim({ kind: { claim }, bill: { id: dnId } }: ScanJob) {
  const t = useBillTexts()
  const ask = <T>(url: string, body: object) =>
    withLoading(t('loading', '加载中'), () => call.post<T>('sale', url, body))

  return async function mayScan() {
    if (!claim) return true
    try {
      const holder =
        Number((await ask<Record<string, unknown> | null>(scanCalls.holder, { dnId }))?.[claim.holder]) || 0
      if (holder && holder !== Number(kept.USER_INFO.get()?.userId)) {
        playErrorSound()
        await dialogs.alert({
          title: t('Tips', '提示'),
          content: t('ScanOrderOccupied', '当前单据已被占用，请重新选择出货单'),
        })
        return false
      }
      if (holder) return true
      const content = t('claimShipment', '开始后，这张出货单由您负责，其他人不能再扫描。')
      if (!(await dialogs.confirm({ content, confirmText: t('startScan', '开始扫描') }))) return false
      await ask(scanCalls.claim, { dnId, ...claim.as() })
      return true
    } catch (error) {
      showError(error)
      return false
    }
  }
}
