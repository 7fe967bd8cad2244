import { expect, test } from 'vitest'
import { rptBody } from './rpt'
import { storage } from '#test/storage'

test("report conditions are sent as texts, with a store user's warehouse, and the query itself isn't changed", () => {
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
