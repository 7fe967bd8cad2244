import type { Translate } from '@/api'
import { toast } from '@/platform'
import { completed, ouRow, usePicks, type SelectRequest, type SelectRow } from '@/select'
import { chosenIn, isSet } from './chosenIn'
import type { Filter, ListContext, PickFilter } from './kind'

/** The empty value of the same type. */
const emptied = (value: unknown) =>
  !isSet(value) ? value : Array.isArray(value) ? [] : typeof value === 'number' ? 0 : ''

/**
 * Lets the user choose records in a filter sheet. The records in the draft are ticked. A choice is written into the draft
 * together with all fields that depend on it. When the choice is removed, these fields get their values from `first` again,
 * and so does an emptied filter for which `isLimit` returns true.
 */
export function useFilterPicks<Q extends object>(
  filters: Filter<Q>[],
  sheet: { draft: Q },
  context: ListContext,
  t: Translate,
  first: () => Q,
  isLimit: (field: keyof Q) => boolean = () => false,
) {
  /** The fields that each filter has filled so far. */
  const filled = new Map<string, Set<keyof Q>>()
  /**
   * The rows that were chosen for each filter, and the name of their id field. They are stored here because the draft has
   * only ids and names.
   */
  const asked = new Map<string, { idField: string; rows: SelectRow[] }>()
  const picking = filters.filter((filter): filter is PickFilter<Q> => filter.kind === 'pick')
  const fieldsOf = ({ key, ids, names, fills = [] }: PickFilter<Q>) => [
    ...new Set([ids, names, ...fills, ...(filled.get(key) ?? [])]),
  ]
  const restored = (fields: (keyof Q)[]) => Object.fromEntries(fields.map((field) => [field, first()[field]]))

  /** Whether the chosen rows are the same as those in the draft. */
  function isKept(filter: PickFilter<Q>, rows: SelectRow[]) {
    const idField = asked.get(filter.key)?.idField
    const now = new Set(chosenIn(sheet.draft, filter).map(({ id }) => String(id)))
    return !!idField && rows.length === now.size && rows.every((row) => now.has(String(row[idField])))
  }
  /** Choosing another organisation also clears its warehouses, but limits get their initial values again. */
  function write(before: object, fields: object) {
    Object.assign(sheet.draft, before, fields)
    for (const { ids, names } of picking)
      if (isLimit(ids) && !isSet(sheet.draft[names])) Object.assign(sheet.draft, restored([ids, names]))
  }
  const take = (filter: PickFilter<Q>) => async (chosen: SelectRow[]) => {
    const { key, ids, names, isOwnWhenEmpty } = filter
    const rows = !chosen.length && isOwnWhenEmpty?.() ? [ouRow(context.scope.ouId, context.scope.ouName)] : chosen
    if (isKept(filter, rows)) return
    const known = asked.get(key)
    if (known) known.rows = [...rows, ...known.rows]
    if (!rows.length) {
      const none = Object.fromEntries([ids, names].map((field) => [field, emptied(first()[field])]))
      return write(restored(fieldsOf(filter)), filter.required ? {} : none)
    }
    const fields = await filter.take(rows, context, sheet.draft)
    const taken = Object.keys(fields) as (keyof Q)[]
    if (!taken.length) return
    write(restored([...(filled.get(key) ?? [])]), fields)
    filled.set(key, new Set([...(filled.get(key) ?? []), ...taken]))
  }
  const picks = usePicks(Object.fromEntries(picking.map((filter) => [filter.key, take(filter)])))

  /** The chosen rows, in the form in which the select page needs them to tick them. */
  function ticked(filter: PickFilter<Q>, request: SelectRequest): SelectRow[] {
    const { selectKey, rightProp = '' } = completed(request)
    const rows = asked.get(filter.key)?.rows ?? []
    return chosenIn(sheet.draft, filter).map(
      ({ id, name }) =>
        rows.find((row) => String(row[selectKey]) === String(id)) ??
        (['ou', '1'].includes(request.control ?? '') ? ouRow(id, name) : { [selectKey]: id, [rightProp]: name }),
    )
  }
  return {
    fieldsOf,
    firstOf: (field: keyof Q): unknown => first()[field],
    isLocked: (pick: PickFilter<Q>) => !!pick.isLocked?.(context),
    async pick(pick: PickFilter<Q>) {
      if (pick.isLocked?.(context)) return
      const missing = pick.missing?.(sheet.draft, context)
      if (missing) return void toast(t('PleaseSelect1', `请选择${missing[1]}`, t(...missing)))
      const request = await pick.request(sheet.draft, context)
      if (!request) return
      const idField = 'label' in request ? 'key' : completed(request).selectKey
      asked.set(pick.key, { idField, rows: asked.get(pick.key)?.rows ?? [] })
      const mayEmpty = !pick.required
      await ('label' in request
        ? picks.pickInTree({ mayEmpty, ticked: chosenIn(sheet.draft, pick).map(({ id }) => id), ...request })
        : picks.pick({ mayEmpty, titleLangKey: pick.label[0], ticked: ticked(pick, request), ...request }))
    },
  }
}
