import { computed } from 'vue'
import { navigateForPad } from '@/components'
import { hasPage } from '@/platform'
import type { List, ListContext, ListKind, Way } from './kind'
import type { useRecordPages } from './useRecordPages'

/** Opens the pages that create new records. */
export function newRecords<Q extends object, Row extends object>(
  kind: ListKind<Q, Row>,
  list: Pick<List<Q, Row>, 'query' | 'missingPlace' | 'followsAddress' | 'waysOpen' | 'ways'>,
  context: ListContext,
  {
    urlOf,
    open,
    can,
  }: Pick<ReturnType<typeof useRecordPages<Q, Row>>, 'urlOf' | 'open'> & { can: (right: string) => boolean },
) {
  function openWay({ address, isList }: Way) {
    list.waysOpen = false
    if (isList) navigateForPad('to', { url: urlOf(address), control: 'left' })
    else open(address)
  }
  return {
    ways: computed(() => (kind.add?.ways(context) ?? []).filter((way) => hasPage(way.address))),
    canAdd: computed(() => !!(kind.add || kind.open) && !list.missingPlace && can('Create')),
    openWay,
    async add() {
      if (!can('Create')) return
      for (const gate of kind.add?.gates ?? []) if (!(await gate(context, list.query))) return
      // Shows the whole list again, so that it includes the new record.
      list.followsAddress = false
      if (kind.open) kind.open()
      else if (list.ways.length > 1) list.waysOpen = true
      else if (list.ways[0]) openWay(list.ways[0])
    },
  }
}
