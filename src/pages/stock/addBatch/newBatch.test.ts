import { expect, test } from 'vitest'
import type { SelectBatch } from '@/bills/questions'
import { expiryOf, faultOf, isSameBatch } from './newBatch'

test.each([
  ['2024-02-28', 2, '2024/03/01'],
  ['2026-12-31', 0, '2026/12/31'],
  ['2026-01-31', 365, '2027/01/31'],
  ['', 30, ''],
])('goods made on %s that keep for %i days expire on %s', (made, days, expiry) =>
  expect(expiryOf(made, days)).toBe(expiry),
)

test.each([
  [{ ouId: 0 }, '请先选择业务组织'],
  [{ batchNo: '' }, '请填写批次'],
  [{ validityMgt: true }, '商品已开启有效期管理，请填写生产日期！'],
  [{}, undefined],
])('a new batch with %o is checked, and its fault is: %s', (fields, fault) =>
  expect(faultOf({ ouId: 3, batchNo: 'B1', productionDate: '', ...fields } as SelectBatch, (_key, text) => text)).toBe(
    fault,
  ),
)

test.each([
  // A timestamp from a service, and the day that was typed.
  ['2026-09-01T00:00:00', '2026-09-01', 1, true],
  ['2026-09-01T00:00:00', '', 1, true],
  ['2026-09-02T00:00:00', '2026-09-01', 1, false],
  ['2026-09-01T00:00:00', '2026-09-01', 0, false],
])(
  'a batch made on %s is the same as a typed one with the day %j and status %i: %s',
  (made, productionDate, status, isSame) =>
    expect(isSameBatch({ productionDate: made, status: 1 }, { productionDate, status })).toBe(isSame),
)
