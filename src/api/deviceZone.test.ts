import { expect, test } from 'vitest'
import { shownToast } from '@/platform/feedback/toast'
import { tellZone } from './deviceZone'

test('a user whose device is in another time zone is told so once', () => {
  const tells = (zone: number | undefined) => {
    shownToast.now = undefined
    tellZone(zone)
    return (shownToast.now as { text?: string } | undefined)?.text
  }
  // Tests run at GMT+8.
  expect([8, 9, 0, undefined].map(tells)).toEqual([undefined, undefined, undefined, undefined])
  expect(tells(-5)).toContain('设备时区是 GMT+8，账号是 GMT-5')
  expect(tells(-5)).toBeUndefined()
})
