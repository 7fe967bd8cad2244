/** Does it when the screen has nothing to do, and after `most` ms in any case. Answers how to give it up. */
export function whenIdle(work: () => void, most: number) {
  // Safari has none.
  if (typeof requestIdleCallback !== 'function') {
    const timer = setTimeout(work, most)
    return () => clearTimeout(timer)
  }
  const request = requestIdleCallback(work, { timeout: most })
  return () => cancelIdleCallback(request)
}
