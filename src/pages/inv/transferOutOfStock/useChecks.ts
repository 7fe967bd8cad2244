import { shallowRef } from 'vue'
import { call, showError } from '@/api'
import {
  batchColumns, useForbiddenGoods, type AskUser, type Bill, type BillLine, type LineChanges, type OpenQuantity, type ReviewEvent, type StockStorageSetting, type TransferHeader,
} from '@/bills'
import { dialogs, toast, withLoading } from '@/platform'
import { overdrawn, takesAnyQuantity, type SourceRow } from './sourceRules'
import { billType } from './transferOut'

const [barcode, productCode] = batchColumns
const goods = [barcode, productCode, { label: '商品名称', language: 'ProductName', prop: 'productName' }]

/** What the back end is asked before lines or the bill go on. Each answers whether they may, and has told the user if not. */
export function useChecks(bill: Bill<TransferHeader>, askUser: AskUser) {
  const { t } = bill
  const KC0043 = () => bill.parameters.values.KC0043
  /** What is still open on the source request; nothing for a bill without one. */
  const sourceDtl = shallowRef<OpenQuantity[]>()

  /** Before scanning: loads what is open, and stops when nothing is. */
  async function getSourceDtl() {
    const { sBillNo, sBillTypeid } = bill.header
    if (!sBillNo || sBillTypeid !== 11) return true
    try {
      sourceDtl.value = await withLoading(t('loading', '加载中'), () =>
        call.post<OpenQuantity[]>('inventoryPort', 'PublicManagement/SbillDateQuery', { billCode: sBillNo, billType }),
      )
    } catch (error) {
      showError(error)
      return false
    }
    if (takesAnyQuantity(KC0043()) || sourceDtl.value.some((row) => row.qty !== 0)) return true
    toast(t('noMoreSourceQty', '来源单没有更多可添加数量了！'))
    return false
  }

  /** More must not go out than was asked for. When the back end can't say, the lines go on: it checks again itself. */
  async function checkQty(changes: LineChanges) {
    const { id, sBillNo } = bill.header
    if (!sBillNo) return true
    let rows: SourceRow[]
    try {
      rows = await withLoading(t('CheckingQuantityDifferences', '检查数量差异中'), () =>
        call.get('inventoryPort', 'InvMoveInoutManagement/GetCheckSbill', { sBillNo, id }),
      )
    } catch (error) {
      showError(error)
      return true
    }
    const excess = overdrawn(rows, changes, KC0043())
    if (excess === 'foreign') {
      await dialogs.alert({ title: t('CodeRuleList15', '提示'), content: t('SourceOrderCant', '来源单不允许新增明细') })
      return false
    }
    if (!excess.length) return true
    await askUser({
      title: t('QuantityDifferencePrompt', '数量差异提示'),
      tips: t('transferOutOfStockTip', '调出数量大于剩余申请数量,请检查以下商品!'),
      data: excess as unknown as StockStorageSetting['data'],
      hasConfirm: false,
      cols: [
        barcode,
        productCode,
        { label: '申请数量', language: 'applyQty', prop: 'reqQty', isNumber: true },
        { label: '调出数量', language: 'quantityTransferred', prop: 'qty', isNumber: true },
        { label: '差异数量', language: 'differenceInvQty', prop: 'diffQty', isNumber: true },
      ],
    })
    return false
  }

  const { checkSafetyInv, checkProhibitProduct } = useForbiddenGoods(bill, askUser, { billType, cols: goods })

  /** Lines without a quantity are deleted first, if the user agrees. */
  async function checkBillDetailZeroQty(event: ReviewEvent) {
    const completes = event === 'quickAudit'
    const title = t('Tips', '提示')
    try {
      const { isAllZero, idList, barcodes } = await withLoading(t('loading', '加载中'), () =>
        call.post<{ isAllZero?: boolean; idList?: number[]; barcodes?: string[] }>(
          'inventoryPort', 'PublicManagement/CheckBillDetailZeroQty', { billType, dataId: bill.id },
        ),
      )
      if (isAllZero) {
        const content = completes
          ? t('QuickAuditAllBillQtyZero', '整单商品数量为0，不允许完成，请调整！')
          : t('allBillQtyZero', '整单商品数量为0，不允许送审，请调整！')
        await dialogs.alert({ title, content })
        return false
      }
      if (!barcodes?.length) return true
      const names = [barcodes.length, t('OutQty', '调出数量')]
      const isSure = await dialogs.confirm({
        title,
        content: completes
          ? t('QuickAuditZeroQtyTip', '本单有{0}个条码的{1}为0，是否继续完成并删除数量为0的条码？', ...names)
          : t('zeroQtyTip', '本单有{0}个条码的{1}为0，是否继续送审并删除数量为0的条码？', ...names),
        confirmText: completes ? t('QuickAuditGoToCheck', '继续完成') : t('goToSendCheck', '继续送审'),
      })
      return isSure && (await bill.saveData({ del: (idList ?? []).map((id) => ({ id }) as BillLine) }))
    } catch (error) {
      showError(error)
      return false
    }
  }

  return { sourceDtl, getSourceDtl, checkQty, checkSafetyInv, checkProhibitProduct, checkBillDetailZeroQty }
}
