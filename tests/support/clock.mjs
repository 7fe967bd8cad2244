/**
 * Lets tests run at the moment that `CLOCK` names: `CLOCK=2028-02-29T23:30+08:00 npx vitest run src/reports`. Node loads
 * this first in the processes that run them; the tools keep the real time.
 */
import { moveClock } from './moveClock.mjs'

const { CLOCK } = process.env
if (CLOCK) moveClock(new Date(CLOCK) - Date.now())
