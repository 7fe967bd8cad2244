import { expect, test } from 'vitest'
import { askedFields } from './askedFields'
import type { List, ListKind } from './kind'

type Query = { state: number; part?: number; sort?: string; code?: string; name?: string }
const kind: Pick<ListKind<Query, never>, 'tabs' | 'orders' | 'search'> = {
  tabs: [
    { text: ['open', '未审'], fields: { state: 1 } },
    {
      text: ['done', '已审'],
      fields: { state: 2 },
      parts: [{ text: ['out', '已出'], fields: { part: 5 } }],
    },
  ],
  orders: [{ text: ['new', '最新'], fields: { sort: 'date' } }],
  search: [
    { field: 'code', text: ['code', '单号'], also: { state: 0 } },
    { field: 'name', text: ['name', '名称'] },
  ],
}
const list: Pick<List<Query>, 'query' | 'tab' | 'part' | 'order' | 'searchField' | 'searchText'> = {
  query: { state: 9, name: 'coat' },
  tab: 0,
  part: 0,
  order: 0,
  searchField: 'code',
  searchText: '',
}

test.each<[string, Partial<typeof list>, object]>([
  ['a tab replaces the filters', {}, { state: 1, name: 'coat', sort: 'date' }],
  ['a part of a tab adds its fields', { tab: 1 }, { state: 2, part: 5, name: 'coat', sort: 'date' }],
  [
    'a search that finds more than the tab replaces its fields',
    { searchText: 'PO7' },
    { state: 0, name: 'coat', sort: 'date', code: 'PO7' },
  ],
  [
    'a searched field replaces its filter',
    { searchField: 'name', searchText: 'shirt' },
    { state: 1, name: 'shirt', sort: 'date' },
  ],
])('%s', (_name, choices, fields) => {
  expect(askedFields(kind, { ...list, ...choices })).toEqual(fields)
})
