import { expect, test } from 'vitest'
import { layOver } from './layOver'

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
  ['a list of values is one answer', { natures: [1] }, { natures: [2, 3] }, { natures: [1, 4] }, { natures: [2, 3] }],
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
])('%s', (_case, base, mine, now, result) => expect(layOver<object>(base, mine, now)).toEqual(result))
