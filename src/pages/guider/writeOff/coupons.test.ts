import { afterEach, expect, test } from 'vitest'
import { openPage, storeUser } from '#test/openPage'
import { storage } from '#test/storage'
import '@/writeOff/DetailsFrame.vue'
import './CouponsPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page?.close())

const coupon = { code: 0, resultInfo: { couponCode: 'Q1', couponName: '满减', status: 0 } }
const shop = (shopId: number, shopId_ShopName: string) => ({ shopId, shopId_ShopName })

test('a coupon is written off where the guide stands by now, and the question names the shop', async () => {
  page = await openPage('/pages/guider/promotionalCodeVerification/promotionalCodeVerification', {
    user: storeUser,
    storage: {
      Authorization: 'W',
      guiderMess: { employeeId: 1002, employeeOuId: 3, shopIdList: [11, 12] },
      CurrentShop: { id: 11, name: '人民路店' },
      ouId: 3,
    },
    replies: {
      'GuiderV2Login/GetModulesTree': [{ moduleCode: 'guider_promotionalCodeVerification' }],
      'GuiderV2Login/GetParaByCode': null,
      'GuiderV2Login/GetShops': [shop(11, '人民路店'), shop(12, '解放路店')],
      'GuiderV2MemberService/GetCouponCodeInfo': coupon,
      'GuiderV2MemberService/UseCoupon': { code: 0 },
    },
  })
  storage.set('CurrentShop', { id: 12, name: '解放路店' })
  await page.stack.open('/pages/guider/promotionalCodeVerification/couponDetail?code=Q1')
  await page.settle()
  await page.tap('确认核销')
  expect(page.text()).toContain('在 解放路店 核销')
  await page.tap('确认')
  expect(page.sent('GuiderV2MemberService/UseCoupon')).toEqual([{ shopId: 12, ouId: 3, couponCode: 'Q1' }])
})
