import type { Stored } from '../stored'
import type { PageStack } from './stack'

/** Stores the values for the next page, then opens that page. */
export function openWith<T>(stack: PageStack, question: Stored<T>, record: NoInfer<T>, address: string) {
  question.set(record)
  return stack.open(address)
}
