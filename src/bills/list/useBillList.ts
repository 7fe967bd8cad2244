import { computed, markRaw, reactive, watch } from 'vue'
import { call, GET_SYSTEM_PARAM, useRights } from '@/api'
import { DEEP_CLONE } from '@/common'
import { navigateForPad, usePagedList, type PageOfRows } from '@/components'
import { device, events, hasPage, pages, toast, usePage, withLoading } from '@/platform'
import { useScope } from '@/store'
import { useBillTexts, type Text } from '../billTexts'
import { onRefresh } from '../refreshSet'
import { missingIn } from './missingIn'
import type { BillList, BillListKind, ListContext, ListedBill, Way } from './kind'
import { useFilterPicks } from './useFilterPicks'

const day = 86_400_000

type Answer<Row> = PageOfRows<Row> & { pagedResultDtoList?: PageOfRows<Row> }

/** Page after page, until there are no more. */
async function wholeAnswer<Row>(ask: (skip: number, take: number) => Promise<Answer<Row>>, pageSize: number): Promise<Answer<Row>> {
  const items: Row[] = []
  for (;;) {
    const answer = await ask(items.length, pageSize)
    const page = answer.pagedResultDtoList ?? answer
    items.push(...(page.items ?? []))
    if (!page.items?.length || items.length >= (page.totalCount || 0)) return { items, totalCount: items.length }
  }
}

