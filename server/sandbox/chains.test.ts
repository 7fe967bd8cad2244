import { expect, test } from 'vitest'
import { createServer } from '../app'
import { signIn } from './testing'

test("the sandbox's large chain has over 250 shops, and a product with 30 sizes", async () => {
  const ask = await signIn(createServer({ sandbox: { chain: 'a large chain' } }), 'office')
  const shops = await ask('basicdata:ShopManagement/GetAllForSelect', { SkipCount: 0, MaxResultCount: 100 })
  expect([shops.items.length, shops.totalCount > 250]).toEqual([100, true])
  const sizes = await ask('basicdata:SkuManagement/GetProductDetail', { ProductCode: 'KS900', MaxResultCount: 99 })
  expect(sizes.items).toHaveLength(30)
})

test('a service with other field names sends each field under only one name, on every level', async () => {
  const ask = await signIn(createServer({ sandbox: { chain: 'other names' } }), 'manager')
  const [held] = (await ask('retail:SdPosCacheorder/QuestCacheOrder', { shopId: 11 })).items
  expect([held.memberName, 'mbName' in held]).toEqual(['王女士', false])
  const { detailList } = await ask('retail:SdPosCacheorder/Get', { id: held.id })
  expect(detailList[0]).toHaveProperty('skuID')
  expect(detailList[0]).not.toHaveProperty('skuId')
})
