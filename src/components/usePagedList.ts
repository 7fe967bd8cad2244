import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { showError } from '@/api'

export interface PageOfRows<T> {
  items: T[]
  totalCount: number
}

interface Options<T> {
  /** Asks for one page. Hand the signal to the request, so that a new query ends the old one. */
  fetch: (page: { skip: number; take: number; signal: AbortSignal }) => Promise<PageOfRows<T>>
  pageSize?: number
}

/** A list that comes page by page. `refresh` begins anew, also while an older request is still out. */
export function usePagedList<T>({ fetch, pageSize = 20 }: Options<T>) {
  const items = shallowRef<T[]>([])
  const total = ref(0)
  const loading = ref(false)
  const loaded = ref(false)
  const failed = shallowRef<unknown>()
  let request: AbortController | undefined

  async function load(skip: number) {
    request?.abort()
    const own = (request = new AbortController())
    loading.value = true
    failed.value = undefined
    try {
      const page = await fetch({ skip, take: pageSize, signal: own.signal })
      if (own !== request) return
      items.value = skip ? [...items.value, ...page.items] : page.items
      // A short last page ends the list, whatever the count says.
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

  onScopeDispose(() => request?.abort())
  const hasMore = computed(() => items.value.length < total.value)
  return {
    items,
    total,
    loading,
    failed,
    hasMore,
    isEmpty: computed(() => loaded.value && !loading.value && !items.value.length),
    refresh: () => load(0),
    loadMore: () => (loading.value || !hasMore.value ? Promise.resolve() : load(items.value.length)),
  }
}
