import { watch } from 'vue'
import type { List, ListContext, ListKind, Writable } from './kind'

/**
 * The records for which a list was opened, if its page's address names any. Only these are shown until the user asks for
 * something else (`followsAddress`).
 */
export function useAddressedRecords<Q extends object, Row extends object>(
  kind: Pick<ListKind<Q, Row>, 'single' | 'several'>,
  list: Writable<List<Q, Row>>,
  context: ListContext,
) {
  const { options } = context
  const id = kind.single && options.number('id')
  let hasAskedForOne = false

  watch(
    () => [list.tab, list.part, list.days, list.order, list.searchText],
    () => (list.followsAddress = false),
    { flush: 'sync' },
  )

  return {
    /** The query for these records, while only they are shown. */
    query(): Partial<Q> | undefined {
      if (!list.followsAddress) return undefined
      if (id) return kind.single!(id, context)
      const several = ['billCodeList', 'ids'].flatMap((name) => options.text(name).split(',')).filter(Boolean)
      return several.length ? kind.several?.(several, context) : undefined
    },
    /** Called with each request. */
    noteRequest: () => void (hasAskedForOne ||= !!id),
    /** Called after a record has changed: the user then expects the whole list in place of one record. Several records stay. */
    noteChange() {
      if (hasAskedForOne) list.followsAddress = false
    },
  }
}
