import { basename } from 'node:path'
import { afterEach, expect } from 'vitest'
import { unreadFields } from '../../server/sandbox/unread'
import { look, openPages, sandboxes } from './shop'

const journey = basename(expect.getState().testPath!)
// Empty values are returned as missing, null or "" in turn, to find code that can't read one of these. `NOTHING` (0, 1 or 2)
// says with which of them the sandbox begins. By default this depends on the journey.
process.env.NOTHING ??= String(journey.length % 3)
// Delays responses as on an ordinary line, for the journeys in which people sell, receive or count all day.
if (/^(till|sharedReceipt|sharedCount)\.test/.test(journey)) process.env.LINE ??= '200-600'

// What a user would have seen when a journey failed: `.cache/screens/failed …`.
afterEach(async ({ task }) => {
  if (task.result?.state !== 'fail') return
  for (const [index, page] of [...openPages].entries()) {
    await look(page, `failed ${task.name.replace(/\W+/g, ' ').slice(0, 60)} ${index}`).catch(() => {})
  }
})

// A sandbox service that ignores a field of a request would hide an error in it. So it must read the field, or `unread.ts`
// must say why it doesn't.
afterEach(() => {
  expect([...sandboxes].flatMap(({ world }) => unreadFields(world))).toEqual([])
})
