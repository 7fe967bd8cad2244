import { onUnmounted } from 'vue'
import { call, type Text } from '@/api'
import { navigateForPad } from '@/components'
import { refreshSet } from '@/changes'
import { dialogs } from '@/platform'
import type { BillListKind, ListedBill } from './kind'
import { useBillList } from './useBillList'
import { useMaking } from './useMaking'

interface CirculationRules<Row> {
  url: string
  /** The organisation that the request names. */
  ouOf: (row: Row) => number
  /** The question whether this is the right bill. */
  questionOf: (row: Row) => Text
  /** The page of the bill that is made, and what its kind is called. */
  page: string
  targetName: Text
}

/** A list whose bills become bills of another kind. */
export function useCirculation<Q extends object, Row extends ListedBill>(
  kind: BillListKind<Q, Row>,
  { url, ouOf, questionOf, page, targetName }: CirculationRules<Row>,
) {
  const list = useBillList(kind)
  const { t } = list
  const make = useMaking(list, targetName)
  let hasMade = false
  // The list below this page has a new bill to show.
  onUnmounted(() => hasMade && refreshSet())

  async function popupOpen(row: Row) {
    const isSure = await dialogs.confirm({
      title: t('Tips', '提示'),
      content: t(...questionOf(row)),
      confirmText: t('Circulation', '流转'),
    })
    if (!isSure) return
    const request = { id: row.id, ouId: ouOf(row), debounce: true }
    const done = await make(() => call.post<{ id: number }>('inventoryPort', url, request))
    if (!done) return
    hasMade = true
    navigateForPad('reset', { url: `/${page}?id=${done.result.id}`, control: 'right' })
  }

  return { list, popupOpen }
}
