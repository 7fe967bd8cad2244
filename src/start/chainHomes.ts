import { chain } from '@/chain'
import { kept } from '@/store'
import { sharedAnswer } from './sharedAnswer'

let lastAnswer: { userId?: number; homes: unknown[] } | undefined

/** The chain's home pages for this user. */
export const loadChainHomes = sharedAnswer(async () => {
  const userId = kept.userId.get()
  const query = { status: 1, pageName: '', page: 1, size: 100, appFirstScreen: 'appFirstScreen', userId }
  const { data } = await chain('home').get<{ data?: unknown[] } | null>('/home/page/query', query, { quiet: true })
  lastAnswer = { userId, homes: data?.data ?? [] }
  return lastAnswer.homes
})

/** The last answer since the app was started. Another first page may have requested it. */
export const knownChainHomes = () => (lastAnswer && lastAnswer.userId === kept.userId.get() ? lastAnswer.homes : [])
