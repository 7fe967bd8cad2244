import { expect, test } from 'vitest'
import { cardText, Changeinputmount } from './mall'

test.each([
  ['12.345', 80, '12.34'],
  ['0', 80, '1'],
  ['500', 80, '80'],
  ['.5', 80, '5'],
  ['', 80, ''],
  ['7', 0.5, '1'],
  ['12.', 80, '12.'],
  ['500', 80.129, '80.12'],
])('%s of what can be withdrawn (%f) is %s', (typed, available, left) =>
  expect(Changeinputmount(typed, available)).toBe(left),
)
test('of a card only its end is seen', () =>
  expect(cardText({ bankName: '工商银行', bankCardNo: '6222 0212 0200 0138 888' })).toBe('工商银行 **** 8888'))
