import { shallowRef, watch, type Ref } from 'vue'
import { call, showError } from '@/api'
import type { GridCell } from '@/bills/lines'
import type { PriceName, PricedGrid } from '@/bills/questions'
import { useBillTexts } from '@/bills/texts'
import { DEBOUNCE, FLOAT_CALC, FMONEY } from '@/common'
import { pricesOf } from './pricedCells'

type Row = Partial<Record<PriceName, string>> & { skuId: number }

/** The prices of an open grid. The bill's service calculates them again after each change. */
export function usePrices(rules: PricedGrid | undefined, cells: Ref<GridCell[]>) {
  const t = useBillTexts()
  const chosenCell = shallowRef<GridCell>()
  /** The cells that have changed since the last request. */
  const changedCells = new Set<GridCell>()
  let latestRequestNo = 0

  const requestPrices = DEBOUNCE(async () => {
    const requestNo = ++latestRequestNo
    // A discount may depend on the product's total, and so change its other sizes too.
    const all = cells.value
    // For a size that isn't sent, the service returns what is saved in the bill.
    const cellsToSend = all.filter((cell) => changedCells.has(cell) || cell.qty !== cell.held || cell.isRepriced)
    changedCells.clear()
    // Another product was opened meanwhile.
    if (!cellsToSend.length) return
    const quantities = all.map(({ qty }) => qty)
    const dtlUpdateList = cellsToSend.map(({ sku, line, qty, prices, hasTypedAmount }) => ({
      id: line?.id ?? 0,
      skuId: sku.skuId,
      productId: sku.productId,
      qty,
      discount: String(prices!.discount),
      settlementPrice: String(prices!.settlementPrice),
      ...(hasTypedAmount && { settlementAmount: String(prices!.settlementAmount) }),
      isChange: true,
    }))
    try {
      const answer = await call.post<{ dtlUpdateList: Row[] }>(rules!.service, rules!.preview, {
        id: rules!.billId,
        skuIds: all.map(({ sku }) => sku.skuId),
        dtlUpdateList,
      })
      if (requestNo !== latestRequestNo) return
      for (const [at, cell] of all.entries()) {
        const row = answer.dtlUpdateList?.find(({ skuId }) => skuId === cell.sku.skuId)
        // Cells that have changed meanwhile are requested again. Locked cells keep their prices, because
        // they may have several lines, of which the service returns only one.
        if (row && !cell.lock && !changedCells.has(cell) && cell.qty === quantities[at])
          cell.prices = { ...pricesOf(row), price: cell.prices!.price }
      }
    } catch (error) {
      showError(error)
    }
  })
  const noteChange = (cell: GridCell) => {
    changedCells.add(cell)
    requestPrices()
  }
  const write = (cell: GridCell, name: PriceName, value: number) =>
    void (cell.prices = { ...cell.prices!, [name]: value })
  /**
   * Updates the amount at once: the bill may take the goods before the service answers, and the old amount would give a wrong
   * price.
   */
  const updateAmount = (cell: GridCell, price: number) =>
    write(cell, 'settlementAmount', FLOAT_CALC.multiply(price, cell.qty))
  function applyQtyChange(cell: GridCell) {
    const { settlementPrice } = cell.prices!
    if (settlementPrice) updateAmount(cell, Number(settlementPrice))
    cell.hasTypedAmount = false
    noteChange(cell)
  }

  if (rules) {
    watch(cells, () => (chosenCell.value = undefined))
    watch(
      () => ({ grid: cells.value, quantities: cells.value.map((cell) => cell.qty) }),
      (now, before) => {
        if (now.grid !== before.grid) return
        now.grid.forEach((cell, at) => now.quantities[at] !== before.quantities[at] && applyQtyChange(cell))
      },
    )
  }

  return {
    chosen: chosenCell,
    choose: (cell: GridCell) => void (chosenCell.value = cell),
    type(name: PriceName, value: number) {
      const cell = chosenCell.value!
      write(cell, name, value)
      if (name === 'settlementPrice') updateAmount(cell, value)
      const { price } = cell.prices!
      // Without a full price there is nothing to discount.
      if (name === 'discount' && price) {
        // If the former price were kept, it would count as typed and undo the discount.
        const discounted = FLOAT_CALC.multiply(price, value)
        write(cell, 'settlementPrice', discounted)
        updateAmount(cell, discounted)
      }
      cell.isRepriced = true
      cell.hasTypedAmount = name === 'settlementAmount'
      noteChange(cell)
    },
    // For prices without tax, rounding may turn a full price into a discount of 1.0001.
    fault: () =>
      rules &&
      !rules.takesMarkup &&
      cells.value.some(({ prices }) => prices!.discount > 1 && prices!.settlementPrice > prices!.price)
        ? t('discountCannotGreaterOne', '折扣不能大于1')
        : undefined,
    total: () =>
      rules?.seen.includes('settlementAmount')
        ? FMONEY(
            cells.value.reduce((sum, { prices }) => FLOAT_CALC.add(sum, prices?.settlementAmount ?? 0), 0),
            2,
          )
        : rules?.mask,
  }
}
