import { call, showError, rowsFrom } from '@/api'
import type { Bill, TransferHeader } from '@/bills/bill'
import { batchColumns, useForbiddenGoods, type AskUser } from '@/bills/goods'
import type { LineChanges } from '@/bills/lines'
import { useZeroQuantities } from '@/bills/review'
import { dialogs, withLoading } from '@/platform'
import { overdrawn, type SourceRow } from './sourceRules'
import { billType } from './transferOut'

const [barcode, productCode] = batchColumns
const goods = [barcode, productCode, { label: '商品名称', language: 'ProductName', prop: 'productName' }]

/**
 * Checks by the back end before lines are saved or the bill continues. Each returns whether that is allowed, or tells the
 * user why not.
 */
export function useChecks(bill: Bill<TransferHeader>, askUser: AskUser) {
  const { t } = bill
  const KC0043 = () => bill.parameters.values.KC0043
  /**
   * No more may be sent than was requested. If the back end doesn't answer, the lines are saved all the same: it checks them
   * again itself.
   */
  async function checkQty(changes: LineChanges) {
    const { id, sBillNo } = bill.header
    if (!sBillNo) return true
    let rows: SourceRow[]
    try {
      rows = await withLoading(t('CheckingQuantityDifferences', '检查数量差异中'), async () =>
        rowsFrom(await call.get('inventoryPort', 'InvMoveInoutManagement/GetCheckSbill', { sBillNo, id })),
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
      data: excess,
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

  const checkBillDetailZeroQty = useZeroQuantities(bill, { billType, qtyName: () => t('OutQty', '调出数量') })

  return { checkQty, checkSafetyInv, checkProhibitProduct, checkBillDetailZeroQty }
}
