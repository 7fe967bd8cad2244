import { ref } from 'vue'
import { call, ServerError } from '@/api'
import { mayBeDone } from '@/changes'
import { askWhetherCounted, refusal, scanPatience, useCodes, useScanCode, type CodeAnswer } from '@/scan'
import { ownStockId, sharedCode } from '../omniNote'
import { findPiece, type Fault, type Piece } from './codes'
import { checkedOf, countPiece, type CheckedLine } from './counts'
import { nameOf, type Check } from './useCheck'

/** Counts scanned pieces on the back end, one after the other: colleagues may pack the same order. */
export function usePieces({ t, state, loadData, begin }: Check) {
  /** Whether each scan removes a piece. */
  const isAntiScan = ref(false)
  const scanCode = useScanCode()
  /** A piece was sent without an answer, and it couldn't be checked whether it counts. */
  let isUnsure = false
  let noteLoad = begin()

  function faultText(fault: Fault) {
    if (fault === 'unique') return t('tabrkthRecheckDesc6', '启用唯一码的商品只能扫描唯一码')
    return t('checkTips3', '批次 {0} 不存在，请到批次管理中维护', fault.batchNo)
  }

  function countedAnswer(line: CheckedLine | undefined, code: string): CodeAnswer {
    if (!line) return { sound: 'success', title: t('checkQuantitySuccessfully', '复核数量成功'), note: code }
    // The same goods may stand in an order twice.
    return { sound: 'success', title: nameOf(line), note: code, count: checkedOf(state.lines, line.skuId) }
  }

  async function readAgain() {
    isUnsure = true
    await loadData()
    isUnsure = false
  }

  /** Finds out whether a piece was counted though no answer came: if it were sent again, it could count twice. */
  async function lookForPiece({ sku, productUniqueCode }: Piece, code: string, qty: 1 | -1, qtyBefore: number) {
    const unknownAnswer = refusal(t('countUnknown', '不知道这一件有没有计入，恢复网络后再扫'), code)
    try {
      await readAgain()
    } catch {
      return unknownAnswer
    }
    const holder = state.lines.find(({ uniqueList }) => uniqueList.includes(productUniqueCode))
    const line = holder ?? state.lines.find(({ skuId }) => skuId === sku.skuId)
    const qtyNow = checkedOf(state.lines, sku.skuId)
    const isCounted = productUniqueCode
      ? !!holder === qty > 0
      : (qtyNow - qtyBefore) * qty > 0 && (await askWhetherCounted(t, line ? nameOf(line) : code, qtyBefore, qtyNow))
    if (isCounted === undefined) return unknownAnswer
    return isCounted ? countedAnswer(line, code) : refusal(t('scanItAgain', '这一件没有计入，请再扫一次'), code)
  }

  const codes = useCodes<Piece | { fault: Fault } | undefined, { qty: 1 | -1 }>({
    // Pieces of the same goods are scanned one right after the other.
    antiRepeatWindow: 300,
    sendsEach: true,
    context: () => ({ qty: isAntiScan.value ? -1 : 1 }),
    async lookUp(code) {
      await noteLoad
      if (!state.note) throw new ServerError(t('noteNotLoaded', '单据还没有载入，请再扫一次'))
      return findPiece(code, state.note, scanCode)
    },
    async take(piece, code, { qty }) {
      if (!piece) return refusal(t('correctBarcode', '请输入正确的商品条码/唯一码/SKU'), code)
      if ('fault' in piece) return refusal(faultText(piece.fault), code)
      if (isUnsure) await readAgain()
      const { sku, productUniqueCode, batchNo } = piece
      const { billCode, soId, deliverer, delivererId, delivererCode } = state.note!
      const qtyBefore = checkedOf(state.lines, sku.skuId)
      try {
        await call.put(
          'omsPort',
          'OmsDnOmniCheckManagement/UpdateReviewSingleCount',
          {
            skuCode: sharedCode(sku),
            qty,
            waybillCode: billCode,
            soId,
            productUniqueCode,
            batchNo,
            deliverer,
            delivererId,
            delivererCode,
            stockId: ownStockId(),
          },
          { timeout: scanPatience },
        )
      } catch (error) {
        if (mayBeDone(error)) return lookForPiece(piece, code, qty, qtyBefore)
        throw error
      }
      return countedAnswer(countPiece(state.lines, { skuId: sku.skuId, qty, code: productUniqueCode, batchNo }), code)
    },
  })

  return { codes, isAntiScan, retry: () => (noteLoad = begin()) }
}
