import { afterEach, expect, test, vi } from 'vitest'
import { createServer } from '../../app'
import { signIn } from '../testing'

afterEach(() => void vi.useRealTimers())

test('an approved new customer gets the properties and shops of the application', async () => {
  const office = await signIn(createServer({}), 'office')
  const { id } = await office('st:CustReqMagager/Create', {
    ...{ ouId: 3, customerName: '云帆服饰', customerClassid: 2, opAreaId: 11, adAreaId: 330106, currencyId: 1 },
    custReqPropertys: [{ id: 0, propertyId: 9401, propertyValueCode: 'V2', propertyValueName: '街边' }],
    custReqShops: [{ id: 0, shopId: 12, shopName: '滨江店' }],
  })
  await office('st:CustReqMagager/Send', { id })
  vi.setSystemTime(Date.now() + 121_000)
  const { items } = await office('basicdata:ContactCustomerManagement/GetCustomerPage', { serachKey: '云帆' })
  const customerId = items[0].id
  const detail = await office('basicdata:ContactCustomerManagement/GetContactDetail', { id: customerId })
  expect(detail.contactProperty).toMatchObject([{ propertyId: 9401, propertyValueName: '街边' }])
  const shops = await office('basicdata:ShopManagement/GetAllForSelect', { customerSupplierId: customerId })
  expect(shops.items.map((shop: { id: number }) => shop.id)).toEqual([12])
})
