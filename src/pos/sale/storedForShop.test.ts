import { expect, test } from 'vitest'
import { state } from '@/store'
import { storage } from '#test/storage'
import { hasUnfinishedWork, storedForShop } from './storedForShop'

test('a device sees the unfinished work of its shop at every counter, even from earlier versions', () => {
  storage.set('writeOffs:5', ['of an earlier version'])
  state.posLogin = { shopID: 11, counterId: 5 }
  storedForShop('writeOffs:').set([...(storedForShop('writeOffs:').get() ?? []), 'new'])
  state.posLogin = { shopID: 11, counterId: 6 }
  expect(storedForShop('writeOffs:').get()).toEqual(['of an earlier version', 'new'])
  expect([11, 12].map(hasUnfinishedWork)).toEqual([true, false])
})
