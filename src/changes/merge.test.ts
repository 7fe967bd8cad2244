import { expect, test } from 'vitest'
import { rebaseChanges, merge } from './merge'

const place = (shopId: number, id = 0) => ({ id, employeeId: id && 7, shopId })
const file = (fileUrl: string, id = 0) => ({ id, fileUrl })
test.each([
  [
    'what was left alone is as others have made it',
    { name: 'a', phone: '1' },
    { name: 'b', phone: '1' },
    { name: 'a', phone: '2', status: 1 },
    { name: 'b', phone: '2', status: 1 },
  ],
  [
    'what each has added to a list of values, or taken off it, holds',
    { roles: [1, 5] },
    { roles: [1, 5, 3] },
    { roles: [1, 4] },
    { roles: [1, 4, 3] },
  ],
  [
    'two people add a file each, and one is taken off',
    { files: [file('a', 1), file('b', 2)] },
    { files: [file('a', 1), file('c')] },
    { files: [file('a', 1), file('b', 2), file('d', 4)] },
    { files: [file('a', 1), file('d', 4), file('c')] },
  ],
  [
    'a file that was saved without an answer is not there twice',
    { files: [] },
    { files: [file('c')] },
    { files: [file('c', 5)] },
    { files: [file('c', 5)] },
  ],
  [
    'so is a shop, which is known by its id alone',
    { shops: [place(1, 1)] },
    { shops: [place(1, 1), place(2), place(3)] },
    { shops: [place(1, 1), place(2, 5)] },
    { shops: [place(1, 1), place(2, 5), place(3)] },
  ],
  [
    'two people add a picture each to goods without colours',
    { colours: [{ specValueId: 0, pictures: [] }] },
    { colours: [{ specValueId: 0, pictures: [{ pictureUrl: 'a' }] }] },
    { colours: [{ specValueId: 0, pictures: [{ pictureUrl: 'b' }] }] },
    { colours: [{ specValueId: 0, pictures: [{ pictureUrl: 'b' }, { pictureUrl: 'a' }] }] },
  ],
  [
    'a row that somebody else took off stays off',
    { rows: [{ id: 1, qty: 1 }] },
    { rows: [{ id: 1, qty: 2 }] },
    { rows: [] },
    { rows: [] },
  ],
  ['a value is emptied', { remark: 'x' }, { remark: '' }, { remark: 'y' }, { remark: '' }],
])('changes that two users make to one record are merged (%s)', (_case, base, mine, now, result) =>
  expect(merge<object>(base, mine, now).record).toEqual(result),
)

test("rows added in a save without an answer keep the user's later changes and deletions", () => {
  const sent = {
    name: 'b',
    rows: [
      { id: 1, qty: 1 },
      { id: 0, qty: 2 },
      { id: 0, qty: 3 },
    ],
  }
  const now = {
    name: 'b',
    rows: [
      { id: 1, qty: 1 },
      { id: 8, qty: 2 },
      { id: 9, qty: 3 },
    ],
  }
  const mine = {
    name: 'c',
    rows: [
      { id: 1, qty: 1 },
      { id: 0, qty: 5 },
    ],
  }
  const { shown, typed } = rebaseChanges({ name: 'a', rows: [{ id: 1, qty: 1 }] }, sent, mine, now)
  expect(merge(shown, typed, now)).toEqual({
    record: {
      name: 'c',
      rows: [
        { id: 1, qty: 1 },
        { id: 8, qty: 5 },
      ],
    },
    conflicts: [],
  })
})

test.each([
  [
    'an area goes with its names',
    ['id', 'city'],
    { id: 1, city: '杭州' },
    { id: 2, city: '宁波' },
    { id: 3, city: '上海' },
  ],
  [
    'a month’s target goes with its days',
    ['target', 'days'],
    { target: 9, days: [{ id: 1, qty: 9 }] },
    { target: 6, days: [{ id: 1, qty: 6 }] },
    { target: 9, days: [{ id: 1, qty: 5 }] },
  ],
])('%s, and the user chooses when both have changed them', (_case, fields, base, mine, now) => {
  expect(merge<object>(base, mine, now, [fields])).toEqual({ record: mine, conflicts: [fields] })
  expect(merge<object>(base, mine, now, [fields], fields).record).toEqual(now)
})
