import { expect, test } from 'vitest'
import { pageAddress, parseAddress } from './address'

test.each([
  ['/pages/a/b', 'pages/a/b', {}],
  ['../../../pages/a/b?id=77&&ouId=3', 'pages/a/b', { id: '77', ouId: '3' }],
  ['pages/web?link=https://x.com/r?op=1&v=a=b', 'pages/web', { link: 'https://x.com/r?op=1', v: 'a=b' }],
])('an address is split into its route and its parameters: %s', (address, route, raw) => {
  const parsed = parseAddress(address)
  expect([parsed.route, parsed.query.raw]).toEqual([route, raw])
})

test('a page reads the parameters as they were passed, decoded once', () => {
  const { query } = parseAddress(pageAddress('pages/a', { name: '50%&白', bill: { id: 1 }, gone: undefined, on: true }))
  expect(query.text('name')).toBe('50%&白')
  expect(query.json('bill')).toEqual({ id: 1 })
  expect([query.has('gone'), query.flag('on'), query.number('gone')]).toEqual([false, true, NaN])
  expect(['shop=11', 'shop=S11', 'shop=', ''].map((text) => parseAddress(`pages/a?${text}`).query.id('shop'))).toEqual([
    11, -1, 0, 0,
  ])
})

test('a broken escape sequence is left as it is', () => {
  expect(parseAddress('p?rate=50%').query.text('rate')).toBe('50%')
})
