import { shallowRef } from 'vue'
import { call, showError, type Translate } from '@/api'
import { isRefusal } from '@/changes'
import { usePagedList, type PageOfRows } from '@/components'
import { askReport } from '@/reports/question'
import { bodyOf, byBarcode, narrowed, specFilter, type Asked, type AvailableRow, type ShopGoods } from './question'
import type { useSpecFilters } from './specs'

interface Totals {
  qty?: number
  amount?: number
}
interface Found {
  pagedResultDtoList: PageOfRows<AvailableRow>
  totalDto?: { retailPricetotal?: number; nowQty?: number }
}
const service = 'InventoryOccupyReportManagement'

/** The goods that were asked for, and the totals of their stock. */
export function useStockRows(
  state: Asked & { isFull: boolean },
  { specs, namesOf }: Pick<ReturnType<typeof useSpecFilters>, 'specs' | 'namesOf'>,
  t: Translate,
) {
  const totals = shallowRef<Totals>()
  /** The names of the colours, since the goods only contain codes. */
  const colours = shallowRef(new Map<unknown, unknown>())

  /** Finding all sizes of a scanned label takes its product code, which is requested only once. */
  let resolved: { code: string; productCode: Promise<string> } | undefined
  function productCodeOf({ code, chosen }: Asked) {
    if (resolved?.code !== code) {
      const productCode = call
        .post<{ productCode?: string } | null>('basicPort', 'SkuManagement/ScanCode', {
          skuCode: code,
          outOuId: chosen.ouids[0],
          inventoryStatus: [1, 2, 3, 4],
        })
        .then((found) => found?.productCode ?? '')
      productCode.catch(() => (resolved = undefined))
      resolved = { code, productCode }
    }
    return resolved.productCode
  }

  const askStock = (question: Asked, method: string, body: object, signal: AbortSignal) =>
    askReport<Found>('invrePort', `${service}/${method}`, body, {
      signal,
      lock: question.scope ? 'open' : { stock: ['stockId', 'stockIds'] },
    })

  async function askShopTotals(body: ReturnType<typeof bodyOf>, signal: AbortSignal) {
    const totalsBody = {
      ...body,
      barAndSkuList: body.barCode ? [body.barCode] : [],
      productCode: body.productCode ? [body.productCode] : [],
    }
    const { total } = await askReport<{ total?: { retailAmountTotal?: number; nowQtyTotal?: number } }>(
      'invrePort',
      `${service}/InvStockGroup`,
      totalsBody,
      { signal, lock: { stock: ['stockId', 'stockIds'] } },
    )
    if (!signal.aborted) totals.value = { qty: total?.nowQtyTotal, amount: total?.retailAmountTotal }
  }

  const list = usePagedList<AvailableRow, Asked & { isFull: boolean }>({
    pageSize: 10,
    query: () => ({
      scope: state.scope,
      code: state.code,
      kind: state.kind,
      chosen: state.chosen,
      isFull: state.isFull && state.scope > 0 && state.kind === byBarcode,
    }),
    async fetch({ skip, take, signal, query: question }) {
      if (!skip) totals.value = undefined
      if (!question.chosen.stockIds.length || (question.scope && !question.code)) return { items: [], totalCount: 0 }
      let productCode
      try {
        productCode = question.isFull ? await productCodeOf(question) : undefined
      } catch (error) {
        if (!isRefusal(error)) throw error
        // The code doesn't exist: the list is empty, and a message shows the reason.
        if (!signal.aborted) showError(error)
        return { items: [], totalCount: 0 }
      }
      const body = {
        ...bodyOf(question, { filerJson: specFilter(question.chosen, specs, t('specification', '规格')), productCode }),
        skipCount: skip,
        maxResultCount: take,
      }
      const hasTotals = !skip && !body.filerJson
      if (!question.scope && hasTotals) askShopTotals(body, signal).catch((error) => signal.aborted || showError(error))
      const { pagedResultDtoList, totalDto } = await askStock(
        question,
        question.scope ? 'InvReoprt' : 'InvByProductPage',
        body,
        signal,
      )
      if (question.scope && hasTotals && !signal.aborted)
        totals.value = { qty: totalDto?.nowQty, amount: totalDto?.retailPricetotal }
      const rows = pagedResultDtoList.items ?? []
      if (!skip && !question.scope) void namesOf('colour').then((names) => (colours.value = names))
      return {
        items: question.scope ? rows : rows.map((row) => narrowed(row as ShopGoods, question.chosen)),
        totalCount: pagedResultDtoList.totalCount,
      }
    },
  })

  return { list, totals, colours }
}
