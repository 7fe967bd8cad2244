import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { showError } from '@/api'
import { tellFailure } from './blocked'

export interface PageOfRows<T> {
  items: T[]
  /** Infinity where there are more, and nobody has counted them. */
  totalCount: number
}

interface Options<T, Q> {
  /**
   * What the list is asked: search text, tab, filters. When it changes, the list begins anew by itself. Whatever
   * may change belongs in here, so that rows of one question never stand under another.
   */
  query?: () => Q
  /** Asks for one page. Hand the signal to the request, so that a new query ends the old one. */
  fetch: (page: { skip: number; take: number; signal: AbortSignal; query: Q }) => Promise<PageOfRows<T>>
  pageSize?: number
  /**
   * The number by which the service knows a row: one that changes while a user scrolls is still the same. Never made up
   * from names or dates, which two rows may share. Without it a row with an `id` is known by all that it says, and any
   * other by its place.
   */
  keyOf?: (row: T) => string | number | undefined
}

/** A refresh asks for no more rows at once. */
const mostRows = 200

const hasNumber = (row: unknown) => typeof row !== 'object' || ((row as { id?: unknown } | null)?.id ?? '') !== ''

/**
 * A list that comes page by page: `onShow(list.refresh)` loads it. `refresh` asks for the shown rows again, which
 * stay, as does the place in the list, until the new ones are there. Others may change the list while one scrolls: no
 * row comes twice, and none is left out. New ones above come with the next refresh; where rows have no number to know
 * them by, the list is read anew as soon as its total changes.
 */
export function usePagedList<T, Q = undefined>({ query, fetch, pageSize = 20, keyOf }: Options<T, Q>) {
  const items = shallowRef<T[]>([])
  const total = ref(0)
  /** How far the list has been read: here the next page begins, however many of its rows were known. */
  const read = ref(0)
  const loading = ref(false)
  const loaded = ref(false)
  const failed = shallowRef<unknown>()
  let request: AbortController | undefined
  let asked: string | undefined
  let lastSkip = 0
  const question = () => JSON.stringify(query?.()) ?? ''

  const nameOf = (row: T) => keyOf?.(row) ?? (hasNumber(row) ? JSON.stringify(row) : undefined)
  let known: Set<string | number | undefined> | undefined
  const isNameless = (row: T) => nameOf(row) === undefined
  function append(pages: T[][]) {
    const before = (known ??= new Set(items.value.map(nameOf)))
    const added: T[] = []
    for (const rows of pages) {
      const names = rows.map(nameOf)
      added.push(...rows.filter((_row, index) => names[index] === undefined || !before.has(names[index])))
      for (const name of names) before.add(name)
    }
    items.value = [...items.value, ...added]
  }

  /** All rows up to a place, in pages of one size, since some services count pages. */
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

  async function load(skip: number, next = pageSize) {
    request?.abort()
    const own = (request = new AbortController())
    lastSkip = skip
    loading.value = true
    failed.value = undefined
    const ask = (from: number, take: number) => fetch({ skip: from, take, signal: own.signal, query: query?.() as Q })
    try {
      const page = await ask(skip, skip ? next : Math.max(Math.min(read.value, mostRows), pageSize))
      if (own !== request) return
      const hasMoved = skip && Number.isFinite(total.value) && page.totalCount !== total.value
      if (hasMoved && [...items.value, ...page.items].some(isNameless)) {
        const anew = await readAnew(ask, skip + next)
        if (own !== request) return
        items.value = anew.items
        known = undefined
        read.value = anew.items.length
        total.value = anew.totalCount
        return
      }
      // Where some have gone, as many have moved up to where the list has been read already.
      const gone = skip && Number.isFinite(total.value) ? total.value - page.totalCount : 0
      const pages: T[][] = []
      for (let from = Math.max(0, skip - Math.ceil(gone / pageSize) * pageSize); from < skip; from += pageSize) {
        pages.push((await ask(from, pageSize)).items)
        if (own !== request) return
      }
      if (skip) append([...pages, page.items])
      else {
        items.value = page.items
        known = undefined
      }
      read.value = skip + page.items.length
      // An empty page ends the list, whatever the count says.
      total.value = page.items.length ? page.totalCount : Math.min(page.totalCount, read.value)
      loaded.value = true
    } catch (error) {
      if (own !== request) return
      failed.value = error
      if (items.value.length) showError(error)
      else tellFailure(error)
    } finally {
      if (own === request) loading.value = false
    }
  }

  function refresh() {
    const now = question()
    if (now !== asked) {
      items.value = []
      total.value = read.value = 0
      loaded.value = false
    }
    asked = now
    return load(0)
  }

  watch(question, (now) => asked !== undefined && now !== asked && refresh())
  onScopeDispose(() => request?.abort())
  const hasMore = computed(() => read.value < total.value)
  return {
    items,
    total,
    loading,
    failed,
    hasMore,
    isEmpty: computed(() => loaded.value && !items.value.length),
    refresh,
    /** Asks again for what failed. */
    retry: () => load(lastSkip),
    loadMore: () => (loading.value || !hasMore.value ? Promise.resolve() : load(read.value)),
    /** The whole rest at once, up to so many rows in all. */
    loadAll: (most = Infinity) =>
      hasMore.value && read.value < most
        ? load(read.value, Math.min(total.value, most) - read.value)
        : Promise.resolve(),
  }
}

/** What a list on the screen needs of it. */
export type PagedList<T> = Omit<ReturnType<typeof usePagedList<T>>, 'loadAll'>
