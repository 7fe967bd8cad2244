import type { Translate } from '@/api'
import { toast } from '@/platform'
import { usePicks } from '@/select'
import type { Filter, ListContext, PickFilter } from './kind'

/** Lets the user pick records in a filter sheet. What he picks goes into the sheet's draft. */
export function useFilterPicks<Q>(filters: Filter<Q>[], sheet: { draft: Q }, context: ListContext, t: Translate) {
  const picking = filters.filter((filter): filter is PickFilter<Q> => filter.kind === 'pick')
  const picks = usePicks(
    Object.fromEntries(picking.map((filter) => [filter.key, async (rows) => Object.assign(sheet.draft as object, await filter.take(rows, context, sheet.draft))])),
  )
  return {
    isLocked: (pick: PickFilter<Q>) => !!pick.isLocked?.(context),
    pick(pick: PickFilter<Q>) {
      if (pick.isLocked?.(context)) return
      const missing = pick.missing?.(sheet.draft, context)
      if (missing) toast(t('PleaseSelect1', `请选择${missing[1]}`, t(...missing)))
      else void picks.pick(pick.request(sheet.draft, context))
    },
  }
}
