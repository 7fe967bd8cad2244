// Each wrapper has its own timer: create one for each handler, when the page is set up.

type Handler<This, Args extends unknown[]> = (this: This, ...args: Args) => unknown

/**
 * Runs only the first call of each period, at once ("leading") or at the end of the period ("trailing"). Other calls
 * return false.
 */
export function THROTTLE<This, Args extends unknown[]>(
  run: Handler<This, Args>,
  wait = 1000,
  mode: 'leading' | 'trailing' = 'leading',
) {
  let isClosed = false
  return function (this: This, ...args: Args): false | undefined {
    if (isClosed) return false
    isClosed = true
    // Set first, since the handler may throw.
    setTimeout(() => {
      isClosed = false
      if (mode === 'trailing') run.apply(this, args)
    }, wait)
    if (mode === 'leading') run.apply(this, args)
    return undefined
  }
}

/** Lets a call through when the last one was longer ago than the wait. Needs no timer. */
export function throttle<This, Args extends unknown[]>(run: Handler<This, Args>, wait = 300) {
  let lastRunAt = -Infinity
  return function (this: This, ...args: Args): void {
    // Not Date.now(), which jumps when the clock is set.
    const now = performance.now()
    if (now - lastRunAt <= wait) return
    lastRunAt = now
    run.apply(this, args)
  }
}

/** Runs once, when there has been no call for the length of the wait, with the last call's arguments. */
export function DEBOUNCE<This, Args extends unknown[]>(run: Handler<This, Args>, wait = 500) {
  let timer: ReturnType<typeof setTimeout> | undefined
  return function (this: This, ...args: Args): void {
    clearTimeout(timer)
    timer = setTimeout(() => run.apply(this, args), wait)
  }
}

/** For taps: runs at the first one, and again only after a pause as long as the wait. */
export function debounce<This, Args extends unknown[]>(run: Handler<This, Args>, wait = 500, leading = true) {
  if (!leading) return DEBOUNCE(run, wait)
  let pause: ReturnType<typeof setTimeout> | undefined
  return function (this: This, ...args: Args): void {
    const isFirst = pause === undefined
    clearTimeout(pause)
    pause = setTimeout(() => (pause = undefined), wait)
    if (isFirst) run.apply(this, args)
  }
}
