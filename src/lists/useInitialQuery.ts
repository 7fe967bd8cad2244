import { DEEP_CLONE, isSameJson, pick, serverTime } from '@/common'
import type { ListContext, ListKind } from './kind'
import { daysOf, type ChosenDays } from './periods'

/**
 * The query with which a list begins: that of its kind, with presets such as the user's own warehouse. A filter that is
 * removed gets its value from here, and a reset all of them.
 *
 * Days that depend on today's date move on while the list stays open, unless the user has chosen others. A day of the
 * initial query is recognised by its `Date` object, which all copies of the query share.
 */
export function useInitialQuery<Q extends object>(
  kind: Pick<ListKind<Q, never>, 'query' | 'presets' | 'period'>,
  context: ListContext,
) {
  const newQuery = () => kind.query(context.scope)
  let initialQuery = newQuery()
  /**
   * The fields that `presets` has set for a user of a shop, a customer or a supplier. If one of them were empty, the records
   * of others would be listed.
   */
  let limits: (keyof Q)[] = []

  const isMoving = (query: Partial<Q>, field: string) => {
    const value = query[field as keyof Q]
    return value instanceof Date && value === initialQuery[field as keyof Q]
  }
  /** The names of the fields that depend on today's date. */
  const movingFields = (query: Partial<Q>) => Object.keys(newQuery()).filter((field) => isMoving(query, field))
  /** The present values of these fields, with the first and last day of the chosen period. */
  const currentDays = (fields: string[], chosen?: ChosenDays, now = serverTime()) =>
    ({
      ...pick(newQuery(), fields as (keyof Q)[]),
      ...(chosen && kind.period!.fields(daysOf(chosen, now), chosen, now)),
    }) as Partial<Q>

  return {
    get: () => initialQuery,
    set: (fields: Partial<Q>) => void (initialQuery = { ...initialQuery, ...fields }),
    isLimit: (field: keyof Q) => limits.includes(field),

    /** Makes the query anew, with its presets. */
    async load() {
      const { isStore, isCustomer, supplier } = context.scope
      const query = newQuery()
      const withoutPresets = DEEP_CLONE(query)
      await kind.presets?.(query, context)
      const isLimited = isStore || isCustomer || supplier
      const presetFields = (Object.keys(query) as (keyof Q)[]).filter(
        (field) => !isSameJson(query[field], withoutPresets[field]),
      )
      return { query, limits: isLimited ? presetFields : [] }
    },
    /**
     * Makes a loaded query the initial one. The list must show it at once: compared with the new dates, those of its old
     * query would seem to be the user's choice.
     */
    replace(loaded: { query: Q; limits: (keyof Q)[] }) {
      initialQuery = DEEP_CLONE(loaded.query)
      limits = loaded.limits
    },

    movingFields,
    currentDays,
    /** The query without the fields that depend on today's date. */
    withoutMoving: (query: Partial<Q>) =>
      Object.fromEntries(Object.entries(query).filter(([field]) => !isMoving(query, field))) as Partial<Q>,
    /** Moves the days of the initial query to today, and returns these queries with theirs moved. */
    moveToToday(queries: Q[]) {
      const fields = currentDays(movingFields(initialQuery))
      const movedQueries = queries.map((query) => ({ ...query, ...pick(fields, movingFields(query) as (keyof Q)[]) }))
      initialQuery = { ...initialQuery, ...fields }
      return movedQueries
    },
  }
}
