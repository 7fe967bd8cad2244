import { watch, type Ref } from 'vue'
import type { Translate } from '@/api'
import { acceptChanges, differences } from '@/changes'
import { FLOAT_CALC } from '@/common'
import { withLoading } from '@/platform'
import { factsOf, linesShown, preparation, shownOf, type Header, type Line, type Shown } from './preparation'

export async function fetchPreparation(id: number) {
  const [header, { items }] = await Promise.all([
    preparation.header(id),
    preparation.lines(id, { type: 1, text: '' }, 0, 99999),
  ])
  return { header, now: shownOf(header, items) }
}

/** What the user has read of a preparation: the warehouse, the lines that have come, and their sum. */
export function useReading(id: number, t: Translate, header: Ref<Header | undefined>, lines: Ref<Line[]>) {
  let read: Shown | undefined
  // What came later, behind a save or a step, isn't read yet.
  watch([header, lines], ([found, items]) => {
    if (found) read = { ...shownOf(found, items), ...read }
  })

  return {
    /** What he has typed he knows, and by how many pieces it has changed the sum. */
    saved(stock: Pick<Header, 'outStockId' | 'ouStockName'> | undefined, changed: Line[], grown: number) {
      read = { ...read!, ...stock, ...linesShown(changed), qty: FLOAT_CALC.add(read!.qty, grown) }
    },

    /** Whether a step may be done to the bill as it is now: what he hasn't read he is shown first. */
    async accepts(deed: string) {
      const { now } = await withLoading(t('loading', '加载中'), () => fetchPreparation(id))
      const shown = Object.fromEntries(Object.entries(now).filter(([field]) => field in read!)) as Shown
      const found = differences(factsOf(read!, t), factsOf(shown, t))
      if (found.length && !(await acceptChanges(found, deed, t))) return false
      read = shown
      return true
    },
  }
}
