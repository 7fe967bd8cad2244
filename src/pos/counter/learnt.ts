import { isRefusal } from '@/changes'
import { perUser } from '@/store'
import { till } from '../sale/sale'

/** Request options for when a user may be waiting for the answer. The caller reports what is missing when there is none. */
export const briefly = { quiet: true, timeout: 20_000 } as const

/**
 * Rows that a counter needs, but that the till can open without. They can't be read before they are loaded, so that "not
 * loaded" is never taken for "none": code that needs them awaits `known()`, which asks once more, and throws without an
 * answer.
 */
export function learnt<Row>(ask: () => Promise<Row[]>) {
  const cache = perUser<{ counterId?: number; rows?: Row[] }>(() => ({}))
  const now = () => (cache.value.counterId === till().counterId ? cache.value.rows : undefined)
  async function load() {
    const counterId = till().counterId
    const rows = await ask()
    // The user may have changed to another till.
    if (counterId === till().counterId) cache.value = { counterId, rows }
    return rows
  }
  return {
    now,
    load,
    change: (to: (rows: Row[]) => Row[]) =>
      void (cache.value = { ...cache.value, rows: cache.value.rows && to(cache.value.rows) }),
    known: async () =>
      now() ??
      load().catch((error: unknown): Row[] => {
        // If the service refuses, the chain has no such rows.
        if (!isRefusal(error)) throw error
        return []
      }),
  }
}
