import { wording } from '@/platform'
import type { Filter, PickFilter } from './kind'

export const isSet = (value: unknown) =>
  Array.isArray(value) ? value.length > 0 : value !== '' && value !== undefined && value !== null

/** The ids and names of the records that are chosen in a filter. */
export function chosenIn<Q>(query: Q, { ids, names }: Pick<PickFilter<Q>, 'ids' | 'names'>) {
  const [idValue, nameValue] = [query[ids], query[names]] as unknown[]
  if (!isSet(nameValue)) return []
  const idList = (typeof idValue === 'string' ? idValue.split(',') : [idValue].flat()).filter(isSet) as (
    | string
    | number
  )[]
  const nameList = Array.isArray(nameValue)
    ? nameValue.map(String)
    : idList.length > 1
      ? ([',', '、'].map((mark) => String(nameValue).split(mark)).find(({ length }) => length === idList.length) ?? [])
      : [String(nameValue)]
  return idList.map((id, index) => ({ id, name: nameList[index] ?? '' }))
}

/** The names of a choice as users read them. */
export const namesShown = <Q>(query: Q, filter: Pick<PickFilter<Q>, 'ids' | 'names' | 'formatNames'>) =>
  filter.formatNames
    ? filter.formatNames(chosenIn(query, filter).map(({ name }) => wording.value(name)))
    : wording.value(String(query[filter.names] ?? ''))

/** The query without the blanks around typed texts: codes are often pasted with one. */
export function trimmed<Q extends object>(query: Q, filters: Filter<Q>[]): Q {
  const texts = filters.flatMap((filter) => (filter.kind === 'text' ? filter.field : []))
  const typed = texts.map((field) => [field, typeof query[field] === 'string' ? query[field].trim() : query[field]])
  return { ...query, ...Object.fromEntries(typed) }
}
