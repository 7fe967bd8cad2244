/**
 * Lets tests run at the moment that `CLOCK` names: `CLOCK=2028-02-29T23:30+08:00 npx vitest run src/reports`. This file must
 * be loaded before everything else in the tests. The tools themselves keep the real time.
 */
import { moveClock } from './moveClock.mjs'

const { CLOCK } = process.env
if (CLOCK) {
  const real = Date
  moveClock(new Date(CLOCK) - real.now())
  const moved = Date
  let date = moved
  // After a test that sets its own time, the test runner restores the real clock. This puts the moved clock in its place.
  Object.defineProperty(globalThis, 'Date', {
    configurable: true,
    get: () => date,
    set(next) {
      date = next === real ? moved : next
    },
  })
}
