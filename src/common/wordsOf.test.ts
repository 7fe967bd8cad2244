import { expect, test } from 'vitest'
import { wordsOf } from './wordsOf'

test('long names break between words', () => {
  const names = ['收货确认(业务)', '零售分析（省区经理）', '调拨出库单', '前后仓设置', 'Sales order (business)', '收银']
  expect(names.map((name) => wordsOf(name).join('|'))).toEqual([
    '收货|确认|(业务)',
    '零售|分析|（省区|经理）',
    '调拨|出库单',
    '前后仓|设置',
    'Sales |order |(business)',
    '收银',
  ])
})
