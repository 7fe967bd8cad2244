/** Requests a value once, when it is first needed. After a failure the next caller requests it again. */
export function askedOnce<T>(ask: () => Promise<T>) {
  let asked: Promise<T> | undefined
  return () =>
    (asked ??= ask().catch((error: unknown) => {
      asked = undefined
      throw error
    }))
}
