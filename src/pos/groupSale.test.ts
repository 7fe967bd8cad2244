import { afterEach, beforeEach, expect, test } from 'vitest'
import { state } from '@/store'
import { negotiatedDiscount } from './groupTerms'

beforeEach(() => void Object.assign(state, { currentSalesType: 8, groupPurchaseSalesData: { restrictTypeId: 1, grouponDiscount: 0.85, brandIds: [5] } }))
afterEach(() => void Object.assign(state, { currentSalesType: 4, groupPurchaseSalesData: null }))

test('a group has its discount on the brands that it has agreed on, in its own sale alone', () => {
  expect([negotiatedDiscount(5), negotiatedDiscount(6)]).toEqual([0.85, 1])
  state.currentSalesType = 4
  expect(negotiatedDiscount(5)).toBe(1)
})
