/** Taps closer together than this (ms) count as one. */
const burst = 500

/**
 * For a tap that adds a piece: the second half of a double tap adds nothing, and neither does a tap before the first one is
 * finished.
 */
export function oneTap<Args extends unknown[], Result>(run: (...args: Args) => Promise<Result>) {
  let lastTapAt = -Infinity
  let isBusy = false
  return async (...args: Args) => {
    const now = performance.now()
    const isBurst = now - lastTapAt < burst
    lastTapAt = now
    if (isBusy || isBurst) return undefined
    isBusy = true
    return run(...args).finally(() => (isBusy = false))
  }
}
