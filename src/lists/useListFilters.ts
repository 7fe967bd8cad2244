import { computed, type ShallowRef } from 'vue'
import { DEEP_CLONE, patch } from '@/common'
import { toast } from '@/platform'
import { tabFields } from './askedFields'
import { trimmed } from './chosenIn'
import type { List, ListContext, Narrowing, Writable } from './kind'
import { isSameQuery, narrowingsOf } from './narrowings'
import { widerDays, type ChosenDays } from './periods'
import { useFilterPicks } from './useFilterPicks'
import type { useInitialQuery } from './useInitialQuery'

interface ListState<Q extends object> {
  initialQuery: ReturnType<typeof useInitialQuery<Q>>
  /** The days above the list, which only a query that passes its check may change. */
  chosenDays: ShallowRef<ChosenDays | undefined>
  addressedRecords: { query: () => Partial<Q> | undefined }
}

/** The filters of a list, as its user changes them: in the filter sheet, or by removing them one by one or all at once. */
export function useListFilters<Q extends object, Row extends object>(
  kind: List<Q, Row>['kind'],
  list: Writable<List<Q, Row>>,
  context: ListContext,
  { initialQuery, addressedRecords, chosenDays }: ListState<Q>,
) {
  const { t } = context
  const picks = useFilterPicks(kind.filters, list, context, initialQuery.get, initialQuery.isLimit)

  /**
   * Every change of the query by its user comes through here. When the new one can't be used, the user reads why, and nothing changes.
   * After a filter was removed, the list itself asks for what is missing; the filter sheet must pass a complete query.
   */
  function change(query: Q, { isWhole = false, days: newDays = chosenDays.value } = {}) {
    const lackingIn = () => {
      const lacking = kind.needs?.(query)
      return lacking && t('PleaseSelect1', `请选择${lacking[1]}`, t(...lacking))
    }
    // In the filter sheet the user may just have added what was missing, so `check` comes first.
    const fault =
      isWhole || !lackingIn()
        ? (kind.check?.({ ...query, ...initialQuery.currentDays(initialQuery.movingFields(query), newDays) }, t) ??
          lackingIn())
        : undefined
    if (fault) {
      toast(fault)
      return false
    }
    list.query = query
    list.followsAddress = false
    chosenDays.value = newDays
    return true
  }

  /** The filters when the user resets them. */
  const queryAfterReset = () => ({ ...DEEP_CLONE(initialQuery.get()), ...kind.afterReset?.() })
  /** The days that would also show older records, which the days above the list hide during a search. */
  const olderDays = () =>
    list.searchText && kind.period?.custom ? widerDays(list.days!, kind.period.offers) : undefined
  /** The filters that can be removed. A record for which the page was opened is shown whatever its date. */
  const narrowings = (changeFields: (fields: Partial<Q>) => void): Narrowing[] =>
    addressedRecords.query()
      ? [{ text: t('onlyFoundBills', '只显示找到的单据'), remove: () => void (list.followsAddress = false) }]
      : narrowingsOf({
          ...picks,
          filters: kind.filters,
          query: list.query,
          initialQuery: initialQuery.get(),
          ofTab: tabFields(kind, list),
          change: changeFields,
          t,
        })

  return {
    change,
    narrowings: computed(() => narrowings((fields) => change({ ...list.query, ...fields }))),
    isFiltered: computed(
      () => ![initialQuery.get(), queryAfterReset()].some((query) => isSameQuery(list.query, query)),
    ),
    hidesOlder: computed(() => !!olderDays()),
    widen() {
      // Removes all filters in one change, because the query might not be allowed with only some of them removed.
      const query = { ...list.query }
      const removable = narrowings((fields) => patch(query, fields)).filter(({ isNeeded }) => !isNeeded)
      const days = olderDays()
      // Ends the search only if nothing else can be removed, since the record may be older than the chosen days.
      if (!removable.length && !days) list.searchText = ''
      for (const { remove } of removable) remove()
      change(query, { days: days ?? list.days })
    },
    set(fields: Partial<Q>) {
      initialQuery.set(fields)
      change({ ...list.query, ...fields })
    },

    isLocked: picks.isLocked,
    firstOf: picks.firstOf,
    pick: picks.pick,
    resetFilters: () => void (list.draft = queryAfterReset()),
    applyFilters() {
      if (change({ ...trimmed(list.draft, kind.filters), ...kind.confirmed }, { isWhole: true }))
        list.filtersOpen = false
    },
  }
}
