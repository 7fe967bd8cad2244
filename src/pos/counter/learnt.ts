import { isRefusal } from '@/changes'
import { ofUser } from '@/store'
import { till } from '../sale/sale'

/** Somebody may be waiting for the answer. Whoever asks says what is missing when there is none. */
export const briefly = { quiet: true, timeout: 20_000 } as const

/**
 * Rows that a counter has to know, and a till can open without. Until they are known there is nothing to read, so that nobody
 * takes it for "none": whoever needs them waits for `known()`, which asks once more, and throws without an answer.
 */
export function learnt<Row>(ask: () => Promise<Row[]>) {
  const kept = ofUser<{ at?: number; rows?: Row[] }>(() => ({}))
  const now = () => (kept.value.at === till().counterId ? kept.value.rows : undefined)
  async function load() {
    const at = till().counterId
    const rows = await ask()
    // The till may be another one by now.
    if (at === till().counterId) kept.value = { at, rows }
    return rows
  }
  return {
    now,
    load,
    change: (to: (rows: Row[]) => Row[]) =>
      void (kept.value = { ...kept.value, rows: kept.value.rows && to(kept.value.rows) }),
    known: async () =>
      now() ??
      load().catch((error: unknown): Row[] => {
        // A refusal by the service is an answer: there are none.
        if (!isRefusal(error)) throw error
        return []
      }),
  }
}
