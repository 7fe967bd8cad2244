import { expect, test } from 'vitest'
import { isRemembered } from './admission'

test('a sign-in is remembered for six days, also over the end of a year', () => {
  expect(isRemembered('2026/12/28', '2027/01/03')).toBe(true)
  expect(isRemembered('2026/12/28', '2027/01/04')).toBe(false)
  expect(isRemembered(undefined, '2027/01/04')).toBe(false)
})
