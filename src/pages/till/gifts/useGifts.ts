import { computed, ref, shallowRef } from 'vue'
import { showError } from '@/api'
import { useTyped } from '@/changes'
import { add, subtract } from '@/common/posArithmetic'
import { tellFailure } from '@/components'
import { events, pageAddress, toast, usePage, withLoading } from '@/platform'
import { useCartLine } from '@/pos/cart'
import { reportUnconfirmed, useTillTexts } from '@/pos/counter'
import { confirmModifyGift, type GiftRow, giftRows, plusSign, onePieceLess } from '@/pos/goods'
import { chosenBatches, sale, salesWith } from '@/pos/sale'

/** The gifts of one line of the cart. They count once they are confirmed. */
export function useGifts() {
  const { stack, onShow } = usePage()
  const t = useTillTexts()
  const rows = shallowRef<GiftRow[]>([])
  const inputValue = ref('')
  const isReady = ref(false)
  const failed = shallowRef<unknown>()
  const isChanged = ref(false)
  reportUnconfirmed(() => isChanged.value)
  const typed = useTyped({
    about: 'address',
    held: () => (isChanged.value ? { rows: rows.value, inputValue: inputValue.value } : undefined),
    t,
  })

  async function searchGift() {
    if (!(await typed.mayReplace()) || !cartLine.value) return
    isReady.value = false
    failed.value = undefined
    try {
      rows.value = await giftRows(cartLine.value, inputValue.value)
      isChanged.value = false
      isReady.value = true
    } catch (error) {
      failed.value = error
      tellFailure(error)
    }
  }
  const cartLine = useCartLine(async () => {
    const entries = await typed.resume()
    if (!entries) return searchGift()
    rows.value = entries.rows
    inputValue.value = entries.inputValue
    isChanged.value = true
    isReady.value = true
  })

  function change(row: GiftRow, more: Partial<GiftRow>) {
    isChanged.value = true
    rows.value = rows.value.map((other) => (other.skuId === row.skuId ? { ...other, ...more } : other))
  }

  /** Pieces with codes of their own are given by code. */
  const openCodes = (row: GiftRow) => stack.open(pageAddress('/pages/mobilePOS/inputUnique/inputUnique', { data: row }))
  events.on('inputUnique', ({ data }) =>
    change(data, { sdPosOrderUniqueDto: data.sdPosOrderUniqueDto, selectQty: data.selectQty, deliveryTypeId: 2 }),
  )

  async function plus(row: GiftRow) {
    if (row.uniqueMgt) return openCodes(row)
    try {
      const more = await withLoading(t('LoadingText', '加载中'), () => plusSign(row, rows.value, t))
      if (typeof more === 'string') toast(more)
      else change(row, more)
    } catch (error) {
      showError(error)
    }
  }
  function minus(row: GiftRow) {
    if (row.uniqueMgt) return openCodes(row)
    if (row.selectQty)
      change(row, { selectQty: subtract(row.selectQty, 1), batchNoList: onePieceLess(row.batchNoList) })
  }

  const clickBatchChange = ({ skuId, productId, barcode, qty, selectQty, batchNoList, presentFromSeq }: GiftRow) =>
    stack.open(
      pageAddress('/pages/mobilePOS/batchCorrelation/batchGiftChangeCheckbox', {
        skuId,
        productId,
        barcode,
        batchNo: '',
        maxQty: qty,
        qty: selectQty,
        batchNoList,
        presentFromSeq,
        isIgnoreZero: (cartLine.value?.qty ?? 0) >= 0,
      }),
    )
  onShow(() =>
    chosenBatches.take(({ skuId, batches }) => {
      const row = rows.value.find((other) => other.skuId === skuId)
      if (row)
        change(row, {
          selectQty: batches.reduce((sum, { selectQty }) => add(sum, selectQty), 0),
          batchNoList: batches.map(({ batchNo, selectQty }) => ({ qty: selectQty, batchNo })),
          deliveryTypeId: 2,
        })
    }),
  )

  const missingCodes = ({ uniqueMgt, selectQty, sdPosOrderUniqueDto: codes }: GiftRow) =>
    uniqueMgt && salesWith.uniqueCodes.includes(sale.currentSalesType) ? selectQty - codes.length : 0

  /** Only pieces with codes can lack a batch: the others get theirs with "+". */
  const lacksBatches = ({
    lotMgt,
    uniqueMgt,
    deliveryTypeId,
    selectQty,
    batchNoList,
    sdPosOrderUniqueDto: codes,
  }: GiftRow) =>
    !!lotMgt &&
    !!uniqueMgt &&
    deliveryTypeId !== 1 &&
    salesWith.batches.includes(sale.currentSalesType) &&
    // Choosing batches for fewer pieces lowers `selectQty`, but takes no code away.
    batchNoList.reduce((sum, { qty }) => add(sum, qty), 0) < Math.max(selectQty, codes.length)

  async function confirm() {
    if (rows.value.some((row) => row.selectQty > row.qty)) return toast(t('notBeGreaterGiven', '不能大于可赠送数量'))
    const uncoded = cartLine.value!.qty > 0 && rows.value.find((row) => missingCodes(row) > 0)
    if (uncoded) return toast(t('codesMissing', '{0} 还差 {1} 个唯一码', uncoded.skuName, missingCodes(uncoded)))
    if (cartLine.value!.qty > 0 && rows.value.some(lacksBatches)) return toast(t('PleaseSelectBatch', '请选择批次'))
    try {
      await withLoading(t('executing', '正在执行，请稍候'), () => confirmModifyGift(cartLine.value!, rows.value))
      isChanged.value = false
      await stack.back()
    } catch (error) {
      showError(error)
    }
  }

  return {
    t,
    cartLine,
    rows,
    inputValue,
    isReady,
    failed,
    searchGift,
    plus,
    minus,
    clickBatchChange,
    openCodes,
    confirm,
    qty: computed(() => rows.value.reduce((sum, row) => add(sum, row.selectQty), 0)),
  }
}
