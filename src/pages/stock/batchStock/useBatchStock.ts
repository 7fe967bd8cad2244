import { computed, reactive } from 'vue'
import { call } from '@/api'
import { backRoomCalls } from '@/backRoom'
import { useBillTexts } from '@/bills/texts'
import { usePagedList, type PageOfRows } from '@/components'
import { usePage } from '@/platform'
import { stockRequest, usePicks } from '@/select'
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
  const { ouId, shop, isStore } = useScope()
  const state = reactive({
    /** The row that a message has pointed at, until somebody asks for something else. */
    id: page.query.text('id'),
    stockId: shop?.stockId ? [shop.stockId] : ([] as number[]),
    stockName: shop?.stockName ?? '',
    field: 'barCode' as SearchField,
    text: '',
  })

  const list = usePagedList<BatchStock, object>({
    query: () => ({ id: state.id, stockId: state.stockId, [state.field]: state.text }),
    fetch: ({ skip, take, signal, query }) =>
      call.post<PageOfRows<BatchStock>>(
        ...backRoomCalls.batchStock,
        {
          routeName: 'batchInventory',
          ouId: [ouId],
          barCode: '',
          productCode: '',
          batchNo: '',
          ...query,
          skipCount: skip,
          maxResultCount: take,
        },
        { signal },
      ),
  })
  void list.refresh()

  const { pick } = usePicks({
    stock: ([{ id, stockName }]) =>
      Object.assign(state, { id: '', stockId: [id as number], stockName: stockName as string }),
  })
  return {
    t,
    state,
    list,
    isStore,
    narrowings: computed(() =>
      state.id ? [{ text: t('onlyWarned', '仅提醒的商品'), remove: () => Object.assign(state, { id: '' }) }] : [],
    ),
    chooseStock: () => pick(stockRequest('stock', { RouteName: 'batchInventory', OuIdList: [ouId] })),
    search(text: string) {
      Object.assign(state, { id: '', text })
    },
  }
}
