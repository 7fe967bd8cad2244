import { basename } from 'node:path'
import { afterEach, expect } from 'vitest'
import { unreadFields } from '../../server/sandbox/unread'
import { look, openPages, sandboxes } from './shop'

const journey = basename(expect.getState().testPath!)
// What is nothing is missing, null and "" in turn, so that somebody notices who can't read one of them: `NOTHING=0`, 1 or 2 says
// with which the sandbox begins. Each journey has its own.
process.env.NOTHING ??= String(journey.length % 3)
// People who sell, receive and count all day do so over an ordinary line.
if (/^(till|sharedReceipt|sharedCount)\.test/.test(journey)) process.env.LINE ??= '200-600'

// What a user would have seen when a journey failed: `.cache/screens/failed …`.
afterEach(async ({ task }) => {
  if (task.result?.state !== 'fail') return
  for (const [index, page] of [...openPages].entries()) {
    await look(page, `failed ${task.name.replace(/\W+/g, ' ').slice(0, 60)} ${index}`).catch(() => {})
  }
})

// A service that ignores what it is asked would hide a fault: it reads the field, or `unread.ts` says why not.
afterEach(() => {
  expect([...sandboxes].flatMap(({ world }) => unreadFields(world))).toEqual([])
})
