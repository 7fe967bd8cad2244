import { watch, type Ref } from 'vue'
import { rowsFrom, type Translate } from '@/api'
import { acceptChanges, differences } from '@/changes'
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
  let read: Shown | undefined
  // Changes that came with a later save or action haven't been seen yet.
  watch([header, lines], ([found, items]) => {
    if (found) read = { ...shownOf(found, items), ...read }
  })

  return {
    /** The user knows their own changes, and by how many pieces (`grown`) they have changed the total. */
    saved(stock: Pick<Header, 'outStockId' | 'ouStockName'> | undefined, changed: Line[], grown: number) {
      const qty = read!.qty === undefined ? undefined : FLOAT_CALC.add(read!.qty, grown)
      read = { ...read!, ...stock, ...linesShown(changed), qty }
    },

    /** Whether an action may be applied to the present bill. First shows the user what has changed. */
    async accepts(action: string, isTriedBefore: boolean) {
      const { header: found, now } = await withLoading(t('loading', '加载中'), () => fetchPreparation(id))
      // A try without an answer may have confirmed the bill, and is checked separately.
      if (isConfirmed(found) && !isTriedBefore) {
        await dialogs.alert(t('preparationConfirmed', '这张备货单已经确认，不能再修改'))
        return false
      }
      const shown = Object.fromEntries(Object.entries(now).filter(([field]) => field in read!)) as Shown
      const changes = differences(factsOf(read!, t), factsOf(shown, t))
      if (changes.length && !(await acceptChanges(changes, action, t))) return false
      read = shown
      return true
    },
  }
}
