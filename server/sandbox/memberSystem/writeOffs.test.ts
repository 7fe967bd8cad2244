import { expect, test } from 'vitest'
import { createServer } from '../../app'
import { signIn } from '../testing'

const server = createServer({})
async function member(token: string, name: string, body: object) {
  const reply = await server.app.request(`/memberSystem/pos/${name}`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
  })
  return reply.json()
}

test('a coupon can be redeemed only once, and not while a till holds it', async () => {
  const ask = await signIn(server, 'manager')
  const hold = (code: string) =>
    member(ask.token, 'OccupyIntegralAndCoupon', {
      memberCardCodeOrMobile: 'VIP00001',
      occupyIntegral: 0,
      couponCodes: [code],
    })
  const coupon = (couponCode: string) => ({ ouid: 3, shopid: 11, couponCode, sourceTag: 1 })
  expect(await ask('crm:CrmCouponUsage/UseCoupon', coupon('YHQ1001'))).toMatchObject({ code: 0 })
  expect(await ask('crm:CrmCouponUsage/GetCoupon', coupon('YHQ1001'))).toMatchObject({
    code: 0,
    msg: '优惠券 YHQ1001 已核销',
    resultInfo: { status: 1, name: '人民路店' },
  })
  expect((await hold('YHQ1001')).resultInfo).toMatchObject({ isSuccess: false })
  expect((await hold('YHQ1002')).resultInfo).toMatchObject({ isSuccess: true })
  expect(await ask('crm:CrmCouponUsage/UseCoupon', coupon('YHQ1002'))).toMatchObject({
    code: -1,
    msg: '优惠券 YHQ1002 正在收银台使用',
  })
  expect(await ask('crm:CrmCouponUsage/UseCoupon', { ...coupon('YHQ1004'), shopid: 12 })).toMatchObject({
    refused: '您没有这家店铺的权限',
  })
})

test("a code to redeem is shown only to a till that names one of the chain's cashiers", async () => {
  const asked = async (identity: object) => {
    const headers = { Authorization: Buffer.from(JSON.stringify(identity)).toString('base64') }
    const reply = await server.app.request(
      '/ewms/api/services/app/GuiderV2MemberService/GetCheckLuckDetail?activeType=2&luckCode=BM1001',
      { headers },
    )
    return (await reply.json()).result?.code
  }
  const cashier = { groupId: 1, ouId: 3, userId: 'E1002', employeeId: 1002, employeeOuId: 3 }
  expect([
    await asked(cashier),
    await asked({ ...cashier, userId: 'E1003' }),
    await asked({ ...cashier, employeeOuId: 4 }),
    await asked({}),
  ]).toEqual([0, undefined, undefined, undefined])
})
