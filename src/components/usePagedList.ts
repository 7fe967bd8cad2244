import { isSameJson } from '@/common'
import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { answeredPage, rowsFrom, showError, type PageAnswer } from '@/api'
import { tellFailure } from './blocked'

export interface PageOfRows<T, Totals = unknown> {
  items: T[]
  /** Infinity when more rows may follow and the service doesn't count them. */
  totalCount: number
  /** The totals of all rows, not only of this page. */
  totals?: Totals
}

/**
 * The page of rows in a response. If the service doesn't count the rows, more rows may follow a full page, even if the
 * total is 0, which some services then return.
 */
export function pageFrom<T>(answer: PageAnswer<T>, { skip, take }: { skip: number; take: number }): PageOfRows<T> {
  const rows = rowsFrom(answer)
  const total = Number(answeredPage(answer).totalCount || NaN)
  const isCounted = total >= (rows.length && skip + rows.length)
  return { items: rows, totalCount: isCounted ? total : rows.length === take ? Infinity : skip + rows.length }
}

interface Options<T, Q> {
  /**
   * What the list shows: search text, tab, filters. When this changes, the list is loaded from the start by itself.
   * Include everything that can change, so that the rows of one query are never shown under another.
   */
  query?: () => Q
  /** Requests one page. Pass the signal on, so that a new query cancels the old request. */
  fetch: (page: { skip: number; take: number; signal: AbortSignal; query: Q }) => Promise<PageAnswer<T>>
  pageSize?: number
  /**
   * The id by which the service knows a row, so that a row that changes while the user scrolls is recognised. Never build it
   * from names or dates, which two rows may share. Without it, a row with an `id` is recognised by all its fields, and any
   * other by its position.
   */
  keyOf?: (row: T) => string | number | undefined
}

/** The most rows that a refresh requests at once. */
const mostRows = 200
/** How many rows are requested when all are wanted and the service doesn't count them. */
const allRows = 9999

const isSameStart = (some: unknown[], all: unknown[]) => isSameJson(some, all.slice(0, some.length))

const hasNumber = (row: unknown) => typeof row !== 'object' || ((row as { id?: unknown } | null)?.id ?? '') !== ''

/**
 * A list that is loaded page by page: `onShow(list.refresh)` starts it. `refresh` loads the shown rows again; they and the
 * scroll position stay until the new ones arrive. Others may change the list while the user scrolls: no row appears twice,
 * and none is missing. New rows at the top appear with the next refresh; where rows can't be recognised, the whole list is
 * loaded again as soon as its total changes.
 */
