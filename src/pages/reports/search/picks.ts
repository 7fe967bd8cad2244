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

export interface Choice extends Pick<PickFilter<SearchFields>, 'key' | 'label' | 'names' | 'isLocked' | 'missing'> {
  title: Text
  /** Keeps the ids of what is chosen, as `names` keeps its names. */
  ids: keyof SearchFields
  /** Fields that depend on the old choice, and end with it. */
  clears?: Partial<SearchFields>
  /** The method of the service for basic data. */
  path: string
  params: (draft: SearchFields) => object
}
const idsIn = (draft: SearchFields, field: keyof SearchFields) => draft[field] as number[]

/** Records that are chosen on the select page, by their codes and names. */
export const inList = (
  { title, ids, clears, path, params, ...filter }: Choice,
  { rightProp, ...asked }: Partial<SelectRequest> & { rightProp: string },
): Row => ({
  ...filter,
  kind: 'pick',
  request(draft, { t }) {
    const names = String(draft[filter.names]).split(',')
    const ticked = idsIn(draft, ids).map((id, index) => ({ id, [rightProp]: names[index] }))
    const url = serviceUrl('basicPort', path)
    return { key: filter.key, title: t(...title), url, rightProp, ticked, ...asked, params: { ...params(draft) } }
  },
  take: (rows) => ({
    [ids]: idsOf(rows, 'id'),
    [filter.names]: namesOf(rows, rightProp),
    ...clears,
  }),
})

/** Records that are chosen in a tree. */
export const inTree = (
  { title, ids, clears, path, params, ...filter }: Choice,
  asked: Pick<TreeSelectRequest, 'type' | 'label' | 'multiple'> & Partial<TreeSelectRequest>,
): Row => ({
  ...filter,
  kind: 'pick',
  request: (draft, { t }) => ({
    key: filter.key,
    title: t(...title),
    url: serviceUrl('basicPort', path),
    value: 'id',
    ticked: idsIn(draft, ids),
    ...asked,
    params: { ...params(draft) },
  }),
  take: (rows) => ({
    [ids]: idsOf(rows, 'key'),
    [filter.names]: namesOf(rows, 'name'),
    ...clears,
  }),
})
