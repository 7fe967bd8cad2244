import { onUnmounted } from 'vue'
import { call, showError, type Outcome } from '@/api'
import { navigateForPad } from '@/components'
import { dialogs, withLoading } from '@/platform'
import type { Text } from '../billTexts'
import { refreshSet } from '@/lists'
import { circulationUnanswered } from './circulationUnanswered'
import type { BillListKind, ListedBill } from './kind'
import { useBillList } from './useBillList'

interface CirculationRules<Row> {
  url: string
  /** The organisation that the request names. */
  ouOf: (row: Row) => number
  /** Asks whether this bill is meant. */
  ask: (row: Row) => Text
  /** The page of the bill that is made, and what its kind is called. */
  page: string
  made: Text
}

/** A list whose bills become bills of another kind. */
export function useCirculation<Q extends object, Row extends ListedBill>(
  kind: BillListKind<Q, Row>,
  { url, ouOf, ask, page, made }: CirculationRules<Row>,
) {
  const list = useBillList(kind)
  const { t } = list
  let hasMade = false
  // The list below this page has one more to show.
  onUnmounted(() => hasMade && refreshSet())

  async function popupOpen(row: Row) {
    const isSure = await dialogs.confirm({
      title: t('Tips', '提示'),
      content: t(...ask(row)),
      confirmText: t('Circulation', '流转'),
    })
    if (!isSure) return
    let outcome: Outcome | undefined
    await withLoading(t('TransferCenter', '流转中'), async () => {
      try {
        const { id } = await call.post<{ id: number }>('inventoryPort', url, {
          id: row.id,
          ouId: ouOf(row),
          debounce: true,
        })
        hasMade = true
        navigateForPad('reset', { url: `/${page}?id=${id}`, control: 'right' })
      } catch (error) {
        showError(error)
        outcome = (error as { outcome?: Outcome }).outcome
      }
    })
    if (outcome === 'refused') return
    if (outcome !== 'unknown') return list.rows.refresh()
    hasMade = true
    await circulationUnanswered(list, made)
  }

  return { list, popupOpen }
}
