import { chain } from '@/chain'
import { kept } from '@/store'

let asking: Promise<unknown[]> | undefined

/** The homes that the chain has for this user. Whoever asks at the same time gets the same answer. */
export function loadChainHomes() {
  const query = { status: 1, pageName: '', page: 1, size: 100, appFirstScreen: 'appFirstScreen', userId: kept.userId.get() }
  return (asking ??= chain('home')
    .get<{ data?: unknown[] } | null>('/home/page/query', query, { quiet: true })
    .then(({ data }) => data?.data ?? [])
    .finally(() => (asking = undefined)))
}
