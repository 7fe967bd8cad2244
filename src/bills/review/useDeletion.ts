import { call, showError } from '@/api'
import { mayBeDone, refreshSet } from '@/changes'
import { patch } from '@/common'
import { dialogs, usePage, withLoading } from '@/platform'
import type { Operation } from '../bill/OperationMenu.vue'
import type { Bill, BillHeader } from '../bill/kind'
import { reloadChanged } from './reloadChanged'
import { isWithMaker } from './status'

/**
 * The operation that deletes an open bill, and closes its page. `request` is an address of the kind's service, or a
 * function that sends the request. `mayDelete` shows the user why not.
 */
export function useDeletion<H extends BillHeader>(
  bill: Bill<H>,
  request: string | (() => Promise<unknown>),
  mayDelete = () => true,
): () => Operation {
  const { t } = bill
  const { stack } = usePage()
  const send = () =>
    typeof request === 'string'
      ? call.delete(bill.kind.service ?? 'inventoryPort', request, { id: bill.id, ouId: bill.header.ouId })
      : request()

  async function handleDel() {
    if (!bill.can('Delete') || !mayDelete()) return
    if (!(await dialogs.destroy(t('sureDelete', '确定要删除吗？'), t('Delete', '删除')))) return
    if (!(await bill.accepts(t('Delete', '删除')))) return
    try {
      await withLoading(t('PendingDeletion', '删除中'), send)
      patch(bill, { isModify: false, isDtlModify: false })
      refreshSet()
      await stack.back()
    } catch (error) {
      showError(error)
      // The bill may be deleted all the same.
      if (mayBeDone(error)) await reloadChanged(bill)
    }
  }

  return () => ({
    text: t('Delete', '删除'),
    run: handleDel,
    destroys: true,
    isHidden: !bill.id || !isWithMaker(Number(bill.status)) || !bill.can('Delete'),
  })
}
