import { call } from '@/api'
import { usePagedList } from '@/components'
import { till } from '@/pos'
import { stockLines, type Succession } from './handover'

/** Goods as both kinds of handover show them. */
export interface StockRow {
  id: number | string
  name: string
  code: string
  qty: number
  skus: { name: string; qty: number }[]
}

const successions = (query: { page: number; pageSize: number; productCode?: string }, options?: { signal: AbortSignal }) => {
  const { ouId, stockId } = till()
  return call.post<{ items: Succession[] | null }>('invrePort', 'InventoryOccupyReportManagement/ProductSuccession', { ouId, stockId, productCode: '', pZeroInventory: 0, ...query }, options)
}

/** The shop's whole stock, as the next shift takes it over. */
export async function getcreatData() {
  const { items } = await successions({ page: 0, pageSize: 9_999_999 })
  return stockLines(items ?? [])
}

/** The same to look through. The back end doesn't say how many there are: a full page has another behind it. */
export const useStock = (productCode: () => string) =>
  usePagedList<StockRow, string>({
    pageSize: 10,
    query: productCode,
    async fetch({ skip, take, signal, query }) {
      const { items } = await successions({ productCode: query, page: skip, pageSize: take }, { signal })
      const rows = (items ?? []).map(({ productId, productName, productCode: code, productQty, subDto }) => ({
        id: productId, name: productName, code, qty: productQty, skus: (subDto ?? []).map(({ specValueName, skuQty }) => ({ name: specValueName, qty: skuQty })),
      }))
      return { items: rows, totalCount: skip + rows.length + (rows.length === take ? 1 : 0) }
    },
  })

interface TakenOver {
  productName: string
  bookInventoryQty: number
  node: { productCode: string; skuSpecValue: string; bookInventoryQty: number }[] | null
}

/** What a stored handover took over. */
export const useTakenOver = (posShiftHandoverId: number) =>
  usePagedList<StockRow>({
    pageSize: 10,
    async fetch({ skip, take, signal }) {
      const asked = { MaxResultCount: take, SkipCount: skip, sorting: '', posShiftHandoverId, seachKey: '', isQtyZore: true }
      const { items, totalCount } = await call.post<{ items: TakenOver[] | null; totalCount: number }>('retailPort', 'SdPosShiftHandover/GetSdPosShiftHandoverStock', asked, { signal })
      const rows = (items ?? []).map(({ productName, bookInventoryQty, node }, index) => ({
        id: skip + index, name: productName, code: node?.[0]?.productCode ?? '', qty: bookInventoryQty, skus: (node ?? []).map((sku) => ({ name: sku.skuSpecValue, qty: sku.bookInventoryQty })),
      }))
      return { items: rows, totalCount }
    },
  })
