import { computed, shallowRef } from 'vue'
import { call, GET_SYSTEM_PARAM, showError } from '@/api'
import { openNew, transferRecord, useBill } from '@/bills/bill'
import { useTips } from '@/bills/goods'
import { takeHeader } from '@/bills/header'
import { bulkQuantities } from '@/bills/lines'
import { isWithMaker, useDeletion, useReview, type ReviewEvent } from '@/bills/review'
import { dialogs, usePage } from '@/platform'
import { printBill, transferOutPrint } from '@/print'
import type { SelectRow } from '@/select'
import { billLocks } from './fieldLocks'
import { setInventoryPageBack, setInventoryPageStorage } from './kept'
import { ownSides } from './ownSides'
import { quickStocks } from './quickStocks'
import { quickTransfer, transferOut } from './transferOut'
import { useChecks } from './useChecks'
import { useGoods } from './useGoods'
import { useTransferHeader } from './useTransferHeader'

/** The transfer-out bill: the composables of every bill, with what only this one does. */
export function useTransferOut() {
  const page = usePage()
  const isQuick = page.query.text('type') === 'quickAllocation'
  const bill = useBill(isQuick ? quickTransfer : transferOut)
  const { t, scope } = bill
  const stocks = shallowRef<SelectRow[]>([])

  const header = useTransferHeader(bill, {
    parameters: () => bill.parameters.values,
    scope,
    locks: billLocks,
    quickStocks: () => stocks.value,
    ouChanged: bill.getSystemParams,
  })
  const askUser = useTips()
  const checks = useChecks(bill, askUser)
  const goods = useGoods(bill, checks, askUser)

  const path = (method: string) => `InvMoveInoutManagement/${method}`
  const review = useReview(bill, {
    asksToUndo: true,
    urls: {
      send: path('SendBatch'),
      antiSend: path('AntiSendBatch'),
      audit: path('AuditBatch'),
      antiAudit: path('AntiAuditBatch'),
      retrieval: path('Retrieval'),
      quickAudit: path('MoveInoutFastAudit'),
    },
    noLines: ['PleaseAddDetails', '请添加明细!'],
    body: (event, usual) => (event === 'quickAudit' ? { id: bill.id } : usual),
    before: mayReview,
    async after(event, reply) {
      if (reply?.[0]?.status !== 4 || event === 'quickAudit') return
      // The chain may want its receipts counted by hand.
      if (event === 'audit') {
        const { KC0011 } = await GET_SYSTEM_PARAM({ ouId: scope.ouId })
        if ([2, 3, 4, 5, 6].includes(Number(KC0011))) return
      }
      await fillReceipt()
    },
  })

  /** Fills the receipt with the sent quantities. This page can't do it later, so a failure can be tried again. */
  async function fillReceipt(): Promise<unknown> {
    try {
      return await call.post('inventoryPort', `InvMoveInManagement/OutToInTransfer?MoveId=${bill.id}`)
    } catch (error) {
      showError(error)
      const content = t('receiptNotFilled', '已审核，但调入数量没有生成')
      return (await dialogs.confirm({ content, confirmText: t('again', '重试') })) && fillReceipt()
    }
  }

  async function mayReview(event: ReviewEvent) {
    const isSending = event === 'send' || event === 'quickAudit'
    if (isSending) {
      const isFine =
        (await checks.checkSafetyInv()) &&
        (await checks.checkProhibitProduct()) &&
        (await checks.checkBillDetailZeroQty({ completes: event === 'quickAudit' }))
      if (!isFine) return false
    }
    if (bill.header.isAdjust) return true
    if (isSending)
      return goods.checkStock({}, { btnTxt: t('goToSendCheck', '继续送审'), hasAutoAdjust: bill.isModifiable })
    return event !== 'audit' || goods.checkStock({}, { btnTxt: t('goToCheck', '继续审核'), hasAutoAdjust: false })
  }

  async function begin(isFresh: boolean) {
    if (!(await bill.getSystemParams())) return
    if (isQuick) stocks.value = await quickStocks(scope)
    if (!isFresh) return
    const { values } = bill.parameters
    const sides = ownSides(values, scope, stocks.value)
    if (values.KC0072 === '0') sides.out.ou = sides.in.ou = true
    header.preset(sides, scope)
    if (scope.isStore && values.KC0025 === '1') await header.getRceivingInfo()
    await header.getMoveType()
  }
  const open = () => (bill.id ? bill.loadData() : openNew(bill, begin))
  void open()

  page.onShow(() => setInventoryPageBack.take((edited) => takeHeader(bill, edited)))

  return {
    bill,
    header,
    goods,
    review,
    isQuick,
    /** The goods of this quick transfer haven't left, and this page can't review it. */
    awaitsReview: computed(() => isQuick && !!bill.id && !bill.isModified && isWithMaker(Number(bill.status))),
    /** Opens the bill on its usual page, with all its actions. */
    openUsual: () =>
      page.stack.redirect(`/pages/inv/transferOutOfStock/transferOutOfStockDetail?id=${encodeURIComponent(bill.id)}`),
    open,
    deletion: useDeletion(bill, path('Delete')),

    /** Opens the page with the rest of the header, which returns it changed. */
    goMore: () =>
      page.openWith(
        setInventoryPageStorage,
        { data: bill.header, isModifiable: bill.isModifiable, defaParams: { systemParams: bill.parameters.values } },
        '/pages/inv/transferOutOfStock/transferOutOfStockMore',
      ),

    ...bulkQuantities(bill, path),

    print: () =>
      printBill({
        allowed: bill.can('Print'),
        isModified: bill.isModify || bill.isDtlModify,
        template: path('Print'),
        record: async () =>
          transferOutPrint({
            header: { ...bill.header },
            ...(await transferRecord.allLines(bill.id)),
            rules: bill.parameters.values,
          }),
      }),
  }
}
