import { afterAll, expect } from 'vitest'
import { servers } from './sandbox/testing'
import { unreadFields } from './sandbox/unread'

// A service that ignores what it is asked would hide a fault: it reads the field, or `unread.ts` says why not.
afterAll(() => {
  expect([...servers].flatMap(({ sandbox }) => unreadFields(sandbox!.world))).toEqual([])
})
