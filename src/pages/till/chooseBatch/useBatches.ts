import { ref } from 'vue'
import { add } from '@/common/posArithmetic'
import { useAsked } from '@/components'
import { toast, usePage } from '@/platform'
import { type ChosenBatch, freeOf, returnbatchChangeCheckbox, returnSingleChoiceBatch, useCartLine } from '@/pos/cart'
import { tellChosen, useOpenTill, useTillTexts } from '@/pos/counter'
import { isGivenBack } from '@/pos/goods'
import { cart, chosenBatches } from '@/pos/sale'
import { batchesOf, type Batch } from '@/pos/stock'

export interface BatchRow extends Batch, ChosenBatch {
  isChecked: boolean
}

/** single: one batch. multi: pieces of a line from several. gift: the same for a gift that isn't in the cart yet. */
export type Mode = 'single' | 'multi' | 'gift'

/** The batches of a SKU. A line of the cart is changed here; for goods that aren't in it yet, the page that asked gets the choice. */
export function useBatches(mode: Mode) {
  const { query, stack } = usePage()
  const t = useTillTexts()
  const rows = ref<BatchRow[]>([])
  const isTapped = ref(false)
  tellChosen(() => isTapped.value)
  const lineId = query.text('line')
  const line = lineId ? useCartLine() : undefined
  /** On a tablet the line's quantity may change while this page is open. */
  const wanted = () => line?.value?.qty ?? (query.number('qty') || 1)
  /** The lines whose pieces are being assigned. These pieces are free for any batch. */
  const own = () =>
    cart().filter((line) =>
      mode === 'gift'
        ? line.presentFromSeq === query.number('presentFromSeq') && line.skuId === query.number('skuId')
        : line.lineId === lineId,
    )
  const chosenBefore = query.json<{ qty: number; batchNo: string }[]>('batchNoList') ?? []
  const asksQty = mode !== 'single' || query.flag('isChangeQuantity')

  const {
    found: isReady,
    failed,
    load,
  } = useAsked(async () => {
    const batches = await batchesOf(
      { skuId: query.number('skuId'), productId: query.number('productId'), barCode: query.text('barcode') },
      query.text('isIgnoreZero') !== 'false',
    )
    rows.value = (batches ?? []).map((batch) => {
      const before = chosenBefore.find(({ batchNo }) => batchNo === batch.batchNo)?.qty
      const free = freeOf(batch, own())
      const isCurrent = mode === 'single' && batch.batchNo === query.text('batchNo') && free > 0
      return {
        ...batch,
        selectQty: before ?? Math.max(1, Math.min(mode === 'single' ? wanted() : 1, free)),
        isChecked: !!before || isCurrent,
      }
    })
    return true
  }, useOpenTill)

  /** The pieces of a batch that the cart hasn't taken: on a tablet the sale goes on beside this page. */
  const currentAvailableQty = (row: BatchRow) => freeOf(row, own())
  /** A returned gift can go into any batch, even an empty one. */
  const needsStock = () => mode !== 'gift' || !isGivenBack(query.number('presentFromSeq'))
  const mayTake = (row: BatchRow) => !needsStock() || currentAvailableQty(row) > 0
  function choose(row: BatchRow) {
    isTapped.value = true
    const now = mode === 'single' || !row.isChecked
    if (mode === 'single') for (const other of rows.value) other.isChecked = false
    row.isChecked = now
  }

  function enter() {
    const chosen = rows.value.filter((row) => row.isChecked).map(({ batchNo, selectQty }) => ({ batchNo, selectQty }))
    if (!chosen.length && mode !== 'gift') return toast(t('selectBatchFirst', '请先选择批次'))
    if (mode === 'single' && line && line.value?.batchNo === chosen[0].batchNo) return stack.back()
    const sum = chosen.reduce((all, { selectQty }) => add(all, selectQty), 0)
    const most = mode === 'gift' ? query.number('maxQty') : mode === 'multi' ? wanted() : Infinity
    if (sum > most)
      return toast(
        mode === 'gift' ? t('notBeGreaterGiven', '不能大于可赠送数量') : t('moreThanLine', '超过本行数量 {0}', most),
      )
    if (
      needsStock() &&
      rows.value.some((row) => row.isChecked && currentAvailableQty(row) < (asksQty ? row.selectQty : wanted()))
    )
      return toast(t('InsufficientBatchInventory', '批次可用库存不足'))
    if (mode === 'multi') returnbatchChangeCheckbox(lineId, chosen)
    else if (lineId)
      returnSingleChoiceBatch(lineId, chosen[0].batchNo, rows.value.find((row) => row.isChecked)!.availableQty)
    else chosenBatches.set({ skuId: query.number('skuId'), batches: chosen })
    return stack.back()
  }
  return { t, rows, isReady, failed, asksQty, load, currentAvailableQty, mayTake, choose, enter }
}
