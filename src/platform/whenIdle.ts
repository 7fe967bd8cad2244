/** Runs `work` when the page is idle, at the latest after `most` ms. Returns a function that cancels it. */
export function whenIdle(work: () => void, most: number) {
  // Safari has no requestIdleCallback.
  if (typeof requestIdleCallback !== 'function') {
    const timer = setTimeout(work, most)
    return () => clearTimeout(timer)
  }
  const request = requestIdleCallback(work, { timeout: most })
  return () => cancelIdleCallback(request)
}
