import { expect, test } from 'vitest'
import { smallToBig } from './capitals'

test.each([
  [123.45, '壹佰贰拾叁元肆角伍分'],
  [101, '壹佰零壹元整'],
  [10000, '壹万元整'],
  [100000000, '壹亿元整'],
  [100001000, '壹亿零壹仟元整'],
  [1000000010000, '壹兆零壹万元整'],
  ['20.00', '贰拾元整'],
  [5.5, '伍元伍角'],
  [0.05, '伍分'],
  [0, '零元整'],
  [0.001, '零元整'],
  [-5.5, '负伍元伍角'],
  ['', ''],
  [1e16, ''],
])('the amount %s is written as %s', (amount, words) => expect(smallToBig(amount)).toBe(words))
