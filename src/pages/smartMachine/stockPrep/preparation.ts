import { call, rowsFrom, withLists, type PageAnswer, type Translate } from '@/api'
import type { Fact } from '@/changes'
import { requireRecord } from '@/components'
import { searchOf, type GoodsSearch } from '@/smartMachine'

/** The bill as the service returns it; it must be sent back completely. */
export interface Header {
  id: number
  qty?: number | null
  billCode?: string
  status?: number
  statusName?: string
  outOuId: number
  outStockId: number | ''
  ouStockName: string
}
export interface Line {
  id: number
  barCode: string
  prodcutName?: string
  /** The name, where the field is spelt correctly. */
  productName?: string
  image?: string
  qty: number
}

/** Whether the goods have left the warehouse. In that case nothing can be changed any more. */
export const isConfirmed = (header?: Header) => header?.status === 4

/** The facts that the page shows: the warehouse, each line, and the total. */
export interface Shown {
  outStockId: Header['outStockId']
  ouStockName: string
  statusName: string
  /** Missing where the service doesn't calculate it. */
  qty?: number
  [line: `line ${number}`]: { name: string; qty: number } | undefined
}
export const linesShown = (lines: Line[]): Partial<Shown> =>
  Object.fromEntries(
    lines.map(({ id, prodcutName, barCode, qty }) => [`line ${id}`, { name: prodcutName || barCode, qty }]),
  )
export const shownOf = ({ outStockId, ouStockName, statusName, qty }: Header, lines: Line[]): Shown => ({
  ...linesShown(lines),
  outStockId,
  ouStockName,
  statusName: statusName ?? '',
  qty: qty ?? undefined,
})
export const factsOf = ({ outStockId: _id, ouStockName, statusName, qty, ...lines }: Shown, t: Translate): Fact[] => [
  { key: 'ouStockName', label: t('stockOut', '出库仓库'), text: ouStockName ?? '' },
  { key: 'statusName', label: t('Status', '状态'), text: statusName },
  ...(qty === undefined ? [] : [{ key: 'qty', label: t('TotalQty', '总数量'), text: String(qty) }]),
  ...Object.entries(lines).map(([key, line]) => ({ key, label: line!.name, text: String(line!.qty) })),
]

interface Share {
  auvVendor: number
  auvVendorCode: string
  auvVendorAddres: string
  qty: number
  productCount?: number
}

const address = (method: string) => `InvStockingListManagement/${method}`
export const preparation = {
  header: async (id: number) =>
    requireRecord(await call.post<Header | null>('inventoryPort', address('QueryStockingListMain'), { id })),
  lines: (id: number, search: GoodsSearch, skipCount: number, maxResultCount: number, signal?: AbortSignal) =>
    call.post<PageAnswer<Line>>(
      'inventoryPort',
      address('QueryStockingListDtl'),
      { id, skipCount, maxResultCount, ...searchOf(search) },
      { signal },
    ),
  save: (header: Header, lines: Line[]) =>
    call.put('inventoryPort', address('UpdateMarst'), {
      ...header,
      dtlList: lines.map((line) => ({ ...line, updFlag: true, isAdd: true })),
    }),
  confirm: (id: number) => call.post('inventoryPort', address('ConfirmStockingList'), { id }),
  remove: ({ id, outOuId }: Header) =>
    call.delete(
      'inventoryPort',
      `${address('DeleteMarst')}?${new URLSearchParams({ Id: `${id}`, OuId: `${outOuId}` })}`,
    ),
  machines: async (id: number) => rowsFrom<Share>(await call.post('inventoryPort', address('QueryAuvTitle'), { id })),
  line: async (id: number, dtlId: number) =>
    withLists(
      requireRecord(
        await call.post<{ invStockingListDtlBasicDto: Line; invStockingListDtlAuvBasicDtos: Share[] } | null>(
          'inventoryPort',
          address('QueryDtlAuv'),
          { id, dtlId },
        ),
      ),
      'invStockingListDtlAuvBasicDtos',
    ),
}
