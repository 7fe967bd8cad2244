import { computed, ref, shallowRef } from 'vue'
import { call, showError } from '@/api'
import { navigateForPad, tellFailure } from '@/components'
import { dialogs, toast, usePage, withLoading } from '@/platform'
import { handlereturnFunction } from '@/invoices'
import { backTo, ReturnParameterValue, useTillTexts } from '@/pos/counter'
import { printAtCounter, printOrder, type CounterPaper } from '@/pos/orders'
import {
  askSoldOrder,
  fixedQtyFault,
  checkboxChange,
  giftsOfFirstSize,
  memberOfSoldOrder,
  readySoldOrder,
  ReturnGoodsData,
  sameStyleOnly,
  withLostGifts,
  type SoldLine,
  type SoldOrder,
} from '@/pos/returns'
import { cart, mustBeFinished, saleTypes, till } from '@/pos/sale'
import { state } from '@/store'
import { orderOfKeptGoods } from './keptGoods'
import { useReturnApplication } from './useReturnApplication'

/** One sold order, with the goods of it that are returned. */
export function useOrderDetails() {
  const page = usePage()
  const t = useTillTexts()
  const billCode = page.query.text('billCode')
  const order = shallowRef<SoldOrder>()
  const failed = shallowRef<unknown>()
  /** The new order for the goods that the customer has kept of this one. */
  const keptIn = ref<string>()
  const isSameParagraph = ref(false)
  const disabledSameParagraph = ref(false)
  const tickedLines = computed(() => order.value?.detailList.filter((line) => line.isCheck) ?? [])
  page.onHold(() => tickedLines.value.length > 0)

  const returnApplication = useReturnApplication(() => order.value)

  async function load() {
    failed.value = undefined
    try {
      const soldOrder = await askSoldOrder(billCode)
      order.value = readySoldOrder(soldOrder)
      const { shopWorkPropertyid, customerSupplierId } = state.otherStoreInformation ?? {}
      const rule = sameStyleOnly(soldOrder, {
        shopId: page.query.flag('isApproved') ? soldOrder.shopID : till().shopId,
        workProperty: shopWorkPropertyid,
        customerSupplierId,
        shopsShare: Number(ReturnParameterValue('SD0078')) === 2,
      })
      isSameParagraph.value =
        rule.isSameParagraph || soldOrder.detailList.some((line) => line.saleTypeID === saleTypes.newSize)
      disabledSameParagraph.value = rule.disabledSameParagraph
      void returnApplication.look().catch(() => {})
      void orderOfKeptGoods(soldOrder).then(
        (found) => (keptIn.value = found),
        () => {},
      )
    } catch (error) {
      if (order.value) return showError(error)
      failed.value = error
      tellFailure(error)
    }
  }

  const withLines = (detailList: SoldLine[]) => void (order.value = { ...order.value!, detailList })
  const tick = (line: SoldLine) => withLines(checkboxChange(order.value!, line, isSameParagraph.value))
  /** Between one piece and all that can still be returned. */
  function changeQty(line: SoldLine, qty: number) {
    const fault = fixedQtyFault(order.value!, line, t)
    if (fault) return toast(fault)
    withLines(order.value!.detailList.map((other) => (other === line ? { ...line, qty } : other)))
  }
  function sameStyle(on: boolean) {
    isSameParagraph.value = on
    withLines(order.value!.detailList.map((line) => ({ ...line, isCheck: false })))
  }

  /** The line for which the cashier is choosing the pieces that come back. */
  const codeQuestion = shallowRef<{ line: SoldLine; answer: (codes?: string[]) => void }>()
  /**
   * Where fewer pieces are returned than were sold with codes of their own, the cashier says which. Returns nothing if
   * the cashier cancels.
   */
  async function withCodes(soldOrder: SoldOrder): Promise<SoldOrder | undefined> {
    const detailList: SoldLine[] = []
    for (const line of soldOrder.detailList) {
      const isAsked = line.isCheck && (line.sdPosOrderUniqueDto?.length ?? 0) > line.qty
      const backCodes = isAsked
        ? await new Promise<string[] | undefined>((answer) => (codeQuestion.value = { line, answer }))
        : undefined
      codeQuestion.value = undefined
      if (isAsked && !backCodes) return undefined
      detailList.push({ ...line, backCodes })
    }
    return { ...soldOrder, detailList }
  }

  /** A return can only begin with an empty cart. On a tablet the cart beside the order still takes codes. */
  function isSelling() {
    const sells = mustBeFinished() || cart().length > 0
    if (sells) void dialogs.alert(t('finishSaleFirst', '收银台还有未完成的销售，请先结算、挂单或清空。'))
    return sells
  }

  /** Hands what is ticked to the till, which takes the goods back. */
  async function startReturn() {
    if (!tickedLines.value.length) return toast(t('chooseReturned', '请勾选要退换的商品'))
    if (isSelling()) return
    const soldOrder = await withCodes({
      ...order.value!,
      detailList: isSameParagraph.value ? order.value!.detailList : withLostGifts(order.value!),
    })
    if (!soldOrder) return
    try {
      const gifts = isSameParagraph.value
        ? undefined
        : await withLoading(t('LoadingText', '加载中'), () => giftsOfFirstSize(soldOrder, t))
      if (gifts && !(await dialogs.confirm({ content: gifts, confirmText: t('returnWithoutGifts', '不退赠品') })))
        return
      const member = await withLoading(t('LoadingText', '加载中'), () => memberOfSoldOrder(soldOrder, t))
      const returnableOrder = await withLoading(t('LoadingText', '加载中'), () =>
        handlereturnFunction(soldOrder, isSameParagraph.value, t),
      )
      if (!returnableOrder || isSelling()) return
      ReturnGoodsData(returnableOrder, { isSameParagraph: isSameParagraph.value, member })
      const ticked = new Set(tickedLines.value.map(({ seq }) => seq))
      // Without gifts, which the till names for as long as it waits for them.
      const others = soldOrder.detailList.filter(
        ({ isCheck, seq, payamount }) => isCheck && !ticked.has(seq) && payamount,
      )
      if (others.length) {
        const names = others.map(({ productName }) => productName).join('、')
        toast(t('giftsComeAlong', '{0} 随主商品一起退回', names))
      }
    } catch (error) {
      return showError(error)
    }
    // On a tablet the order may stand beside the cart, over the goods.
    await navigateForPad('clear', { control: 'right' })
    await backTo()
  }

  /** Returns whether the remark was saved: if not, its text is still needed. */
  async function replaceRemark(remark: string) {
    const { id } = order.value!
    try {
      await withLoading(t('LoadingText', '加载中'), () =>
        call.post('retailPort', 'SdPosOrder/UpdateOrderRemark', { id, remark }),
      )
      order.value = { ...order.value!, remark }
      return true
    } catch (error) {
      showError(error)
      return false
    }
  }

  const reprint = () =>
    withLoading(t('LoadingText', '加载中'), () => printOrder(order.value!.id)).then(
      () => toast(t('printedAgain', '已补打')),
      showError,
    )
  /** Prints the papers for the kitchens again, or the labels for the pieces. */
  async function reprintAtCounter(paper: CounterPaper) {
    try {
      const count = await withLoading(t('LoadingText', '加载中'), () => printAtCounter(order.value!.id, paper))
      toast(count ? t('printedAgain', '已补打') : t('nothingToPrint', '这张订单没有要打印的商品'))
    } catch (error) {
      showError(error)
    }
  }

  return {
    order,
    keptIn,
    failed,
    load,
    tickedLines,
    codeQuestion,
    tick,
    changeQty,
    isSameParagraph,
    disabledSameParagraph,
    sameStyle,
    startReturn,
    replaceRemark,
    reprint,
    reprintAtCounter,
    returnApplication,
  }
}
