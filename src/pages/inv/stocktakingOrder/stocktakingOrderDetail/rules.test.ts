import { expect, test } from 'vitest'
import { lineOf, newHeader, type CountedLine } from '../order'
import { record, type Counted } from './recording'
import { append, overwrite, pageBody, type SubmissionRequest } from './submissionPages'

const place = { header: { brandId: '', categoryId: '' } as const, locationCode: '', groupId: 1 }
const line = (fields: object) => lineOf({ skuId: 1, batchNo: '', firstQty: 3, invQty: 5, productUniqueCode: '', ...fields } as never)
const goods = (fields: object) => ({ skuId: 1, qty: 2, ...fields }) as Counted

test.each<[string, Counted[], CountedLine[], object[]]>([
  ['they join the line without a batch', [goods({}), goods({})], [line({ batchNo: 'B1' }), line({})], [{ set: { firstQty: 7, firstDiffQty: 2 }, where: { batchNo: '' } }]],
  ['beside a batch they are a line of their own', [goods({ invQty: '5' })], [line({ batchNo: 'B1' })], [{ add: { firstQty: 2, invQty: 5, firstDiffQty: -3, batchNo: '' } }]],
  ['books that don\'t know them leave no difference', [goods({ invQty: 'x' })], [], [{ add: { firstQty: 2, invQty: null, firstDiffQty: null } }]],
  [
    'a piece that was counted by its code counts once', [goods({ productUniqueCode: ['U1', 'U2'] })], [line({ productUniqueCode: 'U1' })],
    [{ set: { firstQty: 4, productUniqueCode: ['U1', 'U2'] } }],
  ],
])('goods are added to the count: %s', (_case, counted, known, changes) => {
  expect(record(counted, known, place).changes).toMatchObject(changes)
})

test('pieces known by their codes are added as codes, and the others as a number', () => {
  const request: SubmissionRequest = { header: { ...newHeader(), id: 7 }, submitType: append, sign: 1, zones: [], userName: '', device: 'D1' }
  const lines = [line({ firstQty: 3, productUniqueCode: 'U1,U2,U3' }), line({ skuId: 2, firstQty: 5, productUniqueCode: 'U4' }), line({ skuId: 3 })]
  const quantities = (submitType: typeof append | typeof overwrite) => {
    const { dtlCreateDtoList, uniqueCreateList } = pageBody({ ...request, submitType }, lines, 1, 1)
    return [dtlCreateDtoList.map(({ firstQty }) => firstQty), uniqueCreateList.length]
  }
  expect([quantities(append), quantities(overwrite)]).toEqual([[[0, 4, 3], 4], [[3, 5, 3], 4]])
})
