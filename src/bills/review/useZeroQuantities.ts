import { call, showError } from '@/api'
import { dialogs, withLoading } from '@/platform'
import type { Bill, BillHeader } from '../bill/kind'
import type { BillLine } from '../lines/line'

interface Rules {
  billType: number
  /** The name of the quantity, as users read it. */
  qtyName: () => string
}

/** All lines of a bill, to name goods by. Without an answer, the loaded ones are better than no message. */
export const linesToName = (bill: Pick<Bill, 'lines' | 'loadAll'>) => bill.loadAll().catch(() => bill.lines)

/**
 * Up to three goods without a quantity, by name: a piece of them may lie in the box unscanned. If there are more, the
 * shelf was empty.
 */
export async function fewWithoutQty(barcodes: string[], bill: Pick<Bill, 'lines' | 'loadAll'>) {
  if (barcodes.length > 3) return ''
  const lines = await linesToName(bill)
  const nameOf = (code: string) => {
    const line = lines.find(({ barcode, barCode }) => code === barcode || code === barCode)
    return [line?.productName, line?.specValueName].filter(Boolean).join(' ') || code
  }
  return `\n${barcodes.map(nameOf).join('、')}`
}

/** Deletes lines without a quantity before a bill is sent, if the user agrees. Returns whether the bill may be sent. */
export function useZeroQuantities<H extends BillHeader>(bill: Bill<H>, { billType, qtyName }: Rules) {
  const { t } = bill
  return async function checkBillDetailZeroQty({ completes = false } = {}) {
    const title = t('Tips', '提示')
    try {
      const { isAllZero, idList, barcodes } = await withLoading(t('loading', '加载中'), () =>
        call.post<{ isAllZero?: boolean; idList?: number[]; barcodes?: string[] }>(
          'inventoryPort',
          'PublicManagement/CheckBillDetailZeroQty',
          { billType, dataId: bill.id },
        ),
      )
      if (isAllZero) {
        // A colleague may have emptied the bill to count anew: this page must not say that there are pieces.
        if (bill.totalQty) await bill.loadData()
        const content = completes
          ? t('QuickAuditAllBillQtyZero', '整单商品数量为0，不允许完成，请调整！')
          : t('allBillQtyZero', '整单商品数量为0，不允许送审，请调整！')
        await dialogs.alert({ title, content })
        return false
      }
      if (!barcodes?.length) return true
      const names = [barcodes.length, qtyName()]
      const question = completes
        ? t('QuickAuditZeroQtyTip', '本单有{0}个条码的{1}为0，是否继续完成并删除数量为0的条码？', ...names)
        : t('zeroQtyTip', '本单有{0}个条码的{1}为0，是否继续送审并删除数量为0的条码？', ...names)
      const isSure = await dialogs.confirm({
        title,
        content: question + (await fewWithoutQty(barcodes, bill)),
        confirmText: completes ? t('QuickAuditGoToCheck', '继续完成') : t('goToSendCheck', '继续送审'),
      })
      return isSure && (await bill.saveData({ del: (idList ?? []).map((id) => ({ id }) as BillLine) }))
    } catch (error) {
      showError(error)
      return false
    }
  }
}
