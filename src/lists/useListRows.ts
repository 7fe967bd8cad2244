import { usePagedList, type PageOfRows } from '@/components'
import { answersOf } from './answersOf'
import { askedFields } from './askedFields'
import type { List, ListKind } from './kind'
import type { ChosenDays } from './periods'
import type { useAddressedRecords } from './useAddressedRecords'
import type { useInitialQuery } from './useInitialQuery'
import type { useRecordPages } from './useRecordPages'

interface ListParts<Q extends object, Row extends object> {
  initialQuery: ReturnType<typeof useInitialQuery<Q>>
  addressedRecords: ReturnType<typeof useAddressedRecords<Q, Row>>
  recordPages: ReturnType<typeof useRecordPages<Q, Row>>
  loadRights: () => Promise<void>
}

/** The rows that the filters, tab, days and search of a list find. They are loaded again when one of these changes. */
export function useListRows<Q extends object, Row extends object, Totals>(
  kind: ListKind<Q, Row, Totals>,
  list: List<Q, Row>,
  { initialQuery, addressedRecords, recordPages, loadRights }: ListParts<Q, Row>,
) {
  const { idOf, addressOf, pageBeside, showFirst } = recordPages
  /**
   * Several rows may have the same id but different pages, so the address identifies a row. A row without an id has only its
   * position.
   */
  const keyOf = (row: Row) =>
    (idOf(row) ?? '') === '' ? undefined : (addressOf(row) ?? (kind.idOf && String(kind.idOf(row))))
  const requestRows = answersOf(kind)
  /** The days of the shown rows, which the next page must use too. */
  let dayFields: Partial<Q> = {}

  const rows = usePagedList<Row, { asked: Partial<Q>; moved: string[]; chosen?: ChosenDays }, Totals>({
    pageSize: kind.pageSize ?? 10,
    keyOf,
    query() {
      const only = addressedRecords.query()
      if (only) return { asked: only, moved: [] }
      const query = askedFields(kind, list)
      // On a new day the query counts as the same, so the shown rows stay until the new ones are loaded.
      return { asked: initialQuery.withoutMoving(query), moved: initialQuery.movingFields(query), chosen: list.days }
    },
    async fetch({ skip, take, signal, query: { asked: query, moved, chosen } }): Promise<PageOfRows<Row>> {
      if (!skip) dayFields = initialQuery.currentDays(moved, chosen)
      if (!kind.asksAtOnce && kind.needs?.({ ...query, ...dayFields })) return { items: [], totalCount: 0 }
      const lastKnown = kind.isKept ? { ...query, ...(chosen && { chosen }), skip } : undefined
      addressedRecords.noteRequest()
      void loadRights()
      const [pageBefore, search] = [pageBeside(), list.searchText]
      const found = await requestRows({ ...query, ...dayFields }, { skip, take, signal, lastKnown })
      if (!skip) showFirst(found.items[0], JSON.stringify(query), pageBefore, search)
      return found
    },
  })
  return { rows, keyOf }
}
