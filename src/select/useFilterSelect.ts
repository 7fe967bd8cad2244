import { computed, ref, shallowReactive } from 'vue'
import { call } from '@/api'
import { usePagedList, type PageOfRows } from '@/components'
import { kept } from '@/store'
import type { SelectRow } from './kept'
import { pageOf, recordType, urlOf, type RecordType } from './recordTypes'

export interface Chosen {
  itemValue: unknown
  itemName?: unknown
  code?: unknown
  /** A single choice returns all fields of its row. */
  [field: string]: unknown
}

export interface FilterSelectOptions {
  /** The kind of record: see recordTypes.ts. */
  type?: number | string
  /** Rows {itemCode, itemName, itemValue} to offer in place of loaded ones. */
  customList?: SelectRow[]
  multiple?: boolean
  /** The field's present value. */
  selectedList?: Chosen[]
  routeName?: string
  /** The number of rows in a request. */
  pageSize?: number
  /** Doesn't accept an empty choice. */
  required?: boolean
  /** Further fields for the request, such as a status. */
  params?: object
  /** The field with a row's value, where it isn't the kind's own. */
  contactsId?: string
  /** For organisations: when nothing is ticked, returns the user's own organisation. */
  defaultOuId?: boolean
  isContainsAddress?: boolean
}

interface Source extends Pick<RecordType, 'id' | 'name' | 'code' | 'alias'> {
  id: string
  load: (page: { search: string; skip: number; take: number; signal: AbortSignal }) => Promise<PageOfRows<SelectRow>>
}

const fixedList = (rows: SelectRow[]): Source => ({
  id: 'itemValue',
  name: 'itemName',
  code: 'itemCode',
  async load({ search }) {
    const items = rows.filter((row) =>
      `${row.itemCode ?? ''} ${row.itemName}`.toLowerCase().includes(search.toLowerCase()),
    )
    return { items, totalCount: items.length }
  },
})

/** Leaves out rows without a rank, and logs them. They still count, since the next page begins after them. */
function rankedLoad(
  rank: NonNullable<RecordType['rank']>,
  load: Source['load'],
  leaveOut: (row: SelectRow) => void,
): Source['load'] {
  let readCount = 0
  return async (page) => {
    if (!page.skip) readCount = 0
    for (;;) {
      const { items, totalCount } = await load({ ...page, skip: readCount })
      readCount += items.length
      items.filter((row) => (rank(row) ?? -1) < 0).forEach(leaveOut)
      const remainingCount = items.length ? Math.max(0, totalCount - readCount) : 0
      const rows = items
        .flatMap((row) => ({ row, place: rank(row) ?? -1 }))
        .filter(({ place }) => place >= 0)
        .sort((one, other) => one.place - other.place)
        .map(({ row }) => row)
      if (rows.length || !remainingCount)
        return { items: rows, totalCount: remainingCount ? Infinity : page.skip + rows.length }
    }
  }
}

function loadedList({ type, routeName, params }: FilterSelectOptions, leaveOut: (row: SelectRow) => void): Source {
  const kind = recordType(type)
  if (!kind) throw new Error(`No records are known for the filter type ${type}`)
  const load: Source['load'] = async ({ search, skip, take, signal }) => {
    const fields = {
      ...kind.params,
      ...(kind.routeField && { [kind.routeField]: routeName }),
      ...(kind.queryKey && { [kind.queryKey]: search }),
      ...params,
      SkipCount: skip,
      MaxResultCount: take,
    }
    const ask = kind.httpMethod === 'get' ? call.get : call.post
    const answer = await ask(urlOf(kind), '', fields, { signal })
    return pageOf(answer as SelectRow[], { skip, take }, { children: kind.children, search })
  }
  return { ...kind, load: kind.rank ? rankedLoad(kind.rank, load, leaveOut) : load }
}

/** The state of an open filter popup: its rows, the ticks, and the answer. */
export function useFilterSelect(options: FilterSelectOptions) {
  const { customList, type } = options
  // An empty `customList` is used if there is no `type` to request instead.
  const kind =
    customList && (customList.length || type === undefined) ? fixedList(customList) : loadedList(options, leaveOut)
  const search = ref('')
  const list = usePagedList<SelectRow, { search: string }>({
    pageSize: options.pageSize,
    query: () => ({ search: search.value }),
    fetch: ({ query, ...page }) => kind.load({ ...page, ...query }),
  })
  void list.refresh()

  const valueOf = (row: SelectRow) => row[options.contactsId || kind.id]
  const codeOf = (row: SelectRow) => (kind.code ? row[kind.code] : undefined)
  // The user could not untick a row that isn't offered.
  function leaveOut(row: SelectRow) {
    ticked.delete(String(valueOf(row)))
  }
  const asChosen = (row: SelectRow): Chosen => ({
    itemName: row[kind.name],
    itemValue: valueOf(row),
    code: codeOf(row),
  })

  // Compared as texts: an id may be a number on one page and a text on the other.
  const ticked = shallowReactive(new Map(options.selectedList?.map((choice) => [String(choice.itemValue), choice])))
  const isTicked = (row: SelectRow) => ticked.has(String(valueOf(row)))
  const tick = (row: SelectRow, on: boolean) =>
    on ? ticked.set(String(valueOf(row)), asChosen(row)) : ticked.delete(String(valueOf(row)))

  return {
    list,
    search,
    ticked,
    isTicked,
    codeOf,
    nameOf: (row: SelectRow) => row[kind.name],
    toggle: (row: SelectRow) => tick(row, !isTicked(row)),
    checkAll: computed({
      get: () => list.items.value.length > 0 && list.items.value.every(isTicked),
      // Switched off, it also clears what was ticked and isn't loaded; during a search only what was found.
      set: (on) => (on || search.value ? list.items.value.forEach((row) => tick(row, on)) : ticked.clear()),
    }),
    reset: () => ticked.clear(),

    /** The answer of a multiple choice. The field may only have known the value; the rows have more fields. */
    chosen(): Chosen[] {
      if (!ticked.size && options.defaultOuId && options.type === 1) {
        return [{ itemName: kept.ouName.get(), itemValue: Number(kept.ouId.get()) }]
      }
      const loadedByValue = new Map(list.items.value.map((row) => [String(valueOf(row)), asChosen(row)]))
      const valuesBefore = new Set(options.selectedList?.map((choice) => String(choice.itemValue)))
      // New ones first: a field for one record takes the first.
      const values = [...ticked.keys()].sort(
        (one, other) => Number(valuesBefore.has(one)) - Number(valuesBefore.has(other)),
      )
      return values.map((value) => loadedByValue.get(value) ?? ticked.get(value)!)
    },

    /** The answer of a single choice; from now on only that row is marked. */
    choose(row: SelectRow): Chosen {
      ticked.clear()
      tick(row, true)
      const alias = Object.entries(kind.alias ?? {}).map(([name, key]) => [name, row[key]])
      const basStockAddressBasic = options.isContainsAddress ? row.basStockAddressBasic : ''
      return { ...asChosen(row), basStockAddressBasic, ...row, ...Object.fromEntries(alias) }
    },
  }
}
