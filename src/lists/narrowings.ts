import type { Translate } from '@/api'
import { dayText, isSameJson, serverTime, spanText, pick } from '@/common'
import { isSet, namesShown } from './chosenIn'
import type { Filter, Narrowing, PickFilter } from './kind'

const day = 86_400_000
/** Whether two values filter alike. An empty field filters nothing, whatever its empty value is. */
const isSameValue = (one: unknown, other: unknown) => (!isSet(one) && !isSet(other)) || isSameJson(one, other)

/** Whether two queries find the same rows. */
export const isSameQuery = <Q extends object>(one: Q, other: Q) =>
  (Object.keys({ ...one, ...other }) as (keyof Q)[]).every((field) => isSameValue(one[field], other[field]))

interface Question<Q> {
  filters: Filter<Q>[]
  query: Q
  /** The initial query. Removing a filter restores its initial value, and removing that value clears the field. */
  initialQuery: Q
  /** Fields that the tab sets: a filter on them has no effect. */
  ofTab: object
  fieldsOf: (filter: PickFilter<Q>) => (keyof Q)[]
  isLocked: (filter: PickFilter<Q>) => boolean
  change: (fields: Partial<Q>) => void
  t: Translate
}

/** The filters that hide rows and that the user can remove, including the list's initial days. */
export function narrowingsOf<Q extends object>({
  filters,
  query,
  initialQuery,
  ofTab,
  fieldsOf,
  isLocked,
  change,
  t,
}: Question<Q>): Narrowing[] {
  const reset = (fields: (keyof Q)[]) => change(pick(initialQuery, fields) as Partial<Q>)
  const clear = (fields: (keyof Q)[]) =>
    change(Object.fromEntries(fields.map((field) => [field, Array.isArray(query[field]) ? [] : ''])) as Partial<Q>)

  return filters.flatMap((filter): Narrowing[] => {
    const fields =
      filter.kind === 'dates' ? [filter.from, filter.to] : filter.kind === 'pick' ? fieldsOf(filter) : [filter.field]
    const isInitial = fields.every((field) => isSameValue(query[field], initialQuery[field]))
    const shownFields = filter.kind === 'pick' ? [filter.names] : fields
    if (fields.some((field) => field in ofTab) || !shownFields.some((field) => isSet(query[field]))) return []
    const remove = () => (isInitial ? clear(fields) : reset(fields))
    const label = t(...filter.label)

    if (filter.kind === 'dates') {
      const [from, to] = shownFields.map((field) => query[field] as Date | string)
      if (!isInitial) return [{ text: `${label} ${from && to ? spanText([from, to]) : ''}`, remove }]
      const days = Math.ceil((serverTime().getTime() - Number(from)) / day)
      // Only the days on which records were created are shown without the filter's name.
      const withLabel = (text: string) => (filter.label[0] === 'CreatedDate' ? text : `${label} ${text}`)
      return filter.required
        ? []
        : [
            {
              text: withLabel(days > 366 ? t('sinceDay', '{0} 起', dayText(from)) : t('lastDays', '近{0}天', days)),
              action: t('showOlder', '查看更早'),
              remove,
            },
          ]
    }
    if (filter.kind === 'pick')
      return isInitial || isLocked(filter)
        ? []
        : [{ text: namesShown(query, filter), remove, isNeeded: filter.required && !isSet(initialQuery[filter.names]) }]
    const value: unknown = query[filter.field]
    if (filter.kind === 'text') return isInitial ? [] : [{ text: `${label} ${String(value)}`, remove }]
    // One option is always chosen, and the initial option hides nothing.
    if (isInitial && !Array.isArray(value)) return []
    const names = filter.options
      .filter((option) => [value].flat().includes(option.value))
      .map((option) => t(...option.text))
    return [{ text: names.join('、'), remove }]
  })
}
