/** Taps that follow each other this fast (ms) are one. */
const burst = 500

/**
 * For a tap that adds a piece: neither the second half of a double tap nor one that comes before the first is done adds
 * another.
 */
export function oneTap<Args extends unknown[], Result>(run: (...args: Args) => Promise<Result>) {
  let last = -Infinity
  let isBusy = false
  return async (...args: Args) => {
    const now = performance.now()
    const isBurst = now - last < burst
    last = now
    if (isBusy || isBurst) return undefined
    isBusy = true
    return run(...args).finally(() => (isBusy = false))
  }
}
