import { expect, test } from 'vitest'
import { rptBody } from './rpt'
import { storage } from '#test/storage'

test("conditions of any kind travel as texts, those of a shop's own staff name its warehouse, and the record stays as it was", () => {
  const query = {
    apiCode: 'x',
    queryCondition: { ids: [3, 7], none: [], number: 1, isOn: true, open: undefined, stock_id: [99] },
    skipCount: 0,
    maxResultCount: 20,
  }
  const before = structuredClone(query)
  storage.set('platformType', 2)
  storage.set('CurrentShop', { id: 11, name: '人民路店', code: 'S11', stockId: 21 })
  expect(rptBody(query, { stock: ['stock_id'] })).toEqual({
    ...query,
    queryCondition: { ids: '3,7', none: '', number: '1', isOn: 'true', open: '', stock_id: '21' },
  })
  expect(query).toEqual(before)
})
