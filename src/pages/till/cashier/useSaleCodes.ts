import { onScopeDispose, watch } from 'vue'
import { ReportedError } from '@/api'
import { moneyText } from '@/common'
import { mayEnterGoods, tillIsElsewhere, tillIsOpen, tillOpeningFailed, useTillTexts } from '@/pos/counter'
import { lookUpOtherSizes, enterGoods, findGoods, goodsNameOf, type FoundGoods, type NotForSale } from '@/pos/goods'
import { activitiesToChoose, choosePromotion } from '@/pos/promotions'
import { linesToReturn, orderOfReceipt, takesGoodsBack } from '@/pos/returns'
import { cart, isLocked, mustBeFinished, order } from '@/pos/sale'
import { wasCharged } from '@/pos/settlement'
import type { PosProperty } from '@/pos/stock'
import { isShared, useCodes, type CodeAnswer, type RefusedCode } from '@/scan'
import { cardAdvice, refusalOf } from './refusals'

interface Host {
  covered: () => boolean
  entered: () => void
  /** Asks for the options of a piece, such as its flavour; returns nothing when the piece is cancelled. */
  chooseProperties: (goods: string, properties: PosProperty[]) => Promise<string | undefined>
  /** An open popup that wants a code takes it in place of the cart. */
  popupTarget: () => ((code: string) => void) | undefined
  /** Whether such a popup has looked the code up before. */
  wasCard: (code: string) => boolean
}

/** What a code is scanned for. Functions aren't stored: after a reload it belongs to the sale that is restored. */
interface Purpose {
  /** Why the code doesn't count, or the popup that takes it. */
  target?: string | ReturnType<Host['popupTarget']>
  /** Why the code came too late for its sale, if it did: nobody knows whose bag the piece is in. */
  whyTooLate?: () => string | undefined
}

const tenMinutes = 600_000

