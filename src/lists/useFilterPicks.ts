import { patch } from '@/common'
import { toast } from '@/platform'
import { completed, ouRow, usePicks, type SelectRequest, type SelectRow } from '@/select'
import { chosenIn, isSet } from './chosenIn'
import type { Filter, ListContext, PickFilter } from './kind'

/** The empty value of the same type. */
const emptied = (value: unknown) =>
  !isSet(value) ? value : Array.isArray(value) ? [] : typeof value === 'number' ? 0 : ''

/**
 * Lets the user choose records in a filter sheet. The records in the draft are ticked. A choice is written into the draft
 * together with all fields that depend on it. When the choice is removed, these fields get their values from `initialQuery`
 * again, and so does an emptied filter for which `isLimit` returns true.
 */
export function useFilterPicks<Q extends object>(
  filters: Filter<Q>[],
  sheet: { draft: Q },
  context: ListContext,
  initialQuery: () => Q,
  isLimit: (field: keyof Q) => boolean = () => false,
) {
  const { t } = context
  /** The fields that each filter has filled so far. */
  const filledByKey = new Map<string, Set<keyof Q>>()
  /**
   * The rows that were chosen for each filter, and the name of their id field. They are stored here because the draft has
   * only ids and names.
   */
  const choicesByKey = new Map<string, { idField: string; rows: SelectRow[] }>()
  const pickFilters = filters.filter((filter): filter is PickFilter<Q> => filter.kind === 'pick')
  const fieldsOf = ({ key, ids, names, fills = [] }: PickFilter<Q>) => [
    ...new Set([ids, names, ...fills, ...(filledByKey.get(key) ?? [])]),
  ]
  const initialValues = (fields: (keyof Q)[]) =>
    Object.fromEntries(fields.map((field) => [field, initialQuery()[field]]))

  /** Whether the chosen rows are the same as those in the draft. */
  function isKept(filter: PickFilter<Q>, rows: SelectRow[]) {
    const idField = choicesByKey.get(filter.key)?.idField
    const draftIds = new Set(chosenIn(sheet.draft, filter).map(({ id }) => String(id)))
    return !!idField && rows.length === draftIds.size && rows.every((row) => draftIds.has(String(row[idField])))
  }
  /** Choosing another organisation also clears its warehouses, but limits get their initial values again. */
  function write(resetFields: object, fields: object) {
    patch(sheet.draft, resetFields, fields)
    for (const { ids, names } of pickFilters)
      if (isLimit(ids) && !isSet(sheet.draft[names])) Object.assign(sheet.draft, initialValues([ids, names]))
  }
  const take = (filter: PickFilter<Q>) => async (chosen: SelectRow[]) => {
    const { key, ids, names, isOwnWhenEmpty } = filter
    const rows = !chosen.length && isOwnWhenEmpty?.() ? [ouRow(context.scope.ouId, context.scope.ouName)] : chosen
    if (isKept(filter, rows)) return
    const choices = choicesByKey.get(key)
    if (choices) choices.rows = [...rows, ...choices.rows]
    if (!rows.length) {
      const emptyFields = Object.fromEntries([ids, names].map((field) => [field, emptied(initialQuery()[field])]))
      return write(initialValues(fieldsOf(filter)), filter.required ? {} : emptyFields)
    }
    const fields = await filter.take(rows, context, sheet.draft)
    const fieldNames = Object.keys(fields) as (keyof Q)[]
    if (!fieldNames.length) return
    write(initialValues([...(filledByKey.get(key) ?? [])]), fields)
    filledByKey.set(key, new Set([...(filledByKey.get(key) ?? []), ...fieldNames]))
  }
  const picks = usePicks(Object.fromEntries(pickFilters.map((filter) => [filter.key, take(filter)])))

  /** The chosen rows, in the form in which the select page needs them to tick them. */
  function ticked(filter: PickFilter<Q>, request: SelectRequest): SelectRow[] {
    const { selectKey, rightProp = '' } = completed(request)
    const rows = choicesByKey.get(filter.key)?.rows ?? []
    return chosenIn(sheet.draft, filter).map(
      ({ id, name }) =>
        rows.find((row) => String(row[selectKey]) === String(id)) ??
        (['ou', '1'].includes(request.control ?? '') ? ouRow(id, name) : { [selectKey]: id, [rightProp]: name }),
    )
  }
  return {
    fieldsOf,
    firstOf: (field: keyof Q): unknown => initialQuery()[field],
    isLocked: (filter: PickFilter<Q>) => !!filter.isLocked?.(context),
    async pick(filter: PickFilter<Q>) {
      if (filter.isLocked?.(context)) return
      const missing = filter.needs?.(sheet.draft, context)
      if (missing) return void toast(t('PleaseSelect1', `请选择${missing[1]}`, t(...missing)))
      const request = await filter.request(sheet.draft, context)
      if (!request) return
      const idField = 'label' in request ? 'key' : completed(request).selectKey
      choicesByKey.set(filter.key, { idField, rows: choicesByKey.get(filter.key)?.rows ?? [] })
      const mayEmpty = !filter.required
      await ('label' in request
        ? picks.pickInTree({ mayEmpty, ticked: chosenIn(sheet.draft, filter).map(({ id }) => id), ...request })
        : picks.pick({ mayEmpty, titleLangKey: filter.label[0], ticked: ticked(filter, request), ...request }))
    },
  }
}
