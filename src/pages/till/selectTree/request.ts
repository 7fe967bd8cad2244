import { rowsFrom, type PageAnswer } from '@/api'
import { pageFrom } from '@/components'
import type { TreeSelectRequest } from '@/select'

type Row = Record<string, unknown>

/** Openers don't agree on the case of a field's name. */
const fieldNamed = (fields: Row, name: string) =>
  Object.keys(fields).find((field) => field.toLowerCase() === name.toLowerCase())

/**
 * The request field that takes the search text. Services that know no search have none:
 * all their rows are here, and are searched here.
 */
export function searchField({ queryKey = '', params = {} }: TreeSelectRequest) {
  const field = fieldNamed(params, queryKey)
  const isPaged = !!fieldNamed(params, 'SkipCount')
  return field ?? (isPaged && queryKey.toLowerCase() === 'searchkey' ? queryKey : undefined)
}

export function requestFields(request: TreeSelectRequest, search: string, skip: number): Row {
  const fields: Row = { ...request.params }
  const offset = fieldNamed(fields, 'SkipCount')
  const searched = searchField(request)
  if (offset) fields[offset] = skip
  if (searched) fields[searched] = search
  return fields
}

/** Services answer a list, or a page of one. Without an offset to ask with, what has come is all there is. */
export function pageOfRows({ params = {} }: TreeSelectRequest, answer: PageAnswer<Row>, skip: number) {
  if (fieldNamed(params, 'SkipCount'))
    return pageFrom(answer, { skip, take: Number(params[fieldNamed(params, 'MaxResultCount') ?? '']) })
  const items = rowsFrom(answer)
  return { items, totalCount: items.length }
}
