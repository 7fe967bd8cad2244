import { expect, test } from 'vitest'
import { createServer } from '../../app'
import { signIn } from '../testing'

test('a new group purchase can be saved again and again', async () => {
  const office = await signIn(createServer({}), 'office')
  const whole = (customer: string) => ({
    sdGrouponReq: { ouId: 3, shopId: 11, customer, restrictTypeId: 1, grouponAmount: 900, grouponDiscount: 0.9 },
    sdGrouponReqDtls: [],
    sdGrouponReqBrand: [{ brandId: 1 }],
  })
  const id = await office('retail:SdGrouponReq/Creates', whole('合唱团'))
  for (const customer of ['西湖合唱团', '求是小学']) {
    await office(`retail:SdGrouponReq/Updates/${id}`, whole(customer))
    expect(await office('retail:SdGrouponReq/Gets', { id })).toMatchObject({ customer })
  }
})
