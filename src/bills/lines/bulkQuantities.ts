import { showError } from '@/api'
import { dialogs, toast, withLoading } from '@/platform'
import type { Text } from '../billTexts'
import type { Bill, BillHeader } from '../kind'
import { reloadChanged } from '../reloadChanged'

/** Sets the quantities of all lines at once; the back end does it. */
export interface BulkChange {
  /** Nothing where there is nothing to lose. */
  ask?: Text
  done: Text
  send: () => Promise<unknown>
}

export const clearedQuantities = (send: BulkChange['send']): BulkChange => ({
  ask: ['clearTheQuantity', '确定要清除数量吗？'],
  done: ['ClearSuccess', '清除成功'],
  send,
})

export async function changeDtlQty<H extends BillHeader>(bill: Bill<H>, { ask, done, send }: BulkChange) {
  const { t } = bill
  // The bill is loaded anew afterwards.
  if (bill.isModify || bill.isDtlModify) return toast(t('saveChanges', '请先保存修改的明细数据！'))
  if (
    !bill.isModifiable ||
    (ask && !(await dialogs.confirm({ title: t('CodeRuleList15', '温馨提示'), content: t(...ask) })))
  )
    return
  // A colleague may be counting.
  if (!(await bill.accepts(t('carryOut', '执行')))) return
  try {
    await withLoading('loading...', send)
    toast(t(...done))
  } catch (error) {
    showError(error)
  }
  // Without an answer it may have been done all the same: the bill itself knows.
  await reloadChanged(bill, () => bill.loadOwn('all'))
}
