import { shallowRef, watch, type Ref } from 'vue'
import { call, showError } from '@/api'
import type { GridCell } from '@/bills/lines'
import type { PriceName, PricedGrid } from '@/bills/questions'
import { useBillTexts } from '@/bills/texts'
import { DEBOUNCE, FLOAT_CALC, FMONEY } from '@/common'
import { pricesOf } from './pricedCells'

type Row = Partial<Record<PriceName, string>> & { skuId: number }

/** The prices of an open grid. The bill's service reckons: it is asked after each change. */
export function usePrices(rules: PricedGrid | undefined, cells: Ref<GridCell[]>) {
  const t = useBillTexts()
  const chosen = shallowRef<GridCell>()
  /** Changed since the service was asked last; a typed amount counts only until its quantity changes. */
  const waiting = new Map<GridCell, PriceName | undefined>()

  const ask = DEBOUNCE(async () => {
    const asked = [...waiting]
    waiting.clear()
    // A discount may go by the product's total, and change its other sizes too.
    const all = cells.value
    const quantities = all.map(({ qty }) => qty)
    const dtlUpdateList = asked.map(([{ sku, line, qty, prices }, typed]) => ({
      id: line?.id ?? 0,
      skuId: sku.skuId,
      productId: sku.productId,
      qty,
      discount: String(prices!.discount),
      settlementPrice: String(prices!.settlementPrice),
      ...(typed === 'settlementAmount' && { settlementAmount: String(prices!.settlementAmount) }),
      isChange: true,
    }))
    try {
      const answer = await call.post<{ dtlUpdateList: Row[] }>(rules!.service, rules!.preview, {
        id: rules!.billId,
        skuIds: all.map(({ sku }) => sku.skuId),
        dtlUpdateList,
      })
      for (const [at, cell] of all.entries()) {
        const row = answer.dtlUpdateList.find(({ skuId }) => skuId === cell.sku.skuId)
        // Cells that were changed meanwhile are asked for again, and of several batches the sum is known.
        if (row && !cell.lock && !waiting.has(cell) && cell.qty === quantities[at])
          cell.prices = { ...pricesOf(row), price: cell.prices!.price }
      }
    } catch (error) {
      showError(error)
    }
  })
  const changed = (cell: GridCell, typed?: PriceName) => {
    waiting.set(cell, typed)
    ask()
  }
  const write = (cell: GridCell, name: PriceName, value: number) =>
    void (cell.prices = { ...cell.prices!, [name]: value })
  /** The bill may take the goods before the service has answered: the amount that was there would give them another price. */
  const follow = (cell: GridCell, price: number) =>
    write(cell, 'settlementAmount', FLOAT_CALC.multiply(price, cell.qty))
  function counted(cell: GridCell) {
    const { settlementPrice } = cell.prices!
    if (settlementPrice) follow(cell, Number(settlementPrice))
    changed(cell)
  }

  if (rules) {
    watch(cells, () => (chosen.value = undefined))
    watch(
      () => cells.value.map((cell) => cell.qty),
      (now, before) => {
        if (now.length === before.length) cells.value.forEach((cell, at) => now[at] !== before[at] && counted(cell))
      },
    )
  }

  return {
    chosen,
    choose: (cell: GridCell) => void (chosen.value = cell),
    type(name: PriceName, value: number) {
      const cell = chosen.value!
      write(cell, name, value)
      if (name === 'settlementPrice') follow(cell, value)
      if (name === 'discount') follow(cell, FLOAT_CALC.multiply(cell.prices!.price, value))
      cell.isRepriced = true
      changed(cell, name)
    },
    fault: () =>
      rules && !rules.takesMarkup && cells.value.some(({ prices }) => prices!.discount > 1)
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
