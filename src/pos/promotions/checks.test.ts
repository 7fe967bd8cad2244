import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { state } from '@/store'
import { newSale, sale } from '../sale/state'
import { playBackEnd } from '../../../tests/support/backEnd'
import { changeCart } from '../cart/cart'
import { newLine } from '../cart/newLine'
import { order, type CartLine } from '../sale/sale'
import { activityBenefitFault, addOnFault, flashSaleFault, jointGiftFault, sameSizeFault } from './checks'
import { addOnsLeft } from '../goods/addOns'

const t = (_key: string, text: string, ...values: unknown[]) =>
  text.replace(/\{(\d)\}/g, (_gap, at) => String(values[at]))
const line = (seq: number, change: Partial<CartLine>) =>
  ({
    ...newLine({ productId: 1, skuId: seq, productName: `货${seq}`, retailPrice: 100 }),
    seq,
    payamount: 100,
    ...change,
  }) as CartLine
const carries = (activiteId: number, activityName: string) => ({
  activiteId,
  activiteTypeId: 1,
  activityName,
  matchRule: true,
})
const put = (...lines: CartLine[]) => changeCart(() => lines)
const play = (name: string, reply: unknown) => playBackEnd({ [name]: reply })

beforeEach(
  () =>
    void [
      Object.assign(sale, newSale()),
      Object.assign(state, {
        posLogin: { organizationID: 3, shopID: 11 },
        parameterPreservation: {},
        organizationParameter: {},
      }),
    ],
)
afterEach(() => vi.unstubAllGlobals())

test('promotions that exclude points or coupons are named, and only checked when these are used', async () => {
  put(line(1, { ...carries(5, '八折'), activiteId1: 9, activiteTypeId1: 2, activityName1: '满减' }), line(2, {}))
  const backEnd = play('SalesPromotion/CheckActCounpon', [
    { actName: '八折', isIntegralAmount: false, isCoupon: false, couponInfo: [{ couponName: '券A' }] },
    { actName: '满减', isIntegralAmount: true, isCoupon: true },
  ])
  expect(await activityBenefitFault(t)).toBeUndefined()
  sale.membershipCoupon = [{ couponId: 7, couponName: '券A' }] as never
  sale.integralUse = { payNum: '100' } as never
  expect(await activityBenefitFault(t)).toBe("活动：'八折',不可用积分。活动：'八折'不可用券:券A,")
  expect(backEnd.sent('SalesPromotion/CheckActCounpon')).toEqual([
    {
      couponInfos: [{ couponTypeId: 1, couponId: 7, couponName: '券A' }],
      dischargeIntegralAmount: 100,
      checkActInfoDto: [
        { acitIds: 5, actName: '八折', actTypeId: 1 },
        { acitIds: 9, actName: '满减', actTypeId: 2 },
      ],
    },
  ])
})

test('the stock of a flash sale is checked for each SKU, with gifts counted separately', async () => {
  const flash = { ...carries(6, '秒杀'), seckillEnabled: true, skuId: 1 }
  put(
    line(1, { ...flash, saleTypeID: 2 }),
    line(2, { ...flash, qty: 2 }),
    line(3, { ...flash, qty: 3 }),
    line(4, carries(6, '秒杀')),
  )
  const backEnd = play('SalesPromotion/GetActivityCanInvQty', [{ skuName: '货2', activityName: '秒杀' }])
  expect(await flashSaleFault(t)).toBe('货2使用的活动‘秒杀’库存不足，请选择其他活动')
  expect(backEnd.requests[0].body).toMatchObject([
    { skuId: 1, productType: 1, skuQty: 5 },
    { skuId: 1, productType: 2, skuQty: 1 },
  ])
})

test("an exchange for another size names the promotions that the new size can't keep", async () => {
  put(line(1, carries(5, '八折')))
  const backEnd = play('SalesPromotion/CheckSameSizeInActivity', [
    { skuName: '货1', activityName: '八折', activityName1: '满减', matchRule: true, matchRule1: true },
    { skuName: '货2', activityName: '八折', matchRule: true, matchRule1: false },
  ])
  expect(await sameSizeFault(t)).toBeUndefined()
  expect(backEnd.requests).toHaveLength(0)
  sale.currentSalesType = 19
  expect(await sameSizeFault(t)).toBe('货1不可使用活动八折和满减,货2不可使用活动八折,')
})

test('a chosen joint gift is checked before the order, unless the returned order had one', async () => {
  const backEnd = play('McJointGiftActManagement/ActivityVerify', { code: 1, message: '活动已结束' })
  expect(await jointGiftFault()).toBeUndefined()
  Object.assign(order(), { activityId: 70, activityName: '停车券' })
  expect(await jointGiftFault()).toBe('活动已结束')
  expect(backEnd.sent('McJointGiftActManagement/ActivityVerify')[0]).toMatchObject({
    memberInfo: null,
    couponInfos: [],
    dischargeIntegralAmount: 0,
    checkActInfoDto: { acitId: 70, actName: '停车券' },
  })
  sale.returnGoodsDatas = { mcJointGiftActId: 70 } as never
  expect(await jointGiftFault()).toBeUndefined()
})

test('an add-on only counts while the cart has enough of its main goods', () => {
  const main = line(1, { ...carries(5, '换购'), swapProductQty: 1 })
  const socks = [2, 3].map((seq) => line(seq, { ...carries(5, '换购'), saleTypeID: 2, payamount: 10 }))
  put(main, socks[0])
  expect(addOnsLeft({ activityId: 5, activityTypeId: 1, activityCode: '', activityName: '换购' })).toBe(0)
  put(main, ...socks)
  expect([order().qty, addOnFault(t)]).toEqual([2, '换购条件未满足：货3。请删除，或改为正常销售'])
  changeCart((lines) => lines.map((one) => (one.seq === 1 ? { ...one, qty: 2, swapProductQty: 2 } : one)))
  expect([order().qty, addOnFault(t)]).toEqual([4, undefined])
})
