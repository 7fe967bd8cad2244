import { expect, test } from 'vitest'
import './RegistrationPage.vue'
import { noConnection, type Sent } from '#test/openPage'
import { answers, gold } from '#test/member'
import { enter, open, page, shows } from '#test/memberAtTill'
import { member } from '@/pos/members'

test.each([
  ['another number registers another customer', 'mobile', '13900000002', ['13900000001', '13900000002']],
  ['the same number registers nobody twice', 'mobile', '13900000001', ['13900000001']],
  ['a reset form without a phone field registers another', 'input', '13900000002', ['13900000001', '13900000002']],
])('if a new member is registered but could not join the sale, %s', async (_case, tag, mobile, registered) => {
  const mobiles: string[] = []
  await open({
    'pos/GetRegisterConfig': answers({ member_BASIC_DTOS: [{ name: 'Mobile', title: '手机号', tag }] }),
    'pos/RegisterByConfig': ({ fields }: Sent) => {
      const [{ value }] = fields.items as { value: string }[]
      mobiles.push(value)
      return answers({ ...gold, cardCode: `VIP${value}`, mobile: value })
    },
  })
  await enter('6901')
  await shows('共 1 件')
  await page.stack.open('/pages/mobilePOS/memberRegistration/memberRegistration')
  await shows('重置')
  const priced = page.replies['AreaVipPriceProject/RedisAreaVipPrice']
  page.replies['AreaVipPriceProject/RedisAreaVipPrice'] = noConnection()
  await page.type('手机号', '13900000001')
  await page.tap('注册')
  await shows('网络')
  page.replies['AreaVipPriceProject/RedisAreaVipPrice'] = priced
  await page.tap('重置', '清空')
  await page.type('手机号', mobile)
  await page.tap('注册')
  await shows('共 1 件')
  expect([member()?.cardCode, mobiles]).toEqual([`VIP${mobile}`, registered])
})
