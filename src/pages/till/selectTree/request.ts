import { rowsFrom, type PageAnswer } from '@/api'
import { pageFrom } from '@/components'
import type { TreeSelectRequest } from '@/select'

type Row = Record<string, unknown>

/** The opening pages write field names in different cases. */
const fieldNamed = (fields: Row, name: string) =>
  Object.keys(fields).find((field) => field.toLowerCase() === name.toLowerCase())

/**
 * The request field for the search text. Services without a search have no such field. They return all rows, which are
 * searched on the device.
 */
export function searchField({ queryKey = '', params = {} }: TreeSelectRequest) {
  const field = fieldNamed(params, queryKey)
  const isPaged = !!fieldNamed(params, 'SkipCount')
  return field ?? (isPaged && queryKey.toLowerCase() === 'searchkey' ? queryKey : undefined)
}

export function requestFields(request: TreeSelectRequest, search: string, skip: number): Row {
  const fields: Row = { ...request.params }
  const skipField = fieldNamed(fields, 'SkipCount')
  const textField = searchField(request)
  if (skipField) fields[skipField] = skip
  if (textField) fields[textField] = search
  return fields
}

/** Services return a whole list, or one page of it. If the request has no offset, the answer has all rows. */
export function pageOfRows({ params = {} }: TreeSelectRequest, answer: PageAnswer<Row>, skip: number) {
  if (fieldNamed(params, 'SkipCount'))
    return pageFrom(answer, { skip, take: Number(params[fieldNamed(params, 'MaxResultCount') ?? '']) })
  const items = rowsFrom(answer)
  return { items, totalCount: items.length }
}
