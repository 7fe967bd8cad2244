import { expect, test } from 'vitest'
import { rowWith } from './answer'

const shops = [{ code: 'S10' }, { code: 's1 ' }, { code: 'S100' }]
test.each([
  ['the equal one, however it is written', shops, 'S1', shops[1]],
  ['none, where only others are found', shops, 'S', undefined],
  ['the first, where rows don’t say which they are', [{ name: '一店' }, { name: '二店' }], 'S1', { name: '一店' }],
  ['none, where nothing is found', null, 'S1', undefined],
])('the row of a code is %s', (_case, items, code, expected) => {
  expect(rowWith<{ code?: string; name?: string }>({ items }, 'code', code)).toEqual(expected)
})
