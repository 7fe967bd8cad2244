import { useBill, type Bill } from '@/bills/bill'
import { pendingChanges, useTips } from '@/bills/goods'
import { getDefaultFinanceClass } from '@/bills/header'
import { savedCodes, type BillLine, type ProductGroup } from '@/bills/lines'
import { hasWarehouse, useReview } from '@/bills/review'
import { patch } from '@/common'
import { dialogs, toast, usePage } from '@/platform'
import { useScope } from '@/store'
import { moreThanOrdered, orderedQty } from './editorColumns'
import { newBillRows } from './headerRows'
import { customerModifyResult, customerModifyData } from './kept'
import { movesStock, type SaleKind } from './kinds'
import { GET_CUSTOMER_DATA } from './masterData'
import { openBill } from './openBill'
import { write } from './prices'
import { paramsChecker, saleBill } from './saleBill'
import { deliveryFrom, type SaleHeader } from './saleHeader'
import { endingActivity, useActivity } from './useActivity'
import { useAmounts } from './useAmounts'
import { useAttachments } from './useAttachments'
import { useRelatedBills } from './useRelatedBills'
import { useSaleGoods } from './useSaleGoods'
import { useSaleStock } from './useSaleStock'

/** A wholesale bill: the composables of every bill, with the behaviour of wholesale. */
export function useSaleBill(kind: SaleKind) {
  const page = usePage()
  const scope = useScope()
  const rowsForNewBill = newBillRows(kind, scope, () => bill.parameters.values)
  const bill: Bill<SaleHeader> = useBill(
    saleBill(kind, scope, {
      parameters: () => bill.parameters.values,
      newBillRows: () => rowsForNewBill,
      searched: () => bill.searched,
    }),
  )
  const { t } = bill
  const checkStock = useSaleStock(kind, bill, useTips())
  const goods = useSaleGoods(kind, bill, checkStock)

  const attachments = useAttachments(bill)
  /** Opens the page for the whole header, which returns it changed. */
  const modifyCustomerData = () =>
    page.openWith(
      customerModifyData,
      { dataModel: bill.header, isModifiable: bill.isModifiable, systemParams: bill.parameters.values },
      `/pages/WholesaleApp/salesOrderDocuments/customerModify?type=${kind.type}`,
    )
  const path = (method: string) => `${kind.api}/${method}`
  const review = useReview(bill, {
    asksToUndo: movesStock(kind),
    urls: {
      send: path('Send'),
      audit: path('Audit'),
      antiSend: path('AntiSend'),
      antiAudit: path('AntiAudit'),
      retrieval: path('Retrieval'),
    },
    hasAuditDialog: false,
    async before(event) {
      if (event === 'send' && !attachments.uploads.mayGoOut()) return false
      const isEmpty = !bill.totalCount && !bill.searched
      if (isEmpty) toast(t('PleaseAddDetails', '请添加明细'))
      if (isEmpty) return false
      if (event === 'send' && kind.madeOf && kind.needsStock(bill.parameters.values) && !hasWarehouse(bill)) {
        // This page has no field for the warehouse.
        if (bill.isModifiable) void modifyCustomerData()
        return false
      }
      // An order for more than the stock is reduced to it, or waits.
      if (event === 'send')
        return checkStock(
          {},
          {
            btnTxt: t('goToSendCheck', '继续送审'),
            hasConfirm: !!kind.stockCheck?.mayBeShort,
            hasAutoAdjust: bill.isModifiable,
          },
        )
      return event !== 'audit' || checkStock({}, { btnTxt: t('goToCheck', '继续审核'), hasAutoAdjust: false })
    },
  })

  /** The customer's terms and the usual account. */
  async function takeTerms() {
    const { header } = bill
    if (header.customerId && 'priceModeId' in header) {
      const terms = await GET_CUSTOMER_DATA(header, bill.parameters.values)
      patch(header, terms?.fields, terms && deliveryFrom(kind, header, terms.address))
    }
    const usual = kind.newBillFields.includes('financeClassId')
      ? await getDefaultFinanceClass(header.saleOuId)
      : undefined
    if (usual) Object.assign(header, { financeClassId: usual.id, financeClassName: usual.name })
  }

  const open = () => openBill(bill, page, takeTerms)
  /** The line whose quantity is being typed, as it was before: "1" on the way to 1000 must not round its price. */
  let entered: { line: BillLine; lineBefore: BillLine } | undefined
  void open()

  function change(fields: Partial<SaleHeader>) {
    if (!Object.keys(fields).length) return
    patch(bill.header, endingActivity(bill.header, fields))
    bill.isModify = true
  }
  page.onShow(() =>
    customerModifyResult.take((edited) => {
      change(edited)
      // Another organisation has other settings.
      void bill.getSystemParams()
    }),
  )

  return {
    bill,
    rowsForNewBill,
    goods,
    review,
    open,
    change,
    amounts: useAmounts(bill),
    activity: useActivity(bill, change),
    attachments,
    // A file that arrives during a save would be lost: the header is loaded anew after it.
    handleSave: async () => attachments.uploads.mayGoOut() && goods.handleSave(),
    transfers: useRelatedBills(kind, bill),

    enterLine: (line: BillLine) => void (entered = { line, lineBefore: { ...line } }),
    /** Sets a typed quantity in a line, and calculates its amounts. */
    setQty(line: BillLine, qty: number) {
      if (entered?.line === line) patch(line, entered.lineBefore, { rowStatus: line.rowStatus })
      const most = orderedQty(kind, line) ?? Infinity
      if (qty > most) toast(t(...moreThanOrdered))
      write(kind, bill, line, kind.qtyKey, Math.min(qty, most))
    },

    /** Saves the edited lines of one product, with all that was typed on the page before: the lines are loaded anew. */
    async goodsModifyConfirm(edited: BillLine[]) {
      const { add: _none, upd, del, uniqueDel } = pendingChanges(bill)
      const others = upd.filter((line) => !edited.some(({ id }) => id === line.id))
      const lines = [...others, ...edited]
      const isGone = (line: BillLine) => edited.includes(line) && Number(line[kind.qtyKey]) <= 0
      const qtyBefore = ({ id }: BillLine) => Number(bill.lines.find((line) => line.id === id)?.[kind.qtyKey])
      // Only the user knows which pieces stay.
      const hasExtraCodes = edited.some((line) => {
        const qty = Number(line[kind.qtyKey])
        return line.uniqueMgt && !isGone(line) && qty < qtyBefore(line) && savedCodes(line, kind.codes).length > qty
      })
      const fault =
        paramsChecker(kind, bill, lines, t) ?? (hasExtraCodes && t('extraCodes', '请先在 SN 中删除多出的唯一码'))
      if (fault) {
        toast(fault)
        return false
      }
      const changes = { upd: lines.filter((line) => !isGone(line)), del: [...del, ...lines.filter(isGone)], uniqueDel }
      return (await checkStock(changes)) && bill.saveData(changes)
    },

    /** Deletes a product with all its sizes, including those that aren't loaded yet. */
    async goodsDel(product: ProductGroup) {
      if (!bill.isModifiable) return false
      if (bill.isDtlModify) toast(t('saveChanges', '请先保存修改的明细数据！'))
      if (
        bill.isDtlModify ||
        !(await dialogs.destroy(t('ConfirmDeleteCurrentProduct', '确定删除当前商品?'), t('Delete', '删除')))
      )
        return false
      return bill.saveData({ del: await bill.linesOf(product) })
    },

    modifyCustomerData,
  }
}