/** A list of bills with its tabs, search and filters. `BillListFrame` shows it. */
export function useBillList<Q extends object, Row extends ListedBill>(
  kind: BillListKind<Q, Row>,
): BillList<Q, Row> {
  const page = usePage()
  const t = useBillTexts(kind.texts)
  const scope = useScope()
  const { can, load: loadRights } = kind.pageKey ? useRights(kind.pageKey) : { can: () => false, load: async () => {} }
  const context = reactive<ListContext>({ scope, parameters: { ...kind.parameters }, options: markRaw(page.query), defaultStocks: [] })
  /** The question as it stands with the presets and nothing chosen. */
  let paramsClone = kind.query(scope)
  const list = reactive({
    kind, t, shown: page.shown, parameters: context.parameters,
    query: paramsClone, draft: DEEP_CLONE(paramsClone),
    tab: kind.firstTab ?? 0, part: 0, searchField: kind.search[0].field, searchText: '',
    // What the page was opened for is asked for until the user asks for something else.
    only: true,
    filtersOpen: false, waysOpen: false, failed: false, missing: undefined,
  }) as unknown as Omit<BillList<Q, Row>, 'query' | 'failed' | 'missing'> & { query: Q; only: boolean; failed: boolean; missing?: Text }

  /** The days that a question begins with move on, and it is the same question still. */
  const isMoving = ([field, value]: [string, unknown]) => value instanceof Date && value === paramsClone[field as keyof Q]
  const lasting = (query: Partial<Q>) => Object.fromEntries(Object.entries(query).filter((entry) => !isMoving(entry)))
  const moved = (query: Partial<Q>) => {
    const now = Object.entries(kind.query(context.scope))
    return Object.fromEntries(now.filter(([field]) => isMoving([field, query[field as keyof Q]])))
  }
  /** Those of the rows that are shown, which the next page of them is asked with. */
  let days = {}

  function openedFor() {
    const id = page.query.number('id')
    if (id && kind.single) return kind.single(id, context)
    const billCodes = page.query.text('billCodeList').split(',').filter(Boolean)
    return billCodes.length ? kind.several?.(billCodes, context) : undefined
  }

  const rows = usePagedList<Row, Partial<Q>>({
    pageSize: kind.pageSize ?? 10,
    query() {
      const only = list.only && openedFor()
      if (only) return only
      const tab = kind.tabs[list.tab]
      return { ...list.query, ...tab?.fields, ...tab?.parts?.[list.part].fields, ...(list.searchText && { [list.searchField]: list.searchText }) }
    },
    async fetch({ skip, take, signal, query }) {
      if (!kind.asksAtOnce && kind.needs?.(query)) return { items: [], totalCount: 0 }
      const lastKnown = kind.isKept && { ...lasting(query), skip }
      if (!skip) days = moved(query)
      void loadRights()
      const before = beside()
      const [from, count] = kind.pageFields ?? ['SkipCount', 'MaxResultCount']
      const asked = { ...query, ...days }
      const ask = (skipped: number, taken: number) => {
        const body = { ...(kind.sent?.(asked) ?? asked), [from]: skipped, [count]: taken }
        return call.post<Answer<Row>>(kind.service ?? 'inventoryPort', kind.url, body, { signal, lastKnown: lastKnown && { ...lastKnown, skip: skipped } })
      }
      const answer = kind.isWhole ? await wholeAnswer(ask, kind.pageSize!) : await ask(skip, take)
      const found = (await kind.rows?.(answer, query)) ?? answer.pagedResultDtoList ?? answer
      if (!skip) showFirst(found.items[0], JSON.stringify(query), before)
      return found
    },
  })

  const urlOf = (address: string) => `/${address.replace(/^\//, '')}`
  /** A list that was itself opened beside another stays below its bills. */
  const isBeside = () => pages.root.top?.panes.get('right') === page.stack
  const open = (address: string) => navigateForPad(isBeside() ? 'to' : 'reset', { url: urlOf(address), control: 'right' })
  const addressOf = (row: ListedBill) => kind.detail(row.id, context, row.id ? (row as Row) : undefined)

  /** The days that the question begins with by itself. A bill that it was opened for is shown whatever its day. */
  function narrowing() {
    if (list.only && openedFor()) return undefined
    const { fields, parts } = kind.tabs[list.tab] ?? {}
    const ofTab = { ...fields, ...parts?.[list.part].fields }
    const spans = kind.filters.filter((filter) => filter.kind === 'dates').filter(({ from }) => !(from in ofTab))
    return spans.find(({ from }) => (paramsClone[from] as unknown) instanceof Date && Number(list.query[from]) === Number(paramsClone[from]))
  }

  const beside = () => pages.root.top?.panes.get('right')?.top

  /** A tablet shows the first bill of each new question beside the list, unless the user has opened something meanwhile. */
  let shownFor = ''
  function showFirst(row: Row | undefined, question: string, before: ReturnType<typeof beside>) {
    if (!device.isPad || isBeside() || kind.opensFirst === false || shownFor === question) return
    // After a reload what stood there is there again.
    const isBack = !shownFor && !page.stack.host && page.pane('right').top
    shownFor = question
    if (isBack || beside() !== before) return
    if (row) open(addressOf(row))
    else if (kind.add && can('Create')) open(addressOf({ id: 0 }))
  }

  async function makeQuery() {
    const scope = (context.scope = useScope())
    list.missing = missingIn(scope)
    list.failed = false
    if (list.missing) return
    try {
      Object.assign(context.parameters, await GET_SYSTEM_PARAM({ ouId: scope.ouId }))
      const query = kind.query(scope)
      await kind.presets?.(query, context)
      paramsClone = DEEP_CLONE(query)
      Object.assign(list, { query, draft: DEEP_CLONE(query) })
      void rows.refresh()
    } catch (error) {
      console.error(error)
      list.failed = true
    }
  }

  let beginning: Promise<void> | undefined
  /** Settings and presets come first, since they are part of the question. */
  const begin = () => (beginning ??= makeQuery().finally(() => (beginning = undefined)))
  /** Nothing is asked without them. */
  const refresh = () => (beginning || list.failed || list.missing ? begin() : rows.refresh())

  Object.assign(list, {
    rows: markRaw({ ...rows, refresh }), begin, addressOf,
    ways: computed(() => (kind.add?.ways(context) ?? []).filter((way) => hasPage(way.address))),
    canAdd: computed(() => !!kind.add && !list.missing && can('Create')),
    lacking: computed(() => (kind.asksAtOnce ? undefined : kind.needs?.(list.query))),
    lastDays: computed(() => {
      const from = narrowing()?.from
      return from && Math.ceil((Date.now() - Number(paramsClone[from])) / day)
    }),
    showOlder() {
      const { from, to } = narrowing()!
      Object.assign(list, { query: { ...list.query, [from]: '', [to]: '' }, only: false })
    },
    isFiltered: computed(() => JSON.stringify(list.query) !== JSON.stringify(paramsClone)),
    goDetail: (row: Row) => open(addressOf(row)),

    async add() {
      if (!can('Create')) return
      for (const gate of kind.add?.gates ?? []) if (!(await gate(context, list.query))) return
      if (list.ways.length > 1) list.waysOpen = true
      else if (list.ways[0]) list.openWay(list.ways[0])
    },
    openWay({ address, isList }: Way) {
      list.waysOpen = false
      if (isList) navigateForPad('to', { url: urlOf(address), control: 'left' })
      else open(address)
    },

    async openFilters() {
      // The presets are part of them, and say what the user may not change.
      if (beginning) await withLoading(t('loading', '加载中'), () => beginning!)
      Object.assign(list, { draft: DEEP_CLONE(list.query), filtersOpen: true })
    },
    ...useFilterPicks(kind.filters, list, context, t),
    resetFilters: () => void (list.draft = DEEP_CLONE(paramsClone)),
    applyFilters() {
      const lacking = kind.needs?.(list.draft)
      if (lacking) return toast(t('PleaseSelect1', `请选择${lacking[1]}`, t(...lacking)))
      if (kind.remarkSpan) {
        const { remark, from, to, dateName } = kind.remarkSpan
        // A side that is left open has no limit.
        const days = (Number(list.draft[to] || Date.now()) - Number(list.draft[from] || 0)) / day
        if (list.draft[remark] && days > 30) {
          return toast(t('AccordingToTheRemarks2', `按备注查询，${dateName[1]}跨度不允许超过30天`, t(...dateName)))
        }
      }
      Object.assign(list, { query: list.draft, filtersOpen: false, only: false })
    },
  })

  watch(() => [list.tab, list.part, list.searchText], () => (list.only = false), { flush: 'sync' })
  watch(() => list.tab, () => (list.part = 0), { flush: 'sync' })
  onRefresh(() => {
    list.only = false
    return refresh()
  })
  events.on('workplaceKnown', () => void (list.missing && begin()))
  void begin()
  return list
}
