import { computed, reactive } from 'vue'
import { call } from '@/api'
import { backRoomCalls } from '@/backRoom'
import { useBillTexts } from '@/bills/texts'
import { loadOnce, patch } from '@/common'
import { BlockedError, usePagedList, type PageOfRows } from '@/components'
import { missingStockIn } from '@/lists'
import { usePage } from '@/platform'
import { idsOf, rowsOf, stockRequest, usePicks } from '@/select'
import { useScope } from '@/store'

/** The stock of one batch in a warehouse. */
export interface BatchStock {
  id: number | string
  stockName: string
  image?: string
  productName: string
  productCode: string
  barCode: string
  spec?: string
  batchNo: string
  productDate?: string
  expirationDate?: string
  /** Days until it expires. */
  validDays?: number
  nowQty: number
  availableQty: number
  occupyQty: number
  nowPrice: number
}

/** The fields that can be searched. */
export const searchFields = [
  { value: 'barCode', key: 'BarCode', text: '条码' },
  { value: 'productCode', key: 'ProductCode', text: '商品编码' },
  { value: 'batchNo', key: 'batch', text: '批次' },
] as const
type SearchField = (typeof searchFields)[number]['value']

export function useBatchStock() {
  const page = usePage()
  const t = useBillTexts()
  const scope = useScope()
  const { ouId, shop, isStore, isCustomer } = scope
  const state = reactive({
    /** The row that a message has linked to, until the user searches for something else. */
    id: page.query.text('id'),
    stockId: shop?.stockId ? [shop.stockId] : ([] as number[]),
    stockName: shop?.stockName ?? '',
    field: 'barCode' as SearchField,
    text: '',
  })

  const stockChoice = (key: string) =>
    stockRequest(key, { RouteName: 'batchInventory', OuIdList: [ouId] }, { contactControl: true })
  /** Customers see the stock of their own warehouses. An empty list would ask for everybody's. */
  const ownStocks = loadOnce(async () => {
    const rows = await rowsOf(stockChoice('own'))
    return rows.length ? idsOf(rows) : [-1]
  })

  const list = usePagedList<BatchStock, { stockId: number[] }>({
    query: () => ({ id: state.id, stockId: state.stockId, [state.field]: state.text }),
    async fetch({ skip, take, signal, query }) {
      const missing = missingStockIn(scope)
      if (missing) throw new BlockedError(missing)
      return call.post<PageOfRows<BatchStock>>(
        ...backRoomCalls.batchStock,
        {
          routeName: 'batchInventory',
          ouId: [ouId],
          barCode: '',
          productCode: '',
          batchNo: '',
          ...query,
          ...(isCustomer && !query.stockId.length && { stockId: await ownStocks() }),
          skipCount: skip,
          maxResultCount: take,
        },
        { signal },
      )
    },
  })
  void list.refresh()

  const { pick } = usePicks({
    stock: ([chosen]) =>
      Object.assign(state, { id: '', stockId: chosen ? [chosen.id] : [], stockName: chosen?.stockName ?? '' }),
  })
  return {
    t,
    state,
    list,
    isStore,
    narrowings: computed(() =>
      state.id ? [{ text: t('onlyWarned', '仅预警商品'), remove: () => patch(state, { id: '' }) }] : [],
    ),
    chooseStock: () => pick({ ...stockChoice('stock'), mayEmpty: true }),
    search(text: string) {
      patch(state, { id: '', text })
    },
  }
}
