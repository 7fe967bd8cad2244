import { isSameJson } from '@/common'
import { onScopeDispose, ref, shallowRef, watch } from 'vue'
import { showError } from '@/api'
import { blockedBy, tellFailure, usePagedList, type PageOfRows } from '@/components'
import { todayOnline } from '@/store'
import type { Question } from './useQuestion'

type Asked<Q extends object> = Pick<Question<Q>, 'now'>

/**
 * The answer to a page's question, for a card or a chart. Each new question cancels the previous request, so that a late
 * answer is never shown for another question. There is no answer until the new one arrives; only when the same question is
 * repeated on the same day does the previous answer stay visible. `tell` is called with errors.
 */
export function useAnswer<Q extends object, Answer>(
  { now }: Asked<Q>,
  ask: (question: Q, signal: AbortSignal) => Promise<Answer>,
  tell: (error: unknown) => unknown = tellFailure,
) {
  const answer = shallowRef<Answer>()
  const loading = ref(false)
  const failed = shallowRef<unknown>()
  let latestRequest: AbortController | undefined

  async function load() {
    latestRequest?.abort()
    const thisRequest = (latestRequest = new AbortController())
    loading.value = true
    failed.value = undefined
    try {
      const result = await ask(now.value, thisRequest.signal)
      if (thisRequest === latestRequest) answer.value = result
    } catch (error) {
      if (thisRequest !== latestRequest) return
      failed.value = error
      tell(error)
    } finally {
      if (thisRequest === latestRequest) loading.value = false
    }
  }
  // Yesterday's figures must not be shown as today's.
  watch([now, todayOnline], ([question, day], [before, dayBefore]) => {
    if (day !== dayBefore || !isSameJson(question, before)) answer.value = undefined
    void load()
  })
  void load()
  onScopeDispose(() => latestRequest?.abort())
  return { answer, loading, failed, retry: load }
}

/** The rows of the table for a page's question, page by page. */
export function useRows<Q extends object, Row>(
  { now }: Asked<Q>,
  ask: (question: Q, page: { skip: number; take: number; signal: AbortSignal }) => Promise<PageOfRows<Row>>,
  pageSize = 25,
  keyOf?: (row: Row) => string | number,
) {
  const list = usePagedList<Row, { asked: Q; day: string }>({
    keyOf,
    query: () => ({ asked: now.value, day: todayOnline.value }),
    fetch: ({ query, ...page }) => ask(query.asked, page),
    pageSize,
  })
  // A changed question restarts the list by itself, so only a repeated one refreshes it here.
  watch(now, (question, before) => isSameJson(question, before) && list.refresh())
  void list.refresh()
  return list
}

/** The rows of the table, as `useRows` has them. When a question fails, the page returns to the last question that had rows. */
export function useRowsWithFallback<Q extends object, Row>(
  question: Question<Q>,
  ask: Parameters<typeof useRows<Q, Row>>[1],
  pageSize?: number,
) {
  const rows = useRows(question, ask, pageSize)
  let bringBack: (() => void) | undefined
  watch(todayOnline, () => (bringBack = undefined))
  watch([rows.loading, rows.failed], ([loading, fault]) => {
    if (loading) return
    if (!fault) bringBack = question.keep()
    else if (!rows.items.value.length && bringBack) {
      // The page only shows this error as long as the failed question is open, so it is shown as a message, too.
      if (blockedBy(fault, (_key, text) => text)) showError(fault)
      bringBack()
      bringBack = undefined
    }
  })
  return rows
}
