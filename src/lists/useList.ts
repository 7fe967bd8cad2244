import { computed, markRaw, reactive, shallowRef, watch } from 'vue'
import { GET_SYSTEM_PARAM, useRights, useTexts, type Text } from '@/api'
import { DEEP_CLONE, isSameJson, pick } from '@/common'
import { tellFailure, usePagedList, type PageOfRows } from '@/components'
import { events, toast, usePage, withLoading } from '@/platform'
import { todayOnline, useScope } from '@/store'
import { answersOf } from './answersOf'
import { trimmed } from './chosenIn'
import type { List, ListContext, ListKind, Narrowing } from './kind'
import { missingIn, missingShopIn, missingStockIn } from './missingIn'
import { movingDays } from './movingDays'
import { isSameQuery, narrowingsOf } from './narrowings'
import { newRecords } from './newRecords'
import { olderThan, type ChosenDays } from './periods'
import { onRefresh } from '@/changes'
import { useFilterPicks } from './useFilterPicks'
import { useRecordPages } from './useRecordPages'

/** A list with its tabs, days, search and filters. `ListFrame` shows it. */
export function useList<Q extends object, Row extends object, Totals = unknown>(
  given: ListKind<Q, Row, Totals>,
): List<Q, Row, Totals> {
  const kind = { ...given, filters: given.filters ?? [], search: given.search ?? [], tabs: given.tabs ?? [] }
  const page = usePage()
  const t = useTexts(...[kind.texts ?? []].flat(), 'ShopTools')
  const scope = useScope()
  const { can, load: loadRights } = kind.pageKey ? useRights(kind.pageKey) : { can: () => true, load: async () => {} }
  const context = reactive<ListContext>({
    t,
    scope,
    parameters: { ...kind.parameters },
    options: markRaw(page.query),
    defaultStocks: [],
  })
  /** The tab with all records, if the page was opened to show everything that is pending, whatever its date. */
  const allTab = page.query.flag('all') ? kind.tabs.findIndex(({ text }) => text[0] === 'all') : -1
  /** The initial query, with the presets but without the user's changes. */
  let first = kind.query(scope)
  /**
   * The fields that `presets` has set for a user of a shop, a customer or a supplier. If one of them were empty, the records
   * of others would be listed.
   */
  let limits: (keyof Q)[] = []
  const chosenDays = shallowRef(kind.period?.first)
  const list = reactive({
    kind,
    t,
    shown: page.shown,
    parameters: context.parameters,
    query: first,
    draft: DEEP_CLONE(first),
    tab: allTab < 0 ? (kind.firstTab ?? 0) : allTab,
    part: 0,
    days: computed({ get: () => chosenDays.value, set: (days) => void change(list.query, { days }) }),
    order: 0,
    searchField: kind.search[0]?.field,
    searchText: '',
    // Shows only the record for which the page was opened, until the user asks for something else.
    only: true,
    filtersOpen: false,
    waysOpen: false,
    failed: undefined,
    missing: undefined,
  }) as unknown as Omit<List<Q, Row, Totals>, 'query' | 'failed' | 'missing'> & {
    query: Q
    only: boolean
    failed: unknown
    missing?: Text
  }

  const { moving, lasting, byNow } = movingDays(kind, {
    first: () => first,
    anew: () => kind.query(context.scope),
  })
  /** The days of the shown rows, which the next page must use too. */
  let days: Partial<Q> = {}

  const ownId = kind.single && page.query.number('id')
  /**
   * A single record from the address is only requested at first, since the user expects the whole list after a change.
   * Several records stay.
   */
  let hasAskedForOne = false
  function openedFor() {
    if (ownId) return kind.single!(ownId, context)
    const several = ['billCodeList', 'ids'].flatMap((name) => page.query.text(name).split(',')).filter(Boolean)
    return several.length ? kind.several?.(several, context) : undefined
  }
  const searched = () =>
    list.searchText
      ? { ...kind.search.find(({ field }) => field === list.searchField)?.also, [list.searchField]: list.searchText }
      : {}
  function ofTab(): Partial<Q> {
    const tab = kind.tabs[list.tab]
    return { ...tab?.fields, ...tab?.parts?.[list.part].fields }
  }

  const { urlOf, open, idOf, addressOf, beside, showFirst } = useRecordPages(kind, page, context, can)
  /**
   * Several rows may have the same id but different pages, so the address identifies a row. A row without an id has only its
   * position.
   */
  const keyOf = (row: Row) =>
    (idOf(row) ?? '') === '' ? undefined : (addressOf(row) ?? (kind.idOf && String(kind.idOf(row))))
  const ask = answersOf(kind)
  const rows = usePagedList<Row, { asked: Partial<Q>; moved: string[]; chosen?: ChosenDays }>({
    pageSize: kind.pageSize ?? 10,
    keyOf,
    query() {
      const only = list.only && openedFor()
      if (only) return { asked: only, moved: [] }
      const order = kind.orders?.[list.order].fields
      const asked: Partial<Q> = { ...list.query, ...ofTab(), ...order, ...searched() }
      // On a new day the query counts as the same, so the shown rows stay until the new ones are loaded.
      const moved = moving(asked)
      return { asked: lasting(asked), moved, chosen: list.days }
    },
    async fetch({ skip, take, signal, query: { asked, moved, chosen } }): Promise<PageOfRows<Row>> {
      if (!skip) days = byNow(moved, chosen)
      if (!kind.asksAtOnce && kind.needs?.({ ...asked, ...days })) return { items: [], totalCount: 0 }
      const lastKnown = kind.isKept ? { ...asked, ...(chosen && { chosen }), skip } : undefined
      hasAskedForOne ||= !!ownId
      void loadRights()
      const [before, search] = [beside(), list.searchText]
      const found = await ask({ ...asked, ...days }, { skip, take, signal, lastKnown })
      if (!skip) showFirst(found.items[0], JSON.stringify(asked), before, search)
      return found
    },
  })

  async function makeQuery() {
    const scope = (context.scope = useScope())
    // Pages that call `begin` themselves already know the user's shop.
    const lacking = (kind.isOfStock ? missingStockIn : kind.isOfShop ? missingShopIn : missingIn)(scope)
    list.missing = kind.beginsItself === false || kind.isOfUser ? undefined : lacking
    list.failed = undefined
    if (list.missing) return
    try {
      if (kind.parameters) Object.assign(context.parameters, await GET_SYSTEM_PARAM({ ouId: scope.ouId }))
      const query = kind.query(scope)
      const unset = DEEP_CLONE(query)
      await kind.presets?.(query, context)
      const isLimited = scope.isStore || scope.isCustomer || scope.supplier
      limits = (Object.keys(query) as (keyof Q)[]).filter(
        (field) => isLimited && !isSameJson(query[field], unset[field]),
      )
      first = DEEP_CLONE(query)
      Object.assign(list, { query, draft: DEEP_CLONE(query) })
      if (page.query.flag('all')) list.widen()
      void rows.refresh()
    } catch (error) {
      tellFailure(error)
      list.failed = error
    }
  }

  let beginning: Promise<void> | undefined
  /** Loads settings and presets first, since the query depends on them. */
  const begin = () => (beginning ??= makeQuery().finally(() => (beginning = undefined)))
  /** Loads settings and presets first if they are missing, since nothing can be requested without them. */
  const refresh = () => (beginning || list.failed || list.missing ? begin() : rows.refresh())
  const picks = useFilterPicks(
    kind.filters,
    list,
    context,
    t,
    () => first,
    (field) => limits.includes(field),
  )

  /**
   * Every change of the query by its user comes through here. When the new one can't be used, the user reads why, and nothing changes.
   * After a filter was removed, the list itself asks for what is missing; the filter sheet must pass a complete query.
   */
  function change(query: Q, { isWhole = false, days: chosen = chosenDays.value } = {}) {
    const lackingIn = () => {
      const lacking = kind.needs?.(query)
      return lacking && t('PleaseSelect1', `请选择${lacking[1]}`, t(...lacking))
    }
    // In the filter sheet the user may just have added what was missing, so `check` comes first.
    const fault =
      isWhole || !lackingIn()
        ? (kind.check?.({ ...query, ...byNow(moving(query), chosen) }, t) ?? lackingIn())
        : undefined
    if (fault) toast(fault)
    else Object.assign(list, { query, only: false })
    if (!fault) chosenDays.value = chosen
    return !fault
  }
  /** The filters when the user resets them. */
  const empty = () => ({ ...DEEP_CLONE(first), ...kind.afterReset?.() })
  /** The days that would also show older records, which the days above the list hide during a search. */
  const older = () => (list.searchText && kind.period?.custom ? olderThan(list.days!, kind.period.offers) : undefined)
  /** The filters that can be removed. A record for which the page was opened is shown whatever its date. */
  const narrowings = (changed: (fields: Partial<Q>) => void): Narrowing[] =>
    list.only && openedFor()
      ? [{ text: t('onlyFoundBills', '只显示找到的单据'), remove: () => void (list.only = false) }]
      : narrowingsOf({
          ...picks,
          filters: kind.filters,
          query: list.query,
          first,
          ofTab: ofTab(),
          change: changed,
          t,
        })

  Object.assign(list, {
    rows: markRaw({ ...rows, refresh }),
    begin,
    keyOf,
    ...newRecords(kind, list, context, { urlOf, open, can }),
    lacking: computed(() => (kind.asksAtOnce ? undefined : kind.needs?.({ ...list.query, ...ofTab(), ...searched() }))),
    narrowings: computed(() => narrowings((fields) => change({ ...list.query, ...fields }))),
    widen() {
      // Removes all filters in one change, because the query might not be allowed with only some of them removed.
      const query = { ...list.query }
      const removable = narrowings((fields) => Object.assign(query, fields)).filter(({ isNeeded }) => !isNeeded)
      const days = older()
      // Ends the search only if nothing else can be removed, since the record may be older than the chosen days.
      if (!removable.length && !days) list.searchText = ''
      for (const { remove } of removable) remove()
      change(query, { days: days ?? list.days })
    },
    hidesOlder: computed(() => !!older()),
    isFiltered: computed(() => ![first, empty()].some((query) => isSameQuery(list.query, query))),
    goDetail(row?: Row) {
      if (kind.open) return void kind.open(row)
      const address = addressOf(row)
      if (address) open(address)
    },

    async openFilters() {
      // Waits for the presets, because they also set filters and decide which ones are locked.
      if (beginning) await withLoading(t('loading', '加载中'), () => beginning!)
      Object.assign(list, { draft: DEEP_CLONE(list.query), filtersOpen: true })
    },
    isLocked: picks.isLocked,
    firstOf: picks.firstOf,
    pick: picks.pick,
    resetFilters: () => void (list.draft = empty()),
    set(fields: Partial<Q>) {
      first = { ...first, ...fields }
      change({ ...list.query, ...fields })
    },
    applyFilters() {
      if (change({ ...trimmed(list.draft, kind.filters), ...kind.confirmed }, { isWhole: true }))
        list.filtersOpen = false
    },
  })

  watch(
    () => [list.tab, list.part, list.days, list.order, list.searchText],
    () => (list.only = false),
    { flush: 'sync' },
  )
  watch(
    () => list.tab,
    () => (list.part = 0),
    { flush: 'sync' },
  )
  onRefresh(() => {
    if (hasAskedForOne) list.only = false
    return refresh()
  })
  watch(todayOnline, () => {
    // The query gets the new days, too, because the list's filters and the filter sheet show them.
    const ofNow = byNow(moving(first))
    const ofToday = (query: Q) => ({ ...query, ...pick(ofNow, moving(query) as (keyof Q)[]) })
    const [query, draft] = [ofToday(list.query), ofToday(list.draft as Q)]
    const isMoved = list.days || moving(list.query).length
    first = { ...first, ...ofNow }
    Object.assign(list, { query, draft })
    if (isMoved) void refresh()
  })
  events.on('workplaceKnown', () => void (list.missing && begin()))
  if (kind.beginsItself !== false) void begin()
  return list
}
