import { call } from '@/api'
import type { PageOfRows } from './usePagedList'

export type FilterRow = Record<string, unknown>

export interface FilterRequest {
  search: string
  skip: number
  take: number
  signal: AbortSignal
  /** The permission route of the page that asks. */
  routeName?: string
  /** Further fields of the page that asks, such as a status. */
  params?: object
}

/** One kind of records that the filter popup lists. */
export interface FilterType {
  /** The keys under which a row holds its value, its shown name and its shown code. */
  id: string
  name: string
  code?: string
  /** Fields of the row that a single choice also carries under another name. */
  alias?: Record<string, string>
  load: (request: FilterRequest) => Promise<PageOfRows<FilterRow>>
}

const types: Record<number, FilterType> = {
  /** Organisations. */
  1: {
    id: 'id',
    name: 'ouFullname',
    code: 'ouCode',
    load: ({ search, skip, take, signal, params }) =>
      call.get(
        'basicPort',
        'OuManagement/GetOusByTypePage',
        { OuType: 2, SearchKey: search, FilterStatus: false, ...params, SkipCount: skip, MaxResultCount: take },
        { signal },
      ),
  },
  /** Warehouses. */
  3: {
    id: 'id',
    name: 'stockName',
    code: 'stockCode',
    load: ({ search, skip, take, signal, routeName, params }) =>
      call.post(
        'basicPort',
        'StockManagement/GetAllForSelect',
        { routeName, Status: 1, OuIdList: [], SearchKey: search, ...params, SkipCount: skip, MaxResultCount: take },
        { signal },
      ),
  },
}

/** A sub-app adds its own kinds in a file of its own: `addFilterTypes({ 2: suppliers })`. */
export const addFilterTypes = (more: Record<number, FilterType>) => void Object.assign(types, more)

export function filterType(code: number): FilterType {
  const found = types[code]
  if (!found) throw new Error(`No records are known for the filter type ${code}`)
  return found
}
