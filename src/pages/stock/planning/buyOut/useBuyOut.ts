import { call, showError } from '@/api'
import { useBill } from '@/bills/bill'
import { useEntries, usePipeline, wantsAnotherTry } from '@/bills/goods'
import { addUnsaved } from '@/bills/lines'
import { useDeletion, useReview } from '@/bills/review'
import { toast } from '@/platform'
import { useScope } from '@/store'
import type { GoodsRow } from '../goodsRow'
import { buyOutKind, headFault, newLine } from './buyOutOrder'
import { useScheme } from './useScheme'
import { useTransfer } from './useTransfer'

/** A buy-out order: its scheme, and the goods of that scheme that it holds until it is saved. */
export function useBuyOut() {
  const bill = useBill(buyOutKind(useScope()))
  const { t } = bill
  const scheme = useScheme(bill)
  const outsideText = () => t('notInBuyOut', '商品不在买断方案内!')

  const open = () => (bill.id ? bill.loadData() : bill.getSystemParams())
  void open()

  /** Goods outside the scheme have no price, and aren't added. */
  async function take(rows: GoodsRow[]): Promise<(() => void) | false> {
    if (!rows.length) return false
    try {
      const prices = await scheme.getProductsByBuyout()
      const schemeRows = rows.filter((row) => prices.has(row.productId))
      if (schemeRows.length < rows.length) toast(outsideText())
      const lines = schemeRows.map((row) => newLine(row, bill.id, prices.get(row.productId)!))
      return () => addUnsaved(bill, lines)
    } catch (error) {
      showError(error)
      return (await wantsAnotherTry(t)) && take(rows)
    }
  }
  const entries = useEntries(bill, { specConfirm: ({ add }) => take(add), fastConfirm: take })

  /** The products that may be entered; nothing when there are none, and the user has seen why. */
  async function mayEnter() {
    if (!bill.isModifiable) return undefined
    bill.fault = headFault(bill.header, t)
    if (bill.fault) return void toast(bill.fault.text)
    try {
      const ids = [...(await scheme.getProductsByBuyout()).keys()]
      if (!ids.length) toast(t('emptyBuyOut', '买断方案内没有商品'))
      return ids.length ? ids : undefined
    } catch (error) {
      return void showError(error)
    }
  }

  const path = (method: string) => `BuyOutOrder/${method}`
  const review = useReview(bill, {
    urls: {
      send: path('Send'),
      antiSend: path('AntiSend'),
      audit: path('Audit'),
      antiAudit: path('AntiAudit'),
      retrieval: path('Retrieval'),
    },
    hasAuditDialog: false,
    async before() {
      if (!bill.lines.length) toast(t('PleaseAddDetails', '请先添加明细！'))
      return bill.lines.length > 0
    },
    body: (_event, usual) => ({ ...usual, id: bill.id, ouId: bill.header.ouId }),
  })

  return {
    bill,
    scheme,
    review,
    open,
    transfer: useTransfer(bill),
    handleSave: usePipeline(bill).handleSave,
    deletion: useDeletion(bill, () => call.delete('mPlan', path('Delete'), { id: bill.id })),

    async handleAddDetail() {
      const ids = await mayEnter()
      const { ouId: outOuId } = bill.header
      if (!ids) return
      await entries.openAddDetail({
        productId: '',
        totalQty: bill.totalQty,
        isPassBatchAndUniqueVerify: true,
        httpParams: {
          id: 0,
          outOuId,
          outStockId: '',
          inOuId: '',
          inStockId: '',
          productCode: '',
          billType: 0,
          isCheckIsCombine: true,
          isCheckIsServiceCategory: true,
          ids,
        },
      })
    },
    async handleFastScan() {
      const ids = await mayEnter()
      if (ids)
        await entries.openScanPage({
          outOuId: bill.header.ouId,
          inOuId: '',
          ids,
          notInIdsMessage: outsideText(),
          inventoryStatus: [1, 2, 3, 4],
        })
    },
  }
}
