import { storage, type StorageKeys } from '../storage'
import type { Stored } from '../stored'
import type { PageStack } from './stack'

export type Records = { [K in keyof StorageKeys]?: StorageKeys[K] }
type Takers = { [K in keyof StorageKeys]?: (answer: StorageKeys[K]) => unknown }

/** Writes what the next page is asked, then opens it: `openWith(stack, question, record, address)`. */
export function openWith<T>(stack: PageStack, question: Stored<T>, record: NoInfer<T>, address: string): ReturnType<PageStack['open']>
/** The old way, for keys that are not yet declared with `stored`. */
export function openWith(stack: PageStack, records: Records, address: string): ReturnType<PageStack['open']>
export function openWith(stack: PageStack, question: Stored<unknown> | Records, ...rest: unknown[]) {
  if (rest.length === 2) (question as Stored<unknown>).set(rest[0])
  else for (const [key, record] of Object.entries(question)) storage.set(key as keyof StorageKeys, record as never)
  return stack.open(rest[rest.length - 1] as string)
}

/**
 * The old way to take the answers that other pages have left: with `stored` an answer's own `take(use)` does it.
 * For a page's `onShow`; going back without an answer leaves none.
 */
export function takeAnswers(takers: Takers) {
  for (const [key, take] of Object.entries(takers)) {
    const answer = storage.take(key as keyof StorageKeys)
    if (answer !== undefined) (take as (answer: unknown) => unknown)(answer)
  }
}
