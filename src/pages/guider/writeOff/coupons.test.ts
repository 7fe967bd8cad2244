import { afterEach, expect, test, vi } from 'vitest'
import { openPage, storeUser } from '#test/openPage'
import { storage } from '#test/storage'
import '@/writeOff/DetailsFrame.vue'
import './CouponsPage.vue'
import { choosePlace, place } from './coupons'
import './MemberCouponsPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => {
  page?.close()
  vi.useRealTimers()
})

const coupon = { code: 0, resultInfo: { couponCode: 'Q1', couponName: '满减', status: 0 } }
const shop = (shopId: number, shopId_ShopName: string) => ({ shopId, shopId_ShopName })

const folder = '/pages/guider/promotionalCodeVerification'
const service = (method: string) => `GuiderV2MemberService/${method}`
const open = async (address: string) =>
  void (page = await openPage(`${folder}/${address}`, {
    user: storeUser,
    storage: {
      Authorization: 'W',
      guiderMess: { employeeId: 1002, employeeOuId: 5, shopIdList: [11, 12] },
      CurrentShop: { id: 11, name: '人民路店' },
      ouId: 3,
    },
    replies: {
      'GuiderV2Login/GetModulesTree': [{ moduleCode: 'guider_promotionalCodeVerification' }],
      'GuiderV2Login/GetParaByCode': null,
      'GuiderV2Login/GetShops': [shop(11, '人民路店'), shop(12, '解放路店')],
      [service('GetCouponCodeInfo')]: coupon,
      [service('GetAllCounponUseByMemberId')]: { code: 0, resultInfo: [coupon.resultInfo] },
      [service('UseCoupon')]: { code: 0 },
    },
  }))

test('a coupon is written off in the guide’s present shop, which the question names', async () => {
  await open('promotionalCodeVerification')
  storage.set('CurrentShop', { id: 12, name: '解放路店' })
  await page.stack.open(`${folder}/couponDetail?code=Q1`)
  await page.settle()
  await page.tap('确认核销')
  expect(page.text()).toContain('在 解放路店 核销')
  expect(page.text()).toContain('收银台要用的券，不要在这里核销')
  await page.tap('确认')
  expect(page.sent(service('UseCoupon'))).toEqual([{ shopId: 12, ouId: 3, couponCode: 'Q1' }])
})

test('the shop chosen for write-offs counts until the user works for another shop', async () => {
  await open('promotionalCodeVerification')
  choosePlace(12)
  expect(place()).toEqual({ shopId: 12, ouId: 3 })
  storage.set('CurrentShop', { id: 13, name: '湖滨店' })
  // The shop in which the user works now isn't one of this guide's, so the first one is used, with the guide's own
  // organisation.
  expect(place()).toEqual({ shopId: 11, ouId: 5 })
})

test('a write-off that the guide didn’t wait for appears in the list of coupons once it is done', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  await open('writeoffCoupon?inputValue=139')
  let answer = () => {}
  page.replies[service('UseCoupon')] = () => new Promise((resolve) => (answer = () => resolve({ code: 0 })))
  await page.tap('满减', '确认核销', '确认')
  await vi.advanceTimersByTimeAsync(5000)
  await page.tap('不再等待', '我知道了')
  await page.stack.back()
  await page.settle()
  expect(page.text()).toContain('未使用')
  page.replies[service('GetAllCounponUseByMemberId')] = { code: 0, resultInfo: [{ ...coupon.resultInfo, status: 1 }] }
  answer()
  await vi.waitFor(() => expect(page.text()).toContain('已核销'))
})
