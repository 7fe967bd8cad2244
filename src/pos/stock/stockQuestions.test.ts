import { expect, test } from 'vitest'
import { playBackEnd } from '#test/backEnd'
import { state } from '@/store'
import { availableOf, Inventory_GetGeneralInventory } from './stockQuestions'

test('a set can be sold as often as its scarcest part allows, even if the service writes quantities as texts', async () => {
  state.posLogin = { organizationID: 3, stockID: 21 } as never
  const parts = ['10', '9'].map((invQty, at) => ({ skuId: 2 + at, soureSkuId: 1, invQty }))
  playBackEnd({ 'HubInvPhysicalManagement/QueryInvQty': parts })
  expect(availableOf(await Inventory_GetGeneralInventory([1]), 1)).toBe(9)
})
