/**
 * Lets tests run at the moment that `CLOCK` names: `CLOCK=2028-02-29T23:30+08:00 npx vitest run src/reports`. This comes
 * first in whatever runs them; the tools keep the real time.
 */
import { moveClock } from './moveClock.mjs'

const { CLOCK } = process.env
if (CLOCK) {
  const real = Date
  moveClock(new Date(CLOCK) - real.now())
  const moved = Date
  let date = moved
  // After a test with a time of its own the test runner puts back the clock that it had found.
  Object.defineProperty(globalThis, 'Date', {
    configurable: true,
    get: () => date,
    set(next) {
      date = next === real ? moved : next
    },
  })
}
