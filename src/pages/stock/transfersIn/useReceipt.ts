import { call, showError } from '@/api'
import { transferRecord, useBill } from '@/bills/bill'
import { bulkQuantities, changeDtlQty, type BillLine, type ProductGroup } from '@/bills/lines'
import { useReview, type BillButton } from '@/bills/review'
import { FLOAT_CALC } from '@/common'
import { hasModule } from '@/components'
import { pageAddress, usePage, withLoading } from '@/platform'
import { printBill, transferInPrint } from '@/print'
import { isByCodes, uniqueModeIn } from '@/scan'
import { transferReceiptQtyTips } from './kept'
import { differenceOf } from './receiving'
import { codesOnBill, transferReceipt } from './transferReceipt'
import { useArrivals } from './useArrivals'

const path = (method: string) => `InvMoveInManagement/${method}`

/** The receipt of a transfer: what has arrived, against what was sent. */
export function useReceipt() {
  const { openWith } = usePage()
  const bill = useBill(transferReceipt)
  const { t } = bill
  const goods = useArrivals(bill)

  const review = useReview(bill, {
    asksToUndo: true,
    urls: {
      send: path('SendBatch'),
      antiSend: path('AntiSendBatch'),
      audit: path('AuditBatch'),
      antiAudit: path('AntiAuditBatch'),
      retrieval: path('Retrieval'),
    },
    async before(event, button) {
      if (event !== 'send' && event !== 'audit') return true
      if (!(await checkOutQtyAndInQtyEqual(button))) return false
      // The audit doesn't wait for this request, and goes on without it.
      if (event === 'audit')
        call
          .post('inventoryPort', `${path('OutToOutTransfer')}?MoveId=${bill.id}`, undefined, { quiet: true })
          .catch(console.error)
      return true
    },
  })

  /** The check returns no product names, so they are taken from the loaded lines. */
  const withProductName = (line: BillLine) => ({
    ...line,
    productName: line.productName || bill.lines.find(({ skuCode }) => skuCode === line.skuCode)?.productName || '',
  })

  /** The page on which this receipt is completed with the goods that have arrived. */
  function scanAddress() {
    const { billCode, manualCode, remark, inStockId, inStockName } = bill.header
    return pageAddress('/pages/inv/inboundScanning/transferStockInScan/transferStockInScanDetail', {
      ...{ id: bill.id, billCode, manualCode, remark },
      ...{ stockId: inStockId, stockName: inStockName, businessStatus: 3 },
    })
  }

  /** Shows the goods that did not arrive as they were sent. Returns whether there are none. */
  async function checkOutQtyAndInQtyEqual({ event, label, labelLang }: BillButton) {
    try {
      const notEqualData = await withLoading(t('CheckingQuantityDifferences', '检查数量差异中'), () =>
        call.post<BillLine[] | null>('inventoryPort', `${path('MoveInSendCheck')}?moveId=${bill.id}`),
      )
      if (!notEqualData?.length) return true
      // A colleague may have counted anew: this page must not say that everything has arrived.
      await bill.loadData()
      // Without an answer, goods in later lines are shown by their codes alone.
      await bill.loadAll().catch(console.error)
      const refusal = t('notAllArrived', '以下商品调入数量不等于调出数量, 无法{0}!', t(labelLang, label))
      // A receipt under review can't be scanned.
      const isScannable = event === 'send'
      // Pieces that arrived in another batch than they were sent in aren't surplus.
      const differenceBySku = new Map<string, number>()
      for (const line of notEqualData)
        differenceBySku.set(line.skuCode, FLOAT_CALC.add(differenceBySku.get(line.skuCode) ?? 0, differenceOf(line)))
      const hasExcess = [...differenceBySku.values()].some((qty) => qty > 0)
      const advice = hasExcess
        ? t('takeOutExcess', '多收的不能入库：请拿出来，在单上减掉，并告诉调出方。')
        : t('closeShortByScan', '确实少收时，请在“调拨入库扫描”中打开此单，点“扫描完成”按实收数量入库。')
      const message = isScannable ? `${refusal}\n${advice}` : refusal
      const mayScan = isScannable && !hasExcess && (await hasModule('inboundScanningForShopTools').catch(() => false))
      await openWith(
        transferReceiptQtyTips,
        {
          id: bill.id,
          message,
          notEqualData: notEqualData.map(withProductName),
          ...(mayScan && { scanAddress: scanAddress() }),
        },
        '/pages/inv/transferReceipt/transferReceiptQtyTips/transferReceiptQtyTips',
      )
    } catch (error) {
      showError(error)
    }
    return false
  }

  /** A product with all its sizes, and those of them whose pieces have arrived by their codes: these are only scanned. */
  async function productToCount(group: ProductGroup) {
    const mode = uniqueModeIn(bill.parameters.values)
    try {
      const skuList = await bill.linesOf(group)
      // If all such goods can only be scanned, no request is needed.
      const mayBeTyped = bill.isModifiable && mode !== 'whole' ? skuList : []
      const arrived = mayBeTyped.filter((line) => line.uniqueMgt && Number(line.inQty) > 0)
      const codesBySku = new Map(
        await withLoading(t('loading', '加载中'), () =>
          Promise.all(
            arrived.map(async ({ skuId }) => [skuId, [...(await codesOnBill(bill.header, [skuId]))]] as const),
          ),
        ),
      )
      const scanned = skuList.filter((line) => isByCodes(line, codesBySku.get(line.skuId) ?? [], mode))
      return { ...group, skuList, scanned }
    } catch (error) {
      showError(error)
    }
  }

  void bill.loadData()

  return {
    productToCount,
    bill,
    goods,
    review,
    clearQty: bulkQuantities(bill, path).clearQty,
    /** Everything has arrived: takes over the sent quantities. */
    takeOutQty: () =>
      changeDtlQty(bill, {
        questionText: ['ConfirmInObtain', '确认调入数量获取调出数量？'],
        successText: ['GetScmSaleAgentOtherJob2', '获取成功'],
        send: () => call.post('inventoryPort', `${path('OutToInTransfer')}?moveId=${bill.id}`, {}),
      }),

    print: () =>
      printBill({
        allowed: bill.can('Print'),
        isModified: bill.isModify || bill.isDtlModify,
        template: path('Print'),
        record: async () =>
          transferInPrint({
            header: { ...bill.header },
            ...(await transferRecord.allLines(bill.id)),
            rules: bill.parameters.values,
          }),
      }),
  }
}
