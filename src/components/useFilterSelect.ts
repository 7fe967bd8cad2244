import { computed, ref, shallowReactive } from 'vue'
import { storage } from '@/platform'
import { filterType, type FilterRow, type FilterType } from './filterTypes'
import { usePagedList } from './usePagedList'

export interface Chosen {
  itemValue: unknown
  itemName?: unknown
  code?: unknown
  /** A single choice carries all fields of its row. */
  [field: string]: unknown
}

export interface FilterSelectOptions {
  /** Which records are listed: see filterTypes.ts. */
  type?: number
  /** Rows {itemCode, itemName, itemValue} in place of loaded ones. */
  customList?: FilterRow[]
  multiple?: boolean
  /** What the field holds now. */
  selectedList?: Chosen[]
  routeName?: string
  /** Further fields for the request, such as a status. */
  params?: object
  /** The key that holds a row's value, where it isn't the type's own. */
  contactsId?: string
  /** With organisations and nothing ticked, the user's own organisation is meant. */
  defaultOuId?: boolean
  isContainsAddress?: boolean
}

const fixedList = (rows: FilterRow[]): FilterType => ({
  id: 'itemValue',
  name: 'itemName',
  code: 'itemCode',
  async load({ search }) {
    const items = rows.filter((row) => `${row.itemCode ?? ''} ${row.itemName}`.toLowerCase().includes(search.toLowerCase()))
    return { items, totalCount: items.length }
  },
})

/** One opening of the filter popup: what it lists, what is ticked, and the answer. */
export function useFilterSelect(options: FilterSelectOptions) {
  const kind = options.customList?.length ? fixedList(options.customList) : filterType(options.type!)
  const search = ref('')
  const list = usePagedList<FilterRow, { search: string }>({
    query: () => ({ search: search.value }),
    fetch: ({ query, ...page }) => kind.load({ ...page, ...query, routeName: options.routeName, params: options.params }),
  })
  void list.refresh()

  const valueOf = (row: FilterRow) => row[options.contactsId || kind.id]
  const codeOf = (row: FilterRow) => (kind.code ? row[kind.code] : undefined)
  const asChosen = (row: FilterRow): Chosen => ({ itemName: row[kind.name], itemValue: valueOf(row), code: codeOf(row) })

  // By the text of their value: one page holds an id as a number, the other as a text.
  const ticked = shallowReactive(new Map(options.selectedList?.map((choice) => [String(choice.itemValue), choice])))
  const isTicked = (row: FilterRow) => ticked.has(String(valueOf(row)))
  const tick = (row: FilterRow, on: boolean) =>
    on ? ticked.set(String(valueOf(row)), asChosen(row)) : ticked.delete(String(valueOf(row)))

  return {
    list,
    search,
    ticked,
    isTicked,
    codeOf,
    nameOf: (row: FilterRow) => row[kind.name],
    toggle: (row: FilterRow) => tick(row, !isTicked(row)),
    checkAll: computed({
      get: () => list.items.value.length > 0 && list.items.value.every(isTicked),
      set: (on) => list.items.value.forEach((row) => tick(row, on)),
    }),
    reset: () => ticked.clear(),

    /** The answer of a multiple choice. A field may have known its choice by the value alone; the rows know more. */
    chosen(): Chosen[] {
      if (!ticked.size && options.defaultOuId && options.type === 1) {
        return [{ itemName: storage.get('ouName'), itemValue: Number(storage.get('ouId')) }]
      }
      const shown = new Map(list.items.value.map((row) => [String(valueOf(row)), asChosen(row)]))
      const wasThere = new Set(options.selectedList?.map((choice) => String(choice.itemValue)))
      // The new ones first: a field that holds one record takes the first.
      const values = [...ticked.keys()].sort((one, other) => Number(wasThere.has(one)) - Number(wasThere.has(other)))
      return values.map((value) => shown.get(value) ?? ticked.get(value)!)
    },

    /** The answer of a single choice; from now on that row alone is marked. */
    choose(row: FilterRow): Chosen {
      ticked.clear()
      tick(row, true)
      const alias = Object.entries(kind.alias ?? {}).map(([name, key]) => [name, row[key]])
      const basStockAddressBasic = options.isContainsAddress ? row.basStockAddressBasic : ''
      return { ...asChosen(row), basStockAddressBasic, ...row, ...Object.fromEntries(alias) }
    },
  }
}
