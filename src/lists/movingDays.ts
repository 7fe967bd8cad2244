import type { ListKind } from './kind'
import { daysOf, type ChosenDays } from './periods'

/** The days that a question begins with move on, and it is the same question still. `first` is the question as it began, `anew` as it would begin now. */
export function movingDays<Q extends object>(
  { period }: Pick<ListKind<Q, never>, 'period'>,
  { first, anew }: { first: () => Q; anew: () => Q },
) {
  const isMoving = (query: Partial<Q>, field: string) => {
    const value = query[field as keyof Q]
    return value instanceof Date && value === first()[field as keyof Q]
  }
  return {
    /** The question without them. */
    lasting: (query: Partial<Q>) =>
      Object.fromEntries(Object.entries(query).filter(([field]) => !isMoving(query, field))),
    /** Them as they are by now, with the bounds of the chosen period. */
    byNow(query: Partial<Q>, chosen?: ChosenDays, now = new Date()) {
      const moved = Object.entries(anew()).filter(([field]) => isMoving(query, field))
      return { ...Object.fromEntries(moved), ...(chosen && period!.fields(daysOf(chosen, now), chosen, now)) }
    },
  }
}
