import { computed } from 'vue'
import { refusal, useCodes, useScanCode, type CodeAnswer, type ScannedSku } from '@/scan'
import { needsPiece, isSealed, newLine, withPiece, type BoxLine } from './packing'
import { findBox } from './requests'
import type { Packing } from './usePacking'

/** One field for all codes: first the order's, then the box's, unless the back end numbers it, then those of the goods. */
export function useBoxCodes({ t, state, loading, boxes, order }: Packing) {
  const expects = computed(() => (!state.orderInfo ? 'order' : state.boxInfo ? 'goods' : 'box'))
  const tooMany = (code: string) => refusal(t('packingWorkbenchPromp3', '拣货数量不能大于来源数量！'), code)

  const scanCode = useScanCode()
  const lookUp = (code: string) =>
    scanCode({ skuCode: code, outOuId: state.orderInfo!.outOuId, inventoryStatus: [1, 2, 3, 4] })

  function countPiece(line: BoxLine, code: string, change: 1 | -1, ownCode?: string): CodeAnswer {
    state.boxData = withPiece(state.boxData, line, change, ownCode)
    state.orderInfo!.pickUpQty += change
    return {
      sound: 'success',
      title: [line.productName, line.spec].filter(Boolean).join(' '),
      note: change < 0 ? t('justRemoved', '已减去一件') : code,
      count: line.pickUpQty + change,
    }
  }

  async function takeGoods(sku: ScannedSku | null | undefined, code: string, isAntiScan: boolean) {
    if (!sku) return refusal(t('NotExistInPickingOrder', '拣货单明细不存在该商品'), code)
    const ownCode = sku.productUniqueCode
    const lineInBox = state.boxData.find(({ skuId }) => skuId === sku.skuId)
    const isInBox = !!ownCode && !!lineInBox?.productUniqueCodes?.includes(ownCode)
    if (isAntiScan) {
      const hasUnnamed = !!lineInBox && lineInBox.pickUpQty > (lineInBox.productUniqueCodes?.length ?? 0)
      if (lineInBox && !ownCode && !hasUnnamed)
        return refusal(t('OnlyByUnique', '唯一码数据只能通过反扫描唯一码删除'), code)
      return lineInBox && (isInBox || !ownCode)
        ? countPiece(lineInBox, code, -1, ownCode)
        : refusal(t('The_scan_failed_the_detail_does_not_exist', '反扫描失败，当前明细不存在！'), code)
    }
    if (isInBox)
      return { ...refusal(t('uniqueCodeHasBeenEntered', '此唯一码已录入，不能重复录入'), code), isCounted: true }
    if (lineInBox) return needsPiece(lineInBox) ? countPiece(lineInBox, code, 1, ownCode) : tooMany(code)
    const line = await order.findLine(sku)
    if (!line) return refusal(t('NotExistInPickingOrder', '拣货单明细不存在该商品'), code)
    const lineToAdd = newLine(line, state.boxInfo!.boxCode)
    return needsPiece(lineToAdd) ? countPiece(lineToAdd, code, 1, ownCode) : tooMany(code)
  }

  const openedAnswer = (): CodeAnswer => ({
    sound: 'success',
    title: t('boxOpened', '箱 {0}', state.boxInfo?.boxCode ?? ''),
    note: isSealed(state.boxInfo) ? t('boxSealed', '已封箱') : t('scanGoodsNow', '请扫描商品'),
  })

  /** Opens a box by its code, or makes it while the order has goods left. */
  async function boxCodeEnter(code: string) {
    const { pickUpStatus, pickUpQty, qty } = state.orderInfo!
    if (pickUpStatus !== 3 && pickUpQty !== qty)
      return (await boxes.create(code)) ? openedAnswer() : refusal(t('boxNotOpened', '箱号没有录入，请再扫一次'), code)
    const box = await loading(() => findBox(state.orderInfo!.id, code))
    if (!box)
      return refusal(
        pickUpStatus === 3
          ? t('box_number_does_not_exist', '箱号不存在')
          : t('packingWorkbenchPrompt2', '已装箱数等于来源总数，不允许再创建箱！'),
        code,
      )
    await loading(() => boxes.open(box))
    return openedAnswer()
  }

  const codes = useCodes<ScannedSku | null | undefined, { isAntiScan: boolean }>({
    // Pieces of the same goods are scanned one right after the other.
    antiRepeatWindow: 300,
    context: () => ({ isAntiScan: state.isAntiScan }),
    lookUp: async (code) => (expects.value === 'goods' && !isSealed(state.boxInfo) ? lookUp(code) : undefined),
    async take(sku, code, { isAntiScan }) {
      if (expects.value === 'order') {
        await order.enter(code)
        return (
          state.orderInfo && {
            sound: 'success',
            title: state.orderInfo.billCode,
            note: state.boxInfo ? openedAnswer().title : t('scanBoxNow', '请扫描箱号'),
          }
        )
      }
      // The box was sealed after this scan: the code is that of a piece, and no box number.
      if (expects.value === 'box') return sku ? refusal(t('enterBoxFirst', '请先录入箱号'), code) : boxCodeEnter(code)
      if (!isSealed(state.boxInfo)) return takeGoods(sku === undefined ? await lookUp(code) : sku, code, isAntiScan)
      // A sealed box takes nothing more, but another may be looked at.
      const box = await findBox(state.orderInfo!.id, code)
      if (!box) return refusal(t('HasBeenSealed', '当前箱已封箱，不能录入商品'), code)
      await loading(() => boxes.open(box))
      return openedAnswer()
    },
  })
  return { codes, expects }
}
