import { isRefusal } from '@/changes'
import { ofUser } from '@/store'
import { till } from '../sale/sale'

/** Request options for when a user may be waiting for the answer. The caller reports what is missing when there is none. */
export const briefly = { quiet: true, timeout: 20_000 } as const

/**
 * Rows that a counter needs, but that the till can open without. They can't be read before they are loaded, so that "not
 * loaded" is never taken for "none": code that needs them awaits `known()`, which asks once more, and throws without an
 * answer.
 */
export function learnt<Row>(ask: () => Promise<Row[]>) {
  const kept = ofUser<{ at?: number; rows?: Row[] }>(() => ({}))
  const now = () => (kept.value.at === till().counterId ? kept.value.rows : undefined)
  async function load() {
    const at = till().counterId
    const rows = await ask()
    // The user may have changed to another till.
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
        // If the service refuses, the chain has no such rows.
        if (!isRefusal(error)) throw error
        return []
      }),
  }
}
