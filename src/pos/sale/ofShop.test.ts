import { expect, test } from 'vitest'
import { state } from '@/store'
import { storage } from '#test/storage'
import { hasLeftOpen, ofShop } from './ofShop'

test('what one counter has left open, the next one of the shop looks after, also from before shops kept it', () => {
  storage.set('writeOffs:5', ['of an earlier version'])
  state.posLogin = { shopID: 11, counterId: 5 }
  ofShop('writeOffs:').set([...(ofShop('writeOffs:').get() ?? []), 'new'])
  state.posLogin = { shopID: 11, counterId: 6 }
  expect(ofShop('writeOffs:').get()).toEqual(['of an earlier version', 'new'])
  expect([11, 12].map(hasLeftOpen)).toEqual([true, false])
})
