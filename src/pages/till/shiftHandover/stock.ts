import { call, ServerError } from '@/api'
import { usePagedList } from '@/components'
import { askWorker } from '@/platform/worker'
import { till } from '@/pos/sale'
import { groupId } from './handover'
import { writeLines, type Asked, type Succession, type Written } from './stockLines'

/** Goods as both kinds of handover show them. */
export interface StockRow {
  id: number | string
  name: string
  code: string
  qty: number
  skus: { name: string; qty: number }[]
}

const succession = 'InventoryOccupyReportManagement/ProductSuccession'
const couponParam = (query: { page: number; pageSize: number; productCode?: string }) => {
  const { ouId, stockId } = till()
  return { ouId, stockId, productCode: '', pZeroInventory: 0, ...query }
}

/** Written off the main thread, where there are workers. */
function writeStockLines(input: Asked): Promise<Written> {
  if (typeof Worker === 'undefined') return writeLines(input)
  const worker = new Worker(new URL('./stockWorker.ts', import.meta.url), { type: 'module' })
  return (
    askWorker<Written>(worker, input)
      // The worker's file may be gone from the host: a till stays open across a release.
      .catch(() => writeLines(input))
      .finally(() => worker.terminate())
  )
}

/** The lines of the shop's whole stock, as the next shift takes it over: a file, which goes into the handover unread. */
export async function getcreatData() {
  const reply = await call.post<Blob>('invrePort', succession, couponParam({ page: 0, pageSize: 9_999_999 }), {
    unwrap: 'body',
    unread: true,
  })
  const answer = await writeStockLines({ reply, groupId: groupId() })
  if ('fault' in answer) throw new ServerError(answer.fault || '没有取得库存，请重试')
  return answer.lines
}

/** The shop's whole stock, to look through. The back end returns no total: after a full page there may be another. */
export const useStock = (productCode: () => string) =>
  usePagedList<StockRow, string>({
    pageSize: 10,
    query: productCode,
    async fetch({ skip, take, signal, query }) {
      const { items } = await call.post<{ items: Succession[] | null }>(
        'invrePort',
        succession,
        couponParam({ productCode: query, page: skip, pageSize: take }),
        { signal },
      )
      return (items ?? []).map(({ productId, productName, productCode: code, productQty, subDto }) => ({
        id: productId,
        name: productName,
        code,
        qty: productQty,
        skus: (subDto ?? []).map(({ specValueName, skuQty }) => ({ name: specValueName, qty: skuQty })),
      }))
    },
  })

interface TakenOver {
  productName: string
  bookInventoryQty: number
  node: { productCode: string; skuSpecValue: string; bookInventoryQty: number }[] | null
}

/** The stock that a stored handover took over. */
export const useTakenOver = (posShiftHandoverId: number) =>
  usePagedList<StockRow>({
    pageSize: 10,
    async fetch({ skip, take, signal }) {
      const body = {
        MaxResultCount: take,
        SkipCount: skip,
        sorting: '',
        posShiftHandoverId,
        seachKey: '',
        isQtyZore: true,
      }
      const { items, totalCount } = await call.post<{ items: TakenOver[] | null; totalCount: number }>(
        'retailPort',
        'SdPosShiftHandover/GetSdPosShiftHandoverStock',
        body,
        { signal },
      )
      const rows = (items ?? []).map(({ productName, bookInventoryQty, node }, index) => ({
        id: skip + index,
        name: productName,
        code: node?.[0]?.productCode ?? '',
        qty: bookInventoryQty,
        skus: (node ?? []).map((sku) => ({ name: sku.skuSpecValue, qty: sku.bookInventoryQty })),
      }))
      return { items: rows, totalCount }
    },
  })
