import { storage, type StorageKeys } from '../storage'
import type { PageStack } from './stack'

type Records = { [K in keyof StorageKeys]?: StorageKeys[K] }
type Takers = { [K in keyof StorageKeys]?: (answer: StorageKeys[K]) => unknown }

/** Writes what the next page is asked, then opens it. */
export function openWith(stack: PageStack, records: Records, address: string) {
  for (const [key, record] of Object.entries(records)) storage.set(key as keyof StorageKeys, record as never)
  return stack.open(address)
}

/**
 * Takes the answers that other pages have left: each is removed as it is read, so that it counts once.
 * For a page's `onShow`; going back without an answer leaves none.
 */
export function takeAnswers(takers: Takers) {
  for (const [key, take] of Object.entries(takers)) {
    const answer = storage.take(key as keyof StorageKeys)
    if (answer !== undefined) (take as (answer: unknown) => unknown)(answer)
  }
}
