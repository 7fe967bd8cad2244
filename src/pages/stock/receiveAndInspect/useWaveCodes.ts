import { ServerError, showError } from '@/api'
import { mayBeDone } from '@/changes'
import { FLOAT_CALC } from '@/common'
import {
  askWhetherCounted,
  refusal,
  scanPatience,
  uniqueModeOf,
  useCodes,
  useScanCode,
  type CodeAnswer,
  type ScannedSku,
} from '@/scan'
import { boxWith, isComplete, waveCalls, wholeBox, withPiece, type WaveBox, type WaveLine } from './wave'
import type { WaveWork } from './useWave'

type Found = ScannedSku | { refused: string } | null | undefined

/** One field for all codes: a wave, a box, or the goods of the box in work. */
export function useWaveCodes({
  t,
  state,
  lines,
  knownLines,
  boxRowClick,
  enterWave,
  getBoxData,
  reviewedHandler,
}: WaveWork) {
  const answerForBox = ({ boxCode, receiptQty, qty }: WaveBox): CodeAnswer => ({
    sound: 'success',
    title: boxCode,
    note: t('boxReceived', '已收 {0} / {1} 件', receiptQty, qty),
  })

  const scanCode = useScanCode()
  async function lookUp(code: string): Promise<Found> {
    if (!state.currentBox || boxWith(state.currentWave, code)) return undefined
    try {
      return await scanCode({ skuCode: code, outOuId: state.currentWave!.ouId, inventoryStatus: [1, 2, 3, 4] })
    } catch (error) {
      if (error instanceof ServerError && error.outcome === 'refused') return { refused: error.message }
      throw error
    }
  }

  async function takeWave(code: string, reason?: string): Promise<CodeAnswer> {
    try {
      const currentWaveNo = state.currentWave?.waveNo ?? ''
      // The code of a wave must not count as a missing piece.
      if (!(await enterWave(code)))
        return { ...refusal(t('waveReceived', '{0} 各箱已收完。', currentWaveNo), code), isCounted: true }
    } catch (error) {
      if (reason && error instanceof ServerError && error.outcome === 'refused') return refusal(reason, code)
      throw error
    }
    return state.currentBox
      ? answerForBox(state.currentBox)
      : { sound: 'success', title: state.currentWave!.waveNo, note: t('scanBoxNow', '请扫描箱号') }
  }

  const receivedOf = (rows: WaveLine[], skuId: number) =>
    rows.reduce((sum, line) => (line.skuId === skuId ? FLOAT_CALC.add(sum, line.receiptQty) : sum), 0)

  /**
   * Finds out whether a piece was counted though no answer came: from the lines of its goods, or from the clerk if colleagues
   * may have received the same goods.
   */
  async function wasReceived(box: WaveBox, { skuId, productName }: ScannedSku) {
    const qtyBefore = receivedOf(lines.items.value, skuId)
    const [{ items }] = await Promise.all([
      waveCalls.lines(box, { skipCount: 0, maxResultCount: wholeBox }, {}),
      getBoxData(),
    ])
    void lines.refresh()
    const qtyNow = receivedOf(items, skuId)
    const boxNow = boxWith(state.currentWave, box.boxCode)
    const name = items.find((line) => line.skuId === skuId)?.productName ?? productName ?? ''
    return {
      isReceived: qtyNow > qtyBefore && (await askWhetherCounted(t, name, qtyBefore, qtyNow)),
      islast: !boxNow || isComplete(boxNow),
    }
  }

  async function takeGoods(sku: ScannedSku, code: string) {
    if (sku.batchNo) return refusal(t('productLanage1', '条码或唯一码：{0}不存在', code), code)
    if (!sku.productUniqueCode && (await uniqueModeOf(sku, state.currentWave!.ouId)) === 'whole')
      return refusal(t('tabrkthRecheckDesc6', '启用唯一码的商品只能扫描唯一码'), code)
    if (!(await knownLines())) return refusal(t('scanItAgain', '这一件没有计入，请再扫一次'), code)
    const box = state.currentBox!
    const piece = { skuId: sku.skuId, barCode: sku.barcode, productUniqueCode: sku.productUniqueCode ?? '' }
    let islast: boolean
    try {
      ;({ islast } = await waveCalls.check(box, piece, { timeout: scanPatience }))
      // The count is written into the box of the shown wave, since the confirmation compares what this user has seen and scanned.
      box.receiptQty = FLOAT_CALC.add(box.receiptQty, 1)
      lines.items.value = withPiece(lines.items.value, sku.skuId)
    } catch (error) {
      if (!mayBeDone(error)) throw error
      const outcome = await wasReceived(box, sku)
      if (outcome.isReceived === undefined)
        return refusal(t('countUnknown', '不知道这一件有没有计入，恢复网络后再扫'), code)
      if (!outcome.isReceived) return refusal(t('scanItAgain', '这一件没有计入，请再扫一次'), code)
      islast = outcome.islast
    }
    const line = lines.items.value.find(({ skuId }) => skuId === sku.skuId)
    const answer: CodeAnswer = {
      sound: 'success',
      title: [line?.productName ?? sku.productName, line?.spec].filter(Boolean).join(' '),
      note: code,
      // The box may have them in several batches.
      count: receivedOf(lines.items.value, sku.skuId),
    }
    if (!islast) return answer
    // The piece counts, whether the boxes can be read or not.
    await reviewedHandler().catch(showError)
    return { ...answer, note: t('boxComplete', '{0} 已收完', box.boxCode) }
  }

  return useCodes<Found>({
    // Pieces of the same goods are scanned one right after the other.
    antiRepeatWindow: 300,
    sendsEach: true,
    lookUp,
    async take(found, code) {
      const box = boxWith(state.currentWave, code)
      if (box) {
        boxRowClick(box)
        return answerForBox(box)
      }
      if (!state.currentBox)
        return takeWave(code, state.currentWave && t('PleaseSelectFirst1', '请先选择{0}', t('boxNo', '箱号')))
      const sku = found === undefined ? await lookUp(code) : found
      // A code without goods may be the next wave.
      if (sku && 'refused' in sku) return takeWave(code, sku.refused)
      return sku ? takeGoods(sku, code) : undefined
    },
  })
}
