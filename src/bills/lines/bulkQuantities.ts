import { call, showError, type Text } from '@/api'
import { dialogs, toast, withLoading } from '@/platform'
import type { Bill, BillHeader } from '../bill/kind'
import { reloadChanged } from '../review/reloadChanged'

/** Sets the quantities of all lines at once; the back end does it. */
interface BulkChange {
  /** The question to the user; missing where there is nothing to lose. */
  questionText?: Text
  /** All pieces are taken off: the button says so. */
  clears?: boolean
  successText: Text
  send: () => Promise<unknown>
}

export async function changeDtlQty<H extends BillHeader>(
  bill: Bill<H>,
  { questionText, clears, successText, send }: BulkChange,
) {
  const { t } = bill
  const destroyOptions = clears && { confirmText: t('clearQty', '清除数量'), destroys: true }
  const question = () => {
    const replaces = !clears && bill.totalQty !== 0
    return [
      t(...questionText!),
      ...(replaces ? [t('replacesPieces', '已有的 {0} 件会被替换。', bill.totalQty)] : []),
    ].join('\n')
  }
  // Unsaved changes would be lost when the bill is reloaded.
  if (bill.isModify || bill.isDtlModify) return toast(t('saveChanges', '请先保存修改的明细数据！'))
  if (
    !bill.isModifiable ||
    // All lines are changed, and not only those that were searched for.
    !(await bill.search('')) ||
    (questionText &&
      !(await dialogs.confirm({ title: t('CodeRuleList15', '温馨提示'), content: question(), ...destroyOptions })))
  )
    return
  // A colleague may be counting, so changes are shown first.
  if (!(await bill.accepts(t('carryOut', '执行')))) return
  try {
    await withLoading('loading...', send)
    toast(t(...successText))
  } catch (error) {
    showError(error)
  }
  // Even without an answer the change may have been made, so the bill is reloaded to find out.
  await reloadChanged(bill, () => bill.loadOwn('all'))
}

/** Sets all quantities of a stock bill to 0; `path` names the service that does it. */
export const removeQuantities = <H extends BillHeader>(
  bill: Bill<H>,
  path: (method: string) => string,
  questionText?: Text,
) =>
  changeDtlQty(bill, {
    questionText,
    clears: true,
    successText: ['ClearSuccess', '清除成功'],
    send: () => call.post('inventoryPort', path('RemovalsQty'), { id: bill.id }),
  })

/** The actions on all quantities of a stock bill; `path` names the service that does them. */
export const bulkQuantities = <H extends BillHeader>(bill: Bill<H>, path: (method: string) => string) => ({
  clearQty: () => removeQuantities(bill, path, ['clearTheQuantity', '确定要清除数量吗？']),
  getSourceQty: () =>
    changeDtlQty(bill, {
      questionText: ['ConfirmSourceQty', '确认获取来源单申请数量？'],
      successText: ['GetScmSaleAgentOtherJob2', '获取成功'],
      send: () => call.put('inventoryPort', path('UpdateQtyByReq'), { id: bill.id }),
    }),
})
