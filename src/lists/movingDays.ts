import { pick, serverTime } from '@/common'
import type { ListKind } from './kind'
import { daysOf, type ChosenDays } from './periods'

/** Updates days that depend on today's date while a list stays open. `initialQuery` is the query as it began, `anew` as it would begin now. */
export function movingDays<Q extends object>(
  { period }: Pick<ListKind<Q, never>, 'period'>,
  { initialQuery, anew }: { initialQuery: () => Q; anew: () => Q },
) {
  const isMoving = (query: Partial<Q>, field: string) => {
    const value = query[field as keyof Q]
    return value instanceof Date && value === initialQuery()[field as keyof Q]
  }
  return {
    /** The names of the fields that depend on today's date. */
    moving: (query: Partial<Q>) => Object.keys(anew()).filter((field) => isMoving(query, field)),
    /** The query without the fields that depend on today's date. */
    lasting: (query: Partial<Q>) =>
      Object.fromEntries(Object.entries(query).filter(([field]) => !isMoving(query, field))) as Partial<Q>,
    /** The present values of these fields, with the first and last day of the chosen period. */
    byNow: (fields: string[], chosen?: ChosenDays, now = serverTime()) =>
      ({
        ...pick(anew(), fields as (keyof Q)[]),
        ...(chosen && period!.fields(daysOf(chosen, now), chosen, now)),
      }) as Partial<Q>,
  }
}
