import { ref } from 'vue'
import { add, subtract } from '@/common/posArithmetic'
import { useLoaded } from '@/components'
import { toast, usePage } from '@/platform'
import { type ChosenBatch, freeOf, returnbatchChangeCheckbox, returnSingleChoiceBatch, useCartLine } from '@/pos/cart'
import { reportUnconfirmed, useOpenTill, useTillTexts } from '@/pos/counter'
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
  reportUnconfirmed(() => isTapped.value)
  const lineId = query.text('line')
  const line = lineId ? useCartLine() : undefined
  /** On a tablet the line's quantity may change while this page is open. */
  const wantedQty = () => line?.value?.qty ?? (query.number('qty') || 1)
  /** The lines whose pieces are being assigned. These pieces are free for any batch. */
  const linesToAssign = () =>
    cart().filter((cartLine) =>
      mode === 'gift'
        ? cartLine.presentFromSeq === query.number('presentFromSeq') && cartLine.skuId === query.number('skuId')
        : cartLine.lineId === lineId,
    )
  const chosenBefore = query.json<{ qty: number; batchNo: string }[]>('batchNoList') ?? []
  const asksQty = mode !== 'single' || query.flag('isChangeQuantity')

  const {
    result: isReady,
    failure,
    load,
  } = useLoaded(async () => {
    const batches = await batchesOf(
      { skuId: query.number('skuId'), productId: query.number('productId'), barCode: query.text('barcode') },
      query.text('isIgnoreZero') !== 'false',
    )
    const assignedQty = chosenBefore.reduce((sum, { qty }) => add(sum, qty), 0)
    // The pieces of a gift may have been chosen by their codes before.
    const usualQty = mode === 'multi' ? 1 : subtract(wantedQty(), assignedQty)
    rows.value = (batches ?? []).map((batch) => {
      const qtyBefore = chosenBefore.find(({ batchNo }) => batchNo === batch.batchNo)?.qty
      const freeQty = freeOf(batch, linesToAssign())
      const isCurrent = mode === 'single' && batch.batchNo === query.text('batchNo') && freeQty > 0
      return {
        ...batch,
        selectQty: qtyBefore ?? Math.max(1, Math.min(usualQty, freeQty)),
        isChecked: !!qtyBefore || isCurrent,
      }
    })
    return true
  }, useOpenTill)

  /** The pieces of a batch that the cart hasn't taken: on a tablet the sale goes on beside this page. */
  const currentAvailableQty = (row: BatchRow) => freeOf(row, linesToAssign())
  /** A returned gift can go into any batch, even an empty one. */
  const needsStock = () => mode !== 'gift' || !isGivenBack(query.number('presentFromSeq'))
  const mayTake = (row: BatchRow) => !needsStock() || currentAvailableQty(row) > 0
  function choose(row: BatchRow) {
    isTapped.value = true
    const isChecked = mode === 'single' || !row.isChecked
    if (mode === 'single') for (const other of rows.value) other.isChecked = false
    row.isChecked = isChecked
  }

  function enter() {
    const checkedBatches = rows.value
      .filter((row) => row.isChecked)
      .map(({ batchNo, selectQty }) => ({ batchNo, selectQty }))
    if (!checkedBatches.length && mode !== 'gift') return toast(t('selectBatchFirst', '请先选择批次'))
    if (mode === 'single' && line && line.value?.batchNo === checkedBatches[0].batchNo) return stack.back()
    const sum = checkedBatches.reduce((all, { selectQty }) => add(all, selectQty), 0)
    const maxQty = mode === 'gift' ? query.number('maxQty') : mode === 'multi' ? wantedQty() : Infinity
    if (sum > maxQty)
      return toast(
        mode === 'gift' ? t('notBeGreaterGiven', '不能大于可赠送数量') : t('moreThanLine', '超过本行数量 {0}', maxQty),
      )
    if (
      needsStock() &&
      rows.value.some((row) => row.isChecked && currentAvailableQty(row) < (asksQty ? row.selectQty : wantedQty()))
    )
      return toast(t('InsufficientBatchInventory', '批次可用库存不足'))
    if (mode === 'multi') returnbatchChangeCheckbox(lineId, checkedBatches)
    else if (lineId)
      returnSingleChoiceBatch(lineId, checkedBatches[0].batchNo, rows.value.find((row) => row.isChecked)!.availableQty)
    else chosenBatches.set({ skuId: query.number('skuId'), batches: checkedBatches })
    return stack.back()
  }
  return { t, rows, isReady, failure, asksQty, load, currentAvailableQty, mayTake, choose, enter }
}
