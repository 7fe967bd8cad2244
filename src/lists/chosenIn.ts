import type { Filter, PickFilter } from './kind'

export const isSet = (value: unknown) =>
  Array.isArray(value) ? value.length > 0 : value !== '' && value !== undefined && value !== null

/** The ids and names of the records that are chosen in a filter. */
export function chosenIn<Q>(query: Q, { ids, names }: Pick<PickFilter<Q>, 'ids' | 'names'>) {
  const [known, named] = [query[ids], query[names]] as unknown[]
  if (!isSet(named)) return []
  const all = (typeof known === 'string' ? known.split(',') : [known].flat()).filter(isSet) as (string | number)[]
  const parts = Array.isArray(named)
    ? named.map(String)
    : all.length > 1
      ? ([',', '、'].map((mark) => String(named).split(mark)).find(({ length }) => length === all.length) ?? [])
      : [String(named)]
  return all.map((id, index) => ({ id, name: parts[index] ?? '' }))
}

/** The names of a choice as users read them. */
export const namesShown = <Q>(query: Q, filter: Pick<PickFilter<Q>, 'ids' | 'names' | 'shown'>) =>
  filter.shown ? filter.shown(chosenIn(query, filter).map(({ name }) => name)) : String(query[filter.names] ?? '')

/** The query without the blanks around typed texts: codes are often pasted with one. */
export function trimmed<Q extends object>(query: Q, filters: Filter<Q>[]): Q {
  const texts = filters.flatMap((filter) => (filter.kind === 'text' ? filter.field : []))
  const typed = texts.map((field) => [field, typeof query[field] === 'string' ? query[field].trim() : query[field]])
  return { ...query, ...Object.fromEntries(typed) }
}
