import { afterAll, expect } from 'vitest'
import { servers } from './sandbox/testing'
import { unreadFields } from './sandbox/unread'

// Fails if a service has ignored a field, because that would hide a fault. Read the field, or name it in `unread.ts`.
afterAll(() => {
  expect([...servers].flatMap(({ sandbox }) => unreadFields(sandbox!.world))).toEqual([])
})
