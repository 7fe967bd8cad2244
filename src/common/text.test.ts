import { expect, test } from 'vitest'
import { getCookie } from './browserCheck'
import { mobileEncryption, nameEncryption } from './maskHelpers'
import { formatText, replacePattern, toUpperCase } from './text'

test.each([
  ['{0} of {1}', [3, 5], '3 of 5'],
  ['{0}{0}', ['x'], 'xx'],
  ['{0} {1}', ['a'], 'a {1}'],
  ['{name}: {qty}', [{ name: 'A', qty: 0 }], 'A: 0'],
  ['{0}', [1.1 - 0.8], '0.3'],
  ['{0} {1}', ['{1}', '$&'], '{1} $&'],
  ['{0} {0|piece|pieces} in {1} {1|box|boxes}', [1, '12'], '1 piece in 12 boxes'],
  ['{0|Mon|Tue|Wed} to {1|Mon|Tue|Wed}', [1, '3'], 'Mon to Wed'],
  ['{0} {constructor} {length}', [], '{0} {constructor} {length}'],
])('the text %s is filled with the values %o', (text, values, result) =>
  expect(formatText(text, ...values)).toBe(result),
)

test('replacePattern replaces a pattern in every line of a text', () => {
  expect(replacePattern('a1\na2', '^a', 'b')).toBe('b1\nb2')
  expect(replacePattern('1.2.3', /\./, '')).toBe('123')
})

test('only the first character becomes upper case', () => {
  expect(['skuId', ''].map(toUpperCase)).toEqual(['SkuId', undefined])
})

test('masks phone numbers and names', () => {
  const mobiles = ['13800138000', '138001380001', null]
  expect(mobiles.map((mobile) => mobileEncryption(mobile, '*', '-'))).toEqual(['138****8000', '-', '-'])
  const names = ['王', '王明', '欧阳小明', '']
  expect(names.map((name) => nameEncryption(name, '*', '-'))).toEqual(['王*', '王*', '欧*明', '-'])
})

test('finds a cookie by its whole name', () => {
  expect([getCookie('id', 'uid=1; id=a=b'), getCookie('i', 'uid=1; id=2')]).toEqual(['a=b', undefined])
})
