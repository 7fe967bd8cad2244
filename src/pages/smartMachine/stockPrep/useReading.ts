import { watch, type Ref } from 'vue'
import { rowsFrom, type Translate } from '@/api'
import { confirmDespiteChanges, differences } from '@/changes'
import { FLOAT_CALC } from '@/common'
import { dialogs, withLoading } from '@/platform'
import {
  factsOf,
  isConfirmed,
  linesShown,
  preparation,
  shownOf,
  type Header,
  type Line,
  type Shown,
} from './preparation'

export async function fetchPreparation(id: number) {
  const [header, lines] = await Promise.all([
    preparation.header(id),
    preparation.lines(id, { type: 1, text: '' }, 0, 99999),
  ])
  return { header, now: shownOf(header, rowsFrom(lines)) }
}

/** The parts of a preparation that the user has seen: the warehouse, the loaded lines, and their total. */
export function useReading(id: number, t: Translate, header: Ref<Header | undefined>, lines: Ref<Line[]>) {
  let seenParts: Shown | undefined
  // Changes that came with a later save or action haven't been seen yet.
  watch([header, lines], ([found, items]) => {
    if (found) seenParts = { ...shownOf(found, items), ...seenParts }
  })

  return {
    /** The user knows their own changes, and by how many pieces (`grown`) they have changed the total. */
    saved(stock: Pick<Header, 'outStockId' | 'ouStockName'> | undefined, changed: Line[], grown: number) {
      const qty = seenParts!.qty === undefined ? undefined : FLOAT_CALC.add(seenParts!.qty, grown)
      seenParts = { ...seenParts!, ...stock, ...linesShown(changed), qty }
    },

    /** Whether an action may be applied to the present bill. First shows the user what has changed. */
    async accepts(action: string, isTriedBefore: boolean) {
      const { header: currentHeader, now: billNow } = await withLoading(t('loading', '加载中'), () =>
        fetchPreparation(id),
      )
      // A try without an answer may have confirmed the bill, and is checked separately.
      if (isConfirmed(currentHeader) && !isTriedBefore) {
        await dialogs.alert(t('preparationConfirmed', '这张备货单已经确认，不能再修改'))
        return false
      }
      const seenPartsNow = Object.fromEntries(Object.entries(billNow).filter(([field]) => field in seenParts!)) as Shown
      const changes = differences(factsOf(seenParts!, t), factsOf(seenPartsNow, t))
      if (changes.length && !(await confirmDespiteChanges(changes, action, t))) return false
      seenParts = seenPartsNow
      return true
    },
  }
}
