import type { Translate } from '@/api'
import { toast } from '@/platform'
import { ownOuRow, usePicks, type SelectRequest, type SelectRow } from '@/select'
import type { Filter, ListContext, PickFilter } from './kind'

/**
 * Lets the user choose records in a filter sheet. A choice is written into the sheet's draft with everything that depends on it.
 * Removing it restores the values from `first` for all of these fields.
 */
export function useFilterPicks<Q extends object>(
  filters: Filter<Q>[],
  sheet: { draft: Q },
  context: ListContext,
  t: Translate,
  first: () => Q,
) {
  /** The fields that each filter has filled so far. */
  const filled = new Map<string, Set<keyof Q>>()
  /** The last chosen records, and their names in the filter. */
  const picked = new Map<string, { rows: SelectRow[]; named: unknown }>()
  const picking = filters.filter((filter): filter is PickFilter<Q> => filter.kind === 'pick')
  const take = (filter: PickFilter<Q>) => async (rows: SelectRow[]) => {
    const fields = await filter.take(rows, context, sheet.draft)
    const known = [...(filled.get(filter.key) ?? [])]
    const gone = Object.fromEntries(known.map((field) => [field, first()[field]]))
    Object.assign(sheet.draft, gone, fields)
    filled.set(filter.key, new Set([...known, ...(Object.keys(fields) as (keyof Q)[])]))
    picked.set(filter.key, { rows, named: fields[filter.names] })
  }
  const picks = usePicks(Object.fromEntries(picking.map((filter) => [filter.key, take(filter)])))
  /** The present choice, which is ticked on the select page. Lists begin with their user's own organisation. */
  function chosen({ key, names }: PickFilter<Q>, { control }: Pick<SelectRequest, 'control'>) {
    const last = picked.get(key)
    const shown = sheet.draft[names]
    if (last?.rows.length && shown === last.named) return last.rows
    const isOwn = ['ou', '1'].includes(control ?? '') && !!shown && String(shown) === String(first()[names])
    return isOwn ? [ownOuRow(context.scope)] : []
  }
  return {
    fieldsOf: ({ key, names, fills = [] }: PickFilter<Q>) => [
      ...new Set([names, ...fills, ...(filled.get(key) ?? [])]),
    ],
    isLocked: (pick: PickFilter<Q>) => !!pick.isLocked?.(context),
    async pick(pick: PickFilter<Q>) {
      if (pick.isLocked?.(context)) return
      const missing = pick.missing?.(sheet.draft, context)
      if (missing) return void toast(t('PleaseSelect1', `请选择${missing[1]}`, t(...missing)))
      const request = await pick.request(sheet.draft, context)
      if (!request) return
      const ticked = chosen(pick, 'label' in request ? {} : request)
      await ('label' in request
        ? picks.pickInTree({ ticked: ticked.map((row) => row.key as string | number), ...request })
        : picks.pick({ titleLangKey: pick.label[0], ticked, ...request }))
    },
  }
}
