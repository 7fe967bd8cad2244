import { serviceUrl, type Text } from '@/api'
import type { Filter, PickFilter } from '@/lists'
import type { SearchFields } from '@/reports/search'
import { idsOf, namesOf, type SelectRequest, type TreeSelectRequest } from '@/select'

export type Row = Filter<SearchFields>

/** The report whose search page it is. */
export interface Report {
  type: string
  ouId: number[]
  /** 1 where single sizes are searched. */
  goodsType?: number
}

export interface Choice extends Pick<
  PickFilter<SearchFields>,
  'key' | 'label' | 'ids' | 'names' | 'isLocked' | 'needs'
> {
  title: Text
  /** Fields that depend on this choice, and are cleared when it changes. */
  clears?: Partial<SearchFields>
  /** The method of the service for basic data. */
  path: string
  params: (draft: SearchFields) => object
}
/** Records that are chosen on the select page, by their codes and names. */
export const listPick = (
  { title, clears, path, params, ...filter }: Choice,
  { rightProp, ...selectRequest }: Partial<SelectRequest> & { rightProp: string },
): Row => ({
  ...filter,
  kind: 'pick',
  request(draft, { t }) {
    const url = serviceUrl('basicPort', path)
    return { key: filter.key, title: t(...title), url, rightProp, ...selectRequest, params: { ...params(draft) } }
  },
  take: (rows) => ({
    [filter.ids]: idsOf(rows, 'id'),
    [filter.names]: namesOf(rows, rightProp),
    ...clears,
  }),
})

/** Records that are chosen in a tree. */
export const treePick = (
  { title, clears, path, params, ...filter }: Choice,
  treeRequest: Pick<TreeSelectRequest, 'type' | 'label' | 'multiple'> & Partial<TreeSelectRequest>,
): Row => ({
  ...filter,
  kind: 'pick',
  request: (draft, { t }) => ({
    key: filter.key,
    title: t(...title),
    url: serviceUrl('basicPort', path),
    value: 'id',
    ...treeRequest,
    params: { ...params(draft) },
  }),
  take: (rows) => ({
    [filter.ids]: idsOf(rows, 'key'),
    [filter.names]: namesOf(rows, 'name'),
    ...clears,
  }),
})
