import type { Translate } from '@/api'
import { toast } from '@/platform'
import { usePicks } from '@/select'
import type { Filter, ListContext, PickFilter } from './kind'

/** Lets the user pick records in a filter sheet. What he picks goes into the sheet's draft. */
export function useFilterPicks<Q>(filters: Filter<Q>[], sheet: { draft: Q }, context: ListContext, t: Translate) {
  /** The fields that each pick fills, once it has. */
  const filled = new Map<string, string[]>()
  const picking = filters.filter((filter): filter is PickFilter<Q> => filter.kind === 'pick')
  const take = (filter: PickFilter<Q>) => async (rows: Parameters<PickFilter<Q>['take']>[0]) => {
    const fields = await filter.take(rows, context, sheet.draft)
    filled.set(filter.key, Object.keys(fields))
    Object.assign(sheet.draft as object, fields)
  }
  const picks = usePicks(Object.fromEntries(picking.map((filter) => [filter.key, take(filter)])))
  return {
    fieldsOf: ({ key, names }: PickFilter<Q>) => (filled.get(key) ?? [names]) as (keyof Q)[],
    isLocked: (pick: PickFilter<Q>) => !!pick.isLocked?.(context),
    async pick(pick: PickFilter<Q>) {
      if (pick.isLocked?.(context)) return
      const missing = pick.missing?.(sheet.draft, context)
      if (missing) return void toast(t('PleaseSelect1', `请选择${missing[1]}`, t(...missing)))
      const request = await pick.request(sheet.draft, context)
      if (!request) return
      await ('label' in request ? picks.pickInTree(request) : picks.pick({ titleLangKey: pick.label[0], ...request }))
    },
  }
}
