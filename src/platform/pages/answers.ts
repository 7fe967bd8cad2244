import type { Stored } from '../stored'
import type { PageStack } from './stack'

/** Writes what the next page is asked, then opens it. */
export function openWith<T>(stack: PageStack, question: Stored<T>, record: NoInfer<T>, address: string) {
  question.set(record)
  return stack.open(address)
}
