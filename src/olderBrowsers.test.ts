import { expect, test } from 'vitest'

const list = [3, 10, 2]
const results = () => [
  [list.at(-1), list.at(3), 'abc'.at(-2), Object.hasOwn({ a: 1 }, 'a'), Object.hasOwn({}, 'toString')],
  [list.findLast((value) => value > 2), list.findLastIndex((value) => value > 2), list.findLastIndex(() => false)],
  [list.toReversed(), list.toSorted(), list.toSorted((one, other) => one - other), list.with(-1, 7), list],
  [list.toSpliced(1, 1, 8, 9), list.toSpliced(1)],
]

test('functions that an old browser lacks have the same results as those of today’s browsers', async () => {
  const expected = results()
  const arrayMethods = ['at', 'findLast', 'findLastIndex', 'toReversed', 'toSorted', 'toSpliced', 'with']
  for (const name of arrayMethods) Reflect.deleteProperty(Array.prototype, name)
  Reflect.deleteProperty(String.prototype, 'at')
  Reflect.deleteProperty(Object, 'hasOwn')
  await import('./olderBrowsers')
  expect(results()).toEqual(expected)
  expect(Object.keys(Array.prototype)).toEqual([])
})
