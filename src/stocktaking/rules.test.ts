import { expect, test } from 'vitest'
import { addGoods, type Counted } from './counts/recording'
import type { SentLine } from './counts/submissionCopy'
import { lineOf, newHeader, type CountedLine } from './order'
import { append, overwrite, pageBody, type SubmissionRequest } from './submission/submissionPages'
import { colleaguesPieces, notCounted, vanishedPieces } from './submission/submittedLines'

const place = { header: { brandId: '', categoryId: '' } as const, locationCode: '', groupId: 1 }
const line = (fields: object) =>
  lineOf({ skuId: 1, batchNo: '', firstQty: 3, invQty: 5, productUniqueCode: '', ...fields } as never)
const goods = (fields: object) => ({ skuId: 1, qty: 2, ...fields }) as Counted

test.each<[string, Counted[], CountedLine[], object[]]>([
  [
    'they join the line without a batch',
    [goods({}), goods({})],
    [line({ batchNo: 'B1' }), line({})],
    [{ set: { firstQty: 7, firstDiffQty: 2 }, where: { batchNo: '' } }],
  ],
  [
    'beside a batch they are a line of their own',
    [goods({ invQty: '5' })],
    [line({ batchNo: 'B1' })],
    [{ add: { firstQty: 2, invQty: 5, firstDiffQty: -3, batchNo: '' } }],
  ],
  [
    "books that don't know them leave no difference",
    [goods({ invQty: 'x' })],
    [],
    [{ add: { firstQty: 2, invQty: null, firstDiffQty: null } }],
  ],
  ['their difference has no rounding error', [goods({ qty: 1, invQty: 0.7 })], [], [{ add: { firstDiffQty: 0.3 } }]],
  [
    'a piece that was counted by its code counts once',
    [goods({ productUniqueCode: ['U1', 'U2'] })],
    [line({ productUniqueCode: 'U1' })],
    [{ set: { firstQty: 4, productUniqueCode: ['U1', 'U2'] } }],
  ],
  [
    'pieces that could be known by their codes, but were typed, are corrected by hand',
    [goods({ uniqueMgt: true }), goods({ uniqueMgt: true, skuId: 2 })],
    [line({ uniqueMgt: 'true', firstQty: 0 })],
    [{ set: { firstQty: 2, uniqueMgt: false } }, { add: { firstQty: 2, uniqueMgt: false } }],
  ],
])('goods are added to the count: %s', (_case, counted, known, changes) => {
  expect(addGoods(counted, known, place).changes).toMatchObject(changes)
})

test('pieces known by their codes are added as codes, and the others as a number', () => {
  const request: SubmissionRequest = {
    header: { ...newHeader(), id: 7 },
    submitType: append,
    sign: 1,
    zones: [],
    userName: '',
    device: 'D1',
  }
  const kept = (fields: object) =>
    ({ batchNo: '', firstQty: 3, productUniqueCode: '', taken: 0, takenCodes: '', ...fields }) as SentLine
  const lines = [
    kept({ skuId: 1, productUniqueCode: 'U1,U2,U3' }),
    kept({ skuId: 2, firstQty: 5, productUniqueCode: 'U4' }),
    kept({ skuId: 3 }),
    // Some pieces of this line were submitted before.
    kept({ skuId: 4, firstQty: 5, taken: 2, productUniqueCode: 'U5,U6', takenCodes: 'U5' }),
    kept({ skuId: 5, firstQty: 1, taken: 4 }),
  ]
  const quantities = (submitType: typeof append | typeof overwrite) => {
    const { dtlCreateDtoList, uniqueCreateList } = pageBody({ ...request, submitType }, lines, 1, 1)
    return [dtlCreateDtoList.map(({ firstQty }) => firstQty), uniqueCreateList.length]
  }
  expect([quantities(append), quantities(overwrite)]).toEqual([
    [[0, 4, 3, 2, 0], 5],
    [[3, 5, 3, 5, 1], 6],
  ])
})

test('only goods that are in the books and were counted nowhere are reported as not counted', () => {
  const of = (skuId: number, firstQty: number, invQty: number, batchNo = '') => ({ skuId, firstQty, invQty, batchNo })
  expect(notCounted([of(1, 0, 5), of(1, 2, 5), of(2, 0, 4), of(2, 3, 3, 'B1'), of(3, 0, -2), of(4, 0, 7)])).toEqual({
    lines: 2,
    pieces: 11,
  })
})

test("submitted pieces above this device's own are colleagues', and missing ones have vanished", () => {
  const of = (skuId: number, firstQty: number, locationCode = '') => ({ skuId, firstQty, locationCode })
  const own = new Map([
    [1, 3],
    [2, 0],
    [3, 0.3],
  ])
  const [oneBatch, another] = [of(3, 0.1), of(3, 0.2)]
  expect(colleaguesPieces([of(1, 5), of(2, 4), of(2, 9, 'A-D2'), oneBatch, another, of(8, 6)], own)).toEqual({
    skus: 2,
    pieces: 6,
  })
  expect(vanishedPieces([of(1, 1), of(1, 1, 'A-D2'), of(2, 4)], own)).toEqual({ skus: 2, pieces: 2.3 })
})
