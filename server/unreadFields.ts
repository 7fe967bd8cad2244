import { afterAll, expect } from 'vitest'
import { servers } from './sandbox/testing'
import { unreadFields } from './sandbox/unread'

// A service that ignores a field would hide a fault: read the field, or name it in `unread.ts`.
afterAll(() => {
  expect([...servers].flatMap(({ sandbox }) => unreadFields(sandbox!.world))).toEqual([])
})
