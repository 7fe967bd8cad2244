import { expect, test } from 'vitest'
import type { SelectBatch } from '@/bills'
import { expiryOf, faultOf } from './newBatch'

test.each([
  ['2024-02-28', 2, '2024/03/01'],
  ['2026-12-31', 0, '2026/12/31'],
  ['2026-01-31', 365, '2027/01/31'],
  ['', 30, ''],
])('goods made on %s for %i days are good until %s', (made, days, expiry) => expect(expiryOf(made, days)).toBe(expiry))

test.each([
  [{ ouId: 0 }, '请先选择业务组织'],
  [{ batchNo: '' }, '请填写批次'],
  [{ validityMgt: true }, '商品已开启有效期管理，请填写生产日期！'],
  [{}, undefined],
])('%o: %s', (fields, fault) =>
  expect(faultOf({ ouId: 3, batchNo: 'B1', productionDate: '', ...fields } as SelectBatch, (_key, text) => text)).toBe(
    fault,
  ),
)
