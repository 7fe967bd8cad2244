import type { List, ListKind } from './kind'

type Kind<Q extends object> = Pick<ListKind<Q, never>, 'tabs' | 'orders' | 'search'>
type Choices<Q extends object> = Pick<List<Q>, 'query' | 'tab' | 'part' | 'order' | 'searchField' | 'searchText'>

/** The fields that the chosen tab sets, and the chosen part of it. */
export function tabFields<Q extends object>({ tabs = [] }: Kind<Q>, { tab, part }: Choices<Q>): Partial<Q> {
  const chosenTab = tabs[tab]
  return { ...chosenTab?.fields, ...chosenTab?.parts?.[part].fields }
}

/** The fields of a request. Where two lines set the same field, the lower one wins. */
export function askedFields<Q extends object>(kind: Kind<Q>, list: Choices<Q>): Partial<Q> {
  const { order, searchField, searchText } = list
  return {
    ...list.query,
    ...tabFields(kind, list),
    ...kind.orders?.[order].fields,
    ...(searchText && kind.search?.find(({ field }) => field === searchField)?.also),
    ...(searchText && { [searchField]: searchText }),
  }
}
