import { afterEach, expect } from 'vitest'
import { unreadFields } from '../../server/sandbox/unread'
import { look, openPages, sandboxes } from './shop'

// In turn, the sandbox leaves empty fields out, or sends null or "", to find code that can't handle one of these: `NOTHING=0`, 1 or 2
// chooses the first. Each journey has its own.
process.env.NOTHING ??= String(expect.getState().testPath!.length % 3)

// Saves pictures of the open pages when a journey fails: `.cache/screens/failed …`.
afterEach(async ({ task }) => {
  if (task.result?.state !== 'fail') return
  for (const [index, page] of [...openPages].entries()) {
    await look(
      page,
      `failed ${task.name.replace(/\W+/g, ' ').slice(0, 60)} ${task.result.retryCount ?? 0}-${index}`,
    ).catch(() => {})
  }
})

// A sandbox that ignores fields of a request would hide errors: it must read each field, or `unread.ts` must say why not.
afterEach(() => {
  expect([...sandboxes].flatMap(({ world }) => unreadFields(world))).toEqual([])
})
