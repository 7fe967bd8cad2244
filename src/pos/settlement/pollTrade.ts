import { ServerError } from '@/api'
import { mayBeDone } from '@/changes'
import type { Trade } from './wallets'

interface Poll {
  query: () => Promise<Trade>
  /** The pause between two queries, in ms. */
  pause?: number
  maxQueries?: number
  signal: AbortSignal
}

export const rest = (ms: number, signal?: AbortSignal) =>
  new Promise<void>((resolve) => {
    const stop = () => {
      clearTimeout(timer)
      resolve()
    }
    const timer = setTimeout(resolve, ms)
    signal?.addEventListener('abort', stop, { once: true })
  })

/**
 * Polls a payment until the buyer has decided. Returns `undefined` when that took too long or the caller stopped: the
 * buyer may still pay. After a lost connection or an empty answer it asks again.
 */
export async function pollTrade({ query, pause = 5000, maxQueries = 9, signal }: Poll): Promise<Trade | undefined> {
  for (let left = maxQueries; left > 0 && !signal.aborted; left--) {
    try {
      const trade = await query()
      if (trade.state !== 'waiting') return trade
    } catch (error) {
      if (error instanceof ServerError && !mayBeDone(error)) throw error
    }
    await rest(pause, signal)
  }
  return undefined
}
