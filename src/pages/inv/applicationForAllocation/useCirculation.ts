/*
 * Asks the user to confirm, posts one request, and opens the transfer that the answer names. An
 * error is shown, and its outcome then decides whether the list is left alone, refreshed, or
 * handed on as unanswered.
 */
import { onUnmounted } from 'vue'
import { call, showError, type Outcome } from '@/api'
import { circulationUnanswered, refreshSet, useBillList } from '@/bills'
import { navigateForPad } from '@/components'
import { dialogs, withLoading } from '@/platform'
import { circulationList } from './circulationList'
import type { ListedRequest } from './requestQuery'

/** Turns requests into transfers. */
export function useCirculation() {
  const list = useBillList(circulationList)
  const { t } = list
  let hasMade = false
  // The list of transfers below this page has one more to show.
  onUnmounted(() => hasMade && refreshSet())

  async function popupOpen({ id, ouId, billCode, outStockName, inStockName, qty }: ListedRequest) {
    const content = t('circulateThis', '把申请单 {0} 流转为调拨出库单？{1} → {2}，{3} 件', billCode, outStockName, inStockName, qty)
    if (!(await dialogs.confirm({ title: t('Tips', '提示'), content, confirmText: t('Circulation', '流转') }))) return
    let outcome: Outcome | undefined
    await withLoading(t('TransferCenter', '流转中'), async () => {
      try {
        const made = await call.post<{ id: number }>('inventoryPort', 'InvMovereqManagement/Circulation', { id, ouId, debounce: true })
        // Set before navigating, because the unmount hook reads it and opening the transfer may
        // take this page away.
        hasMade = true
        navigateForPad('reset', { url: `/pages/inv/transferOutOfStock/transferOutOfStockDetail?id=${made.id}`, control: 'right' })
      } catch (error) {
        showError(error)
        outcome = (error as { outcome?: Outcome }).outcome
      }
    })
    if (outcome === 'refused') return
    // Success also ends here, since outcome is then still undefined, and so does an error that
    // carries no outcome.
    if (outcome !== 'unknown') return list.rows.refresh()
    // Without a clear answer the transfer may exist, so it counts as made.
    hasMade = true
    await circulationUnanswered(list)
  }

  return { list, popupOpen }
}
