import { expect, test } from 'vitest'
import { fullAccount, isAccount, isPhone, lookupKey, shownName } from './account'

test.each([
  ['a name gets the group of the device', 'li min', '@demo.com', 'limin@demo.com'],
  ['a name with a group keeps it', 'li@other.com', 'demo.com', 'li@other.com'],
  ['without a group the name stays', 'li', '', 'li'],
])('the full account for a sign-in: %s', (_case, name, group, account) =>
  expect(fullAccount(name, group)).toBe(account),
)

test('only accounts that end in .com may ask for a token', () => {
  expect(['a@b.com', 'a@b.COM', 'a@b.cn', 'a'].map(isAccount)).toEqual([true, true, false, false])
})

test('a group code is looked up without "@" and ".com"', () => {
  expect(['@demo.com', 'demo.COM', 'demo'].map(lookupKey)).toEqual(['demo', 'demo', 'demo'])
})

test('phone numbers have eleven digits and begin with 13 to 19', () => {
  expect(['13800138000', '12800138000', '1380013800'].map(isPhone)).toEqual([true, false, false])
})

test('the account field begins with the last account that was used, without its group', () => {
  expect(['li@demo.com', '@li', undefined].map(shownName)).toEqual(['li', '@li', ''])
})
