import { chain } from '@/chain'
import { kept } from '@/store'

let asking: Promise<unknown[]> | undefined
let last: { userId?: number; homes: unknown[] } | undefined

/** The homes that the chain has for this user. Whoever asks at the same time gets the same answer. */
export function loadChainHomes() {
  const userId = kept.userId.get()
  const query = { status: 1, pageName: '', page: 1, size: 100, appFirstScreen: 'appFirstScreen', userId }
  return (asking ??= chain('home')
    .get<{ data?: unknown[] } | null>('/home/page/query', query, { quiet: true })
    .then(({ data }) => (last = { userId, homes: data?.data ?? [] }).homes)
    .finally(() => (asking = undefined)))
}

/** What it said last in this run: another first page has asked already. */
export const knownChainHomes = () => (last && last.userId === kept.userId.get() ? last.homes : [])