export function usePagedList<T, Q = undefined, Totals = unknown>({
  query,
  fetch,
  pageSize = 20,
  keyOf,
}: Options<T, Q>) {
  const items = shallowRef<T[]>([])
  const total = ref(0)
  const totals = shallowRef<Totals>()
  /** How many rows of the service have been read: the next page begins here, even if some of them were duplicates. */
  const readCount = ref(0)
  const loading = ref(false)
  const isLoaded = ref(false)
  const failed = shallowRef<unknown>()
  let request: AbortController | undefined
  let lastQuestion: string | undefined
  let lastSkip = 0
  const question = () => JSON.stringify(query?.()) ?? ''

  const nameOf = (row: T) => keyOf?.(row) ?? (hasNumber(row) ? JSON.stringify(row) : undefined)
  let knownNames: Set<string | number | undefined> | undefined
  const isNameless = (row: T) => nameOf(row) === undefined
  function append(pages: T[][]) {
    const seenNames = (knownNames ??= new Set(items.value.map(nameOf)))
    const added: T[] = []
    for (const rows of pages) {
      const names = rows.map(nameOf)
      added.push(...rows.filter((_row, index) => names[index] === undefined || !seenNames.has(names[index])))
      for (const name of names) seenNames.add(name)
    }
    items.value = [...items.value, ...added]
  }

  /** All rows up to a position, in pages of equal size, since some services count pages. */
  async function readAnew(ask: (from: number, take: number) => Promise<PageOfRows<T>>, until: number) {
    const take = Math.min(until, mostRows)
    let page = await ask(0, take)
    const rows = [...page.items]
    while (page.items.length === take && rows.length < Math.min(until, page.totalCount)) {
      page = await ask(rows.length, take)
      rows.push(...page.items)
    }
    return { items: rows, totalCount: page.items.length ? page.totalCount : rows.length }
  }

  async function load(skip: number, count = pageSize) {
    request?.abort()
    const thisRequest = (request = new AbortController())
    lastSkip = skip
    loading.value = true
    failed.value = undefined
    async function ask(from: number, take: number) {
      const answer = await fetch({ skip: from, take, signal: thisRequest.signal, query: query?.() as Q })
      const page: PageOfRows<T, Totals> = {
        ...pageFrom(answer, { skip: from, take }),
        totals: (answer as { totals?: Totals } | null | undefined)?.totals,
      }
      // A service that supports neither pages nor totals returns its first rows again.
      const isOver = from > 0 && page.totalCount === Infinity && isSameStart(page.items, items.value)
      return isOver ? { items: [], totalCount: from } : page
    }
    try {
      const page = await ask(skip, skip ? count : Math.max(Math.min(readCount.value, mostRows), pageSize))
      if (thisRequest !== request) return
      if (!skip || page.totals !== undefined) totals.value = page.totals
      const hasMoved = skip && Number.isFinite(total.value) && page.totalCount !== total.value
      if (hasMoved && [...items.value, ...page.items].some(isNameless)) {
        const reloadedList = await readAnew(ask, skip + count)
        if (thisRequest !== request) return
        items.value = reloadedList.items
        knownNames = undefined
        readCount.value = reloadedList.items.length
        total.value = reloadedList.totalCount
        return
      }
      // If some rows were removed, the same number of unread rows has moved into the part that was already read.
      const removedCount = skip && Number.isFinite(total.value) ? total.value - page.totalCount : 0
      const pages: T[][] = []
      for (
        let from = Math.max(0, skip - Math.ceil(removedCount / pageSize) * pageSize);
        from < skip;
        from += pageSize
      ) {
        pages.push((await ask(from, pageSize)).items)
        if (thisRequest !== request) return
      }
      if (skip) append([...pages, page.items])
      else {
        items.value = page.items
        knownNames = undefined
      }
      readCount.value = skip + page.items.length
      // An empty page ends the list, whatever the total says.
      total.value = page.items.length ? page.totalCount : Math.min(page.totalCount, readCount.value)
      isLoaded.value = true
    } catch (error) {
      if (thisRequest !== request) return
      failed.value = error
      if (items.value.length) showError(error)
      else tellFailure(error)
    } finally {
      if (thisRequest === request) loading.value = false
    }
  }

  function refresh() {
    const newQuestion = question()
    if (newQuestion !== lastQuestion) {
      items.value = []
      totals.value = undefined
      total.value = readCount.value = 0
      isLoaded.value = false
    }
    lastQuestion = newQuestion
    return load(0)
  }

  watch(question, (now) => lastQuestion !== undefined && now !== lastQuestion && refresh())
  onScopeDispose(() => request?.abort())
  const hasMore = computed(() => readCount.value < total.value)
  return {
    items,
    total,
    /** The totals of all rows, if the service returns them. */
    totals,
    loading,
    failed,
    hasMore,
    isEmpty: computed(() => isLoaded.value && !items.value.length),
    refresh,
    /** Repeats the failed request. */
    retry: () => load(lastSkip),
    loadMore: () => (loading.value || !hasMore.value ? Promise.resolve() : load(readCount.value)),
    /** Loads all remaining rows at once, up to `limit` in total. */
    loadAll: (limit = Infinity) =>
      hasMore.value && readCount.value < limit
        ? load(
            readCount.value,
            Math.min(Number.isFinite(total.value) ? total.value : readCount.value + allRows, limit) - readCount.value,
          )
        : Promise.resolve(),
  }
}

/** The part of a paged list that a list component needs. */
export type PagedList<T> = Omit<ReturnType<typeof usePagedList<T>>, 'loadAll' | 'totals'>