/** Turns the codes of every scanner into lines. `covered` says what lies above the cart and takes no goods. */
export function useSaleCodes({ covered, entered, chooseProperties, popupTarget, wasCard }: Host) {
  const t = useTillTexts()
  /** Whether the till itself asks about a scanned piece. The next codes wait for the answer. */
  let asksAboutPiece = false
  function answered<Answer>(question: Promise<Answer>) {
    asksAboutPiece = true
    return question.finally(() => (asksAboutPiece = false))
  }
  const isInPopup = () => covered() && !asksAboutPiece && !isLocked()
  const whyNot = () => (isInPopup() ? t('scanInPopup', '请先关闭弹窗，再扫一次') : mayEnterGoods(t))

  /** Codes scanned while the till opens wait until it is open, and so do those left by the last window. */
  const early: (() => void)[] = []
  /** If the till opens with a payment, these codes wait until it ends, and would then begin the next sale. */
  let whyTooEarly: Purpose['whyTooLate']
  watch([tillIsOpen, tillIsElsewhere, tillOpeningFailed], (ends) => {
    if (!ends.some(Boolean)) return
    whyTooEarly = mustBeFinished() ? noteSale() : undefined
    // After ten minutes the refused goods are gone, and so is the customer who brought them.
    const isOld = ({ at }: { at: number }) => at < Date.now() - tenMinutes
    if (tillIsOpen.value && !cart().length) for (const one of codes.refused.filter(isOld)) codes.forget(one)
    early.splice(0).forEach((go) => go())
  })
  async function whyNotOnceOpen() {
    if (!tillIsElsewhere.value && !tillOpeningFailed.value) await new Promise<void>((go) => early.push(go))
    if (tillIsOpen.value) return mayEnterGoods(t)
    if (tillIsElsewhere.value) return t('tillOpenElsewhere', '收银台已在另一个窗口打开')
    // Nobody has refused the code: a till that is reloaded while it opens looks it up again.
    throw new ReportedError(t('tillNotOpen', '收银台没有打开，请打开后再扫一次'), 'unknown', 0)
  }

  /** Notes which sale a code is scanned for. What it returns tells later why the code came too late, if it did. */
  function noteSale() {
    const [orderAtScan, tookGoodsBack] = [order(), takesGoodsBack.value]
    return () => {
      if (order() !== orderAtScan) return t('scannedForLastSale', '扫描后已换单，没有计入')
      return takesGoodsBack.value === tookGoodsBack
        ? undefined
        : t('scannedForOtherSide', '扫描后切换了退回和换新，没有计入')
    }
  }

  /**
   * A cashier who scans everything also scans returned goods, which are then sold again. True only the first time: it
   * may be intended.
   */
  const mayComeBack = (found: FoundGoods | NotForSale) =>
    'goods' in found &&
    linesToReturn().some(({ skuId }) => skuId === found.goods.skuId) &&
    !cart().some(({ skuId, qty, sourceBillNo }) => skuId === found.goods.skuId && qty > 0 && !sourceBillNo)

  const codes = useCodes<FoundGoods | NotForSale | undefined, Purpose | undefined>({
    storageName: 'till',
    endsWithSignIn: true,
    // Equal codes after this time (ms) are two pieces.
    antiRepeatWindow: 300,
    // Nobody sees the cart while the camera is open: a label that stays in view would be sold again and again.
    cameraPause: 'stop',
    // Read when the code arrives: until it is handled, a popup may close and the sale may end.
    context: () => (tillIsOpen.value ? { target: popupTarget() ?? whyNot(), whyTooLate: noteSale() } : undefined),
    async lookUp(code, { target } = {}) {
      if (typeof target === 'function') return target(code) as undefined
      const refusal = target ?? (tillIsOpen.value ? undefined : await whyNotOnceOpen())
      return refusal ? { refusal } : findGoods(code, t)
    },
    async take(found, code, purpose, scan) {
      if (!found) return undefined
      const fault = (purpose?.whyTooLate ?? whyTooEarly)?.()
      if (fault) return refusalOf(found, { refusal: fault }, code, t)
      const properties = 'refusal' in found ? undefined : found.properties
      if (properties?.length) await codes.closeCamera()
      const goodsName = 'goods' in found ? found.goods.productName : ''
      const productProperty = properties?.length ? await answered(chooseProperties(goodsName, properties)) : ''
      // The question was cancelled, but the piece may still lie among the others.
      if (productProperty === undefined)
        return { sound: 'shortage', title: t('pieceNotAdded', '这一件没有加入'), note: goodsName }
      const activities = 'refusal' in found ? undefined : activitiesToChoose(found)
      if (activities) await codes.closeCamera()
      const activity = activities && (await answered(choosePromotion(activities)))
      if (activities && !activity)
        return refusalOf(found, { refusal: t('noPromotionChosen', '没有选活动，这一件没有加入') }, code, t)
      const returnWarning = mayComeBack(found) && t('takenAsNew', '已算作换新，退回的不用扫')
      const result = enterGoods(found, t, { productProperty, activity })
      if ('refusal' in result) {
        const answer = refusalOf(found, result, code, t)
        if ('isUnknown' in found) {
          answer.isCounted = wasCard(code) || wasCharged(code)
          if (!answer.isCounted) answer.advice = cardAdvice(code, t)
          void offerOrder(code, answer)
        }
        return answer
      }
      // The code on the box may have been refused, because each piece has a code of its own. For plain goods, a code
      // that was refused later is another piece. A code without an answer names no goods: it may be either, and is
      // forgotten too.
      const isOnBox = ({ code: refusedCode, at, goods }: RefusedCode) =>
        'goods' in found &&
        (!!found.goods.productUniqueCode || !goods || at <= scan.at) &&
        isShared(refusedCode, found.goods)
      for (const one of codes.refused.filter(isOnBox)) codes.forget(one)
      // Nor does the last refusal stay, if it names these goods.
      if ('goods' in found && codes.answer.value?.goods === goodsNameOf(found.goods)) codes.clear()
      entered()
      lookUpOtherSizes(result.line)
      const { lineId, productName, skuSpecValue } = result.line
      const findLine = () => cart().find((line) => line.lineId === lineId)
      const notice = returnWarning || result.warning
      return {
        sound: notice ? 'shortage' : 'success',
        title: notice ?? productName,
        note: () =>
          [notice && productName, skuSpecValue, moneyText((findLine() ?? result.line).payPrice)]
            .filter(Boolean)
            .join(' · '),
        count: () => findLine()?.qty,
      }
    },
  })

  async function offerOrder(code: string, answer: CodeAnswer) {
    const openOrder = await orderOfReceipt(code)
    if (!openOrder || codes.answer.value !== answer) return
    const go = () => {
      codes.forget({ code, at: Date.now() })
      codes.clear()
      return openOrder()
    }
    codes.answer.value = { ...answer, advice: undefined, way: { text: t('openThisOrder', '打开这张订单'), go } }
  }

  // Refused pieces belong to this customer, however the sale ends. A restored sale keeps its refused pieces.
  watch(order, () => tillIsOpen.value && codes.forget(), { flush: 'sync' })

  // Reports a network that hangs; scanned codes are added when it answers. While a question is open, the till waits for
  // the cashier.
  let hangTimer: ReturnType<typeof setTimeout> | undefined
  watch(
    () => !covered() && codes.waiting[0],
    (waits) => {
      clearTimeout(hangTimer)
      if (waits)
        hangTimer = setTimeout(
          () =>
            codes.tell({
              sound: 'shortage',
              title: t('networkHangs', '网络没有回应，查到后会自动加入'),
              note: codes.waiting[0]?.scan.code,
            }),
          5000,
        )
    },
  )
  onScopeDispose(() => clearTimeout(hangTimer))
  return codes
}
