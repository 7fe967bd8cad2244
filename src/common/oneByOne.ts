/**
 * Runs tasks one after the other, in the order in which they were added. A task that fails doesn't hold up the others.
 */
export function oneByOne() {
  let last: Promise<unknown> = Promise.resolve()
  return <T>(work: () => Promise<T>): Promise<T> => {
    const next = last.then(work)
    last = next.catch(() => {})
    return next
  }
}
