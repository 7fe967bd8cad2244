import { showError } from '@/api'
import { useBill, type Bill } from '@/bills/bill'
import { usePipeline, wantsAnotherTry } from '@/bills/goods'
import type { ProductGroup } from '@/bills/lines'
import { isSound, useReview } from '@/bills/review'
import { FLOAT_CALC, GetDateTime, patch } from '@/common'
import { dialogs, toast, usePage, withLoading } from '@/platform'
import { useScope } from '@/store'
import { newBillRows } from '../headerRows'
import {
  customerModifyData,
  customerModifyResult,
  selectSourceConfig,
  selectSourceResult,
  type SourceChoice,
} from '../kept'
import { kinds } from '../kinds'
import { openBill } from '../openBill'
import type { SaleHeader } from '../saleHeader'
import { sourceQuestion } from '../sourceQuestion'
import { endingActivity, useActivity } from '../useActivity'
import { useRelatedBills } from '../useRelatedBills'
import { changedLines, changeOrder, withCancelQty, type ChangeLine } from './changeOrder'

const kind = kinds.saleSoChange

/** An order changed after the fact: pieces are cancelled, or delivered on another day. */
export function useChangeOrder() {
  const page = usePage()
  const scope = useScope()
  const rowsForNewBill = newBillRows(kind, scope, () => bill.parameters.values)
  const bill: Bill<SaleHeader> = useBill(
    changeOrder(scope, {
      parameters: () => bill.parameters.values,
      newBillRows: () => rowsForNewBill,
      searched: () => bill.searched,
    }),
  )
  const { t } = bill
  const { handleSave } = usePipeline(bill)

  const path = (method: string) => `SaleSoChange/${method}`
  const review = useReview(bill, {
    urls: {
      send: path('Send'),
      audit: path('Audit'),
      antiSend: path('AntiSend'),
      antiAudit: path('AntiAudit'),
      retrieval: path('Retrieval'),
    },
    hasAuditDialog: false,
    async before() {
      const isEmpty = !bill.totalCount && !bill.searched
      if (isEmpty) toast(t('PleaseAddDetails', '请添加明细'))
      return !isEmpty
    },
  })

  const open = () => openBill(bill, page)
  void open()

  function change(fields: Partial<SaleHeader>) {
    patch(bill.header, endingActivity(bill.header, fields))
    bill.isModify = true
  }

  /** Lines that are changed wait for the next save. */
  function changeLines(lines: ChangeLine[], fields: Partial<ChangeLine>) {
    if (!bill.isModifiable) return
    for (const line of lines) patch(line, fields, { rowStatus: 'upd' })
    bill.isDtlModify = true
  }

  /** Sets the same quantity for all sizes, limited to what is left of each. */
  async function setEach(product: ProductGroup, qty: number) {
    const lines: ChangeLine[] = await bill.linesOf(product)
    const remainingQtyOf = (line: ChangeLine) => Number(line.surplusQty ?? qty)
    const short = lines.filter((line) => remainingQtyOf(line) < qty)
    if (short.length) toast(t('lessLeft', '{0} 个规格的剩余数量不足 {1}，按剩余数量取消', short.length, qty))
    for (const line of lines) {
      const cancelQty = Math.min(qty, remainingQtyOf(line))
      bill.totalQty = FLOAT_CALC.add(bill.totalQty, FLOAT_CALC.subtract(cancelQty, Number(line.cancelQty || 0)))
      changeLines([line], withCancelQty(line, cancelQty))
    }
  }

  async function selectSourceConfirm(choice: SourceChoice) {
    const { selection } = choice
    while (!(await withLoading(t('loading', '加载中'), bill.isReady))) if (!(await wantsAnotherTry(t))) return
    if (selection.some((row) => !Number(row.qty))) {
      return dialogs.alert({
        title: t('Tips', '提示'),
        content: t('SalesAppTips001', '所选数据明细包含销售数量为0的数据！'),
      })
    }
    try {
      const linesOnBill: ChangeLine[] = await bill.loadAll()
      const rowsToAdd = selection.filter(
        (row) => !linesOnBill.some(({ soDtlId }) => Number(soDtlId) === Number(row.id)),
      )
      if (rowsToAdd.length < selection.length) toast(t('alreadyOnBill', '单据中已有的商品没有重复添加'))
      if (rowsToAdd.length) await bill.saveData({ add: changedLines(rowsToAdd, bill.header) })
    } catch (error) {
      showError(error)
      if (await wantsAnotherTry(t)) await selectSourceConfirm(choice)
    }
  }
  page.onShow(() => {
    customerModifyResult.take((edited) => {
      change(edited)
      void bill.getSystemParams()
    })
    selectSourceResult.take(selectSourceConfirm)
  })

  return {
    setEach,
    bill,
    rowsForNewBill,
    review,
    open,
    change,
    handleSave,
    changeLines,
    withCancelQty,
    activity: useActivity(bill, change),
    transfers: useRelatedBills(kind, bill),
    setDate: (lines: ChangeLine[], date: Date) =>
      changeLines(lines, { deliveryDate: date, deliveryDateStr: GetDateTime(date, 'date') }),

    async handleAddGoods() {
      if (!bill.isModifiable) return
      const fault =
        (!bill.header.customerName && t('chooseClientFirst', '请先选择客户')) ||
        (bill.isDtlModify && t('saveChanges', '请先保存修改的明细数据！'))
      if (fault) return toast(fault)
      if (!(bill.id ? await bill.search('') : isSound(bill))) return
      await page.openWith(
        selectSourceConfig,
        sourceQuestion(kind, bill.header),
        `/pages/WholesaleApp/selectSource/selectSource?type=${kind.type}&hasConfig=true&isDtl=true&billCode=`,
      )
    },
    modifyCustomerData: () =>
      page.openWith(
        customerModifyData,
        { dataModel: bill.header, isModifiable: bill.isModifiable, systemParams: bill.parameters.values },
        `/pages/WholesaleApp/salesOrderDocuments/customerModify?type=${kind.type}`,
      ),
  }
}
