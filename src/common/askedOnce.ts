/** Asks once, when the answer is first wanted. After a failure the next one who wants it asks again. */
export function askedOnce<T>(ask: () => Promise<T>) {
  let asked: Promise<T> | undefined
  return () =>
    (asked ??= ask().catch((error: unknown) => {
      asked = undefined
      throw error
    }))
}
