import { call, type Text } from '@/api'
import { layOver, type RecordRow } from '@/records'
import type { MasterListKind, Ordered } from './kind'
import { statusRow } from './rows'

/** What goods choose from: a category, a brand, a value. */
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

/** A dictionary of goods: what tells it from the others. */
export interface DictionaryKind {
  /** The entries' service, and its method that lists them. */
  manager: string
  method: string
  /** Their fields begin with this: `brandCode`, `brandName`. */
  prefix: string
  /** Its entries stand in an order of their own. */
  hasOrder?: boolean
  /** Whose entries are asked for; when that changes, others are listed. */
  asked?: object
  pageSize?: number
  /** What a new one has beside code, name and remark. */
  blank: object
  /** More that can be said of an entry. */
  rows?: RecordRow<Entry>[]
  /** What a changed one is sent with. */
  changed?: (entry: Entry) => object
  /** How one is saved, if not by the call that takes several. */
  save?: (entry: Entry) => Promise<unknown>
  /** Whose rights count, and for what. */
  rights?: { pageKey: string; guards: readonly ('Create' | 'Update' | 'Delete')[] }
  sureDelete: Text
}

export const listOf = ({
  manager,
  method,
  asked,
  pageSize,
  sureDelete,
}: DictionaryKind): MasterListKind<Query, Entry> => ({
  manager,
  method,
  pageSize,
  sureDelete,
  routeName: '',
  searchField: 'searchKey',
  query: () => ({ searchKey: '', sorting: '', ...asked }),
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

/** As a form takes one that is listed. */
export const asEntry = (row: Entry): Entry => ({ ...row, status: Number(row.status) })

/** What the user has changed of one, over what it is by now: a colleague may have renamed or disabled it since it was listed. */
async function overColleagues({ manager, method, prefix, asked }: DictionaryKind, entry: Entry, before: Entry) {
  const query = { sorting: '', ...asked, searchKey: before[`${prefix}Code`], SkipCount: 0, MaxResultCount: 100 }
  const { items } = await call.get<{ items: Entry[] | null }>('basicPort', `${manager}/${method}`, query)
  const now = items?.find(({ id }) => id === entry.id)
  return now ? layOver(before, entry, asEntry(now)) : entry
}

/** `before` is a changed one as it was opened. */
export async function saveEntry(kind: DictionaryKind, typed: Entry, before: Entry) {
  const { manager, save, hasOrder, changed } = kind
  const entry = typed.id ? await overColleagues(kind, typed, before) : typed
  if (save) return save(entry)
  const sent = { ...entry, ...(hasOrder && { seq: Number(entry.seq) || 0 }), ...(entry.id && changed?.(entry)) }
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
