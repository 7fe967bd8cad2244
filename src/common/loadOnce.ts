/** Requests a value once, when it is first needed. After a failure the next caller requests it again. */
export function loadOnce<T>(ask: () => Promise<T>) {
  let answer: Promise<T> | undefined
  return () =>
    (answer ??= ask().catch((error: unknown) => {
      answer = undefined
      throw error
    }))
}
