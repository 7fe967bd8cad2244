import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { showError } from '@/api'

export interface PageOfRows<T> {
  items: T[]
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
}

/** A refresh asks for no more rows at once. */
const mostRows = 200

/**
 * A list that comes page by page: `onShow(list.refresh)` loads it. `refresh` asks for the shown rows again, which
 * stay, as does the place in the list, until the new ones are there.
 */
export function usePagedList<T, Q = undefined>({ query, fetch, pageSize = 20 }: Options<T, Q>) {
  const items = shallowRef<T[]>([])
  const total = ref(0)
  const loading = ref(false)
  const loaded = ref(false)
  const failed = shallowRef<unknown>()
  let request: AbortController | undefined
  let asked: string | undefined
  let lastSkip = 0
  const question = () => JSON.stringify(query?.()) ?? ''

  async function load(skip: number, next = pageSize) {
    request?.abort()
    const own = (request = new AbortController())
    lastSkip = skip
    loading.value = true
    failed.value = undefined
    try {
      const take = skip ? next : Math.max(Math.min(items.value.length, mostRows), pageSize)
      const page = await fetch({ skip, take, signal: own.signal, query: query?.() as Q })
      if (own !== request) return
      items.value = skip ? [...items.value, ...page.items] : page.items
      // An empty page ends the list, whatever the count says.
      total.value = page.items.length ? page.totalCount : items.value.length
      loaded.value = true
    } catch (error) {
      if (own !== request) return
      failed.value = error
      showError(error)
    } finally {
      if (own === request) loading.value = false
    }
  }

  function refresh() {
    const now = question()
    if (now !== asked) {
      items.value = []
      total.value = 0
      loaded.value = false
    }
    asked = now
    return load(0)
  }

  watch(question, (now) => asked !== undefined && now !== asked && refresh())
  onScopeDispose(() => request?.abort())
  const hasMore = computed(() => items.value.length < total.value)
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
    loadMore: () => (loading.value || !hasMore.value ? Promise.resolve() : load(items.value.length)),
    /** The whole rest at once, up to so many rows in all. */
    loadAll: (most = Infinity) =>
      hasMore.value && items.value.length < most
        ? load(items.value.length, Math.min(total.value, most) - items.value.length)
        : Promise.resolve(),
  }
}

/** What a list on the screen needs of it. */
export type PagedList<T> = Omit<ReturnType<typeof usePagedList<T>>, 'loadAll'>
