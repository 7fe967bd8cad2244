import { call, type Text } from '@/api'
import type { RecordRow } from '@/records'
import type { MasterListKind, Ordered } from './kind'
import { statusRow } from './rows'

/** An entry from which goods choose: a category, a brand, a value. */
export interface Entry {
  /** 0 is a new one. */
  id: number
  ouId?: number
  status: number | boolean
  seq?: number | string
  [field: string]: unknown
}
interface Query extends Ordered {
  searchKey: string
  [field: string]: unknown
}

/** A dictionary of goods: how it differs from the others. */
export interface DictionaryKind {
  /** The entries' service, and its method that lists them. */
  manager: string
  method: string
  /** Their fields begin with this: `brandCode`, `brandName`. */
  prefix: string
  /** The entries have a number for their order, `seq`. */
  hasOrder?: boolean
  /** Filters for the entries; when they change, the list is loaded again. */
  queryFields?: object
  pageSize?: number
  /** The fields of a new entry beside code, name and remark. */
  blank: object
  /** Further fields of an entry. */
  rows?: RecordRow<Entry>[]
  /** Further fields that are sent with a changed entry. */
  moreFieldsOf?: (entry: Entry) => object
  /** Saves an entry, if that isn't done by the call that takes several. */
  save?: (entry: Entry) => Promise<unknown>
  /** The page whose rights count, and the actions that need one. */
  rights?: { pageKey: string; guards: readonly ('Create' | 'Update' | 'Delete')[] }
  sureDelete: Text
}

export const listOf = ({
  manager,
  method,
  prefix,
  queryFields: filters,
  pageSize,
  sureDelete,
}: DictionaryKind): MasterListKind<Query, Entry> => ({
  manager,
  method,
  pageSize,
  sureDelete,
  routeName: '',
  nameField: `${prefix}Name`,
  searchField: 'searchKey',
  query: () => ({ searchKey: '', sorting: '', ...filters }),
  ask: (body, options) => call.get('basicPort', `${manager}/${method}`, body, options),
  deleted: (rows) => ({ ids: rows.map(({ id }) => id) }),
})

export const blankOf = ({ prefix, hasOrder, blank }: DictionaryKind): Entry => ({
  id: 0,
  status: 0,
  [`${prefix}Code`]: '',
  [`${prefix}Name`]: '',
  ...(hasOrder && { seq: '' }),
  remark: '',
  ...blank,
})

/** A listed entry in the form that its page needs. */
export const asEntry = (row: Entry): Entry => ({ ...row, status: Number(row.status) })

/**
 * The present state of an entry; undefined if it was deleted. Only the list returns entries. It is searched by code, by name,
 * and then completely, since a colleague may have changed either or both.
 */
export async function entryNow(
  { manager, method, prefix, queryFields: filters }: DictionaryKind,
  { id, ...entry }: Entry,
) {
  const code = `${prefix}Code`
  for (const searchKey of new Set([entry[code], entry[`${prefix}Name`], ''])) {
    const query = { sorting: '', ...filters, searchKey, SkipCount: 0, MaxResultCount: searchKey ? 100 : 99_999 }
    const { items } = await call.get<{ items: Entry[] | null }>('basicPort', `${manager}/${method}`, query)
    const found = items?.find((other) => (id ? other.id === id : other[code] === entry[code]))
    if (found) return asEntry(found)
    // A new entry can only be found by its code.
    if (!id) return undefined
  }
  return undefined
}

export function saveEntry(kind: DictionaryKind, entry: Entry): Promise<unknown> {
  const { manager, save, hasOrder, moreFieldsOf } = kind
  if (save) return save(entry)
  const sent = { ...entry, ...(hasOrder && { seq: Number(entry.seq) || 0 }), ...(entry.id && moreFieldsOf?.(entry)) }
  return call.post('basicPort', `${manager}/CUDAggregate`, {
    createList: entry.id ? [] : [sent],
    updateList: entry.id ? [sent] : [],
    deleteList: [],
  })
}

export const formRows = ({ prefix, hasOrder, rows = [] }: DictionaryKind): RecordRow<Entry>[] => [
  { kind: 'text', label: ['Name', '名称'], field: `${prefix}Name`, isRequired: () => true },
  { kind: 'text', label: ['Code', '编码'], field: `${prefix}Code`, isRequired: () => true },
  ...rows,
  ...(hasOrder
    ? [{ kind: 'text', label: ['serialNumber', '序号'], field: 'seq', number: { decimalLen: 0 } } as RecordRow<Entry>]
    : []),
  statusRow(),
  { kind: 'text', label: ['remark', '备注'], field: 'remark', long: true },
]
