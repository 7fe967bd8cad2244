import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Page } from 'playwright-core'
import { stock } from '../../server/sandbox/engine/stock'
import { balances } from '../../server/sandbox/memberSystem/cards'
import { openHolds } from '../../server/sandbox/memberSystem/holds'
import { sentCode } from '../../server/sandbox/memberSystem/operations'
import { members } from '../../server/sandbox/memberSystem/people'
import { orders } from '../../server/sandbox/till/orders'
import { catalogue } from '../../server/sandbox/world/catalogue'
import {
  beginSelling,
  closeBrowser,
  look,
  openDevice,
  phone,
  signIn,
  startServer,
  tap,
  terminal,
  typeCode,
} from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

async function sell(page: Page, ...codes: string[]) {
  for (const code of codes) await typeCode(page, code)
}
async function openTill(kind = phone) {
  const page = await openDevice(kind)
  await signIn(page, shop.address, 'manager')
  await beginSelling(page)
  return page
}
const code = (productId: number) => {
  const { world } = shop.sandbox
  return catalogue(world).skus.find((sku) => sku.productId === productId && stock(world).qty(21, sku.skuId) > 4)!
    .barcode
}
const due = (page: Page, amount: string) => page.locator('.cart-sum > .money', { hasText: amount }).waitFor()
const mobile = '13712345678'

async function prove(page: Page) {
  await tap(page, '发送验证码')
  await page.getByText(/s后再试/).waitFor()
  await look(page, 'member-verify')
  await page.getByPlaceholder('请输入验证码').fill('0000')
  await page.locator('.sheet').getByRole('button', { name: '确定' }).click()
  await page.getByText('验证码不正确').waitFor()
  await page.getByPlaceholder('请输入验证码').fill(sentCode(shop.sandbox.world, mobile)!)
  await page.locator('.sheet').getByRole('button', { name: '确定' }).click()
}

test('a new member uses coupon and points once; the next one cancels, and pays from their account', async () => {
  const { world } = shop.sandbox
  const [shirt, cardigan] = [code(1001), code(1004)]

  const page = await openTill()
  await sell(page, shirt, shirt)
  await due(page, '258.00')

  await page.getByText('卡号/手机号登入').click()
  await page.getByPlaceholder('请录入会员卡号或手机号').fill(mobile)
  await tap(page, '确定')
  await page.getByText('没有找到该会员').waitFor()
  await look(page, 'member-search')
  await tap(page, '会员注册')
  await page.getByLabel('姓名').waitFor()
  await page.reload()
  await expect.poll(() => page.getByLabel('手机号').inputValue()).toBe(mobile)
  await page.getByLabel('手机号').fill('1371234')
  await page.getByLabel('姓名').fill('林晓')
  await tap(page, '注册')
  await page.getByText('手机号应为 11 位数字').waitFor()
  await page.getByLabel('手机号').fill(mobile)
  await tap(page, '女装')
  await look(page, 'member-registration')
  await tap(page, '注册')
  // 5 % off for a silver card.
  await due(page, '245.20')
  await page.getByText('林晓').waitFor()

  await sell(page, cardigan)
  await page.getByRole('button', { name: '开衫立减 70，不可用券' }).click()
  await page.getByText('共 3 件').waitFor()
  await page.getByRole('button', { name: '优惠', exact: true }).click()
  await page.getByText('满 100 减 20').click()
  await look(page, 'member-coupons')
  await page.getByRole('tab', { name: '积分' }).click()
  await page.getByLabel('使用积分').fill('500')
  await look(page, 'member-points')
  await tap(page, '确定')
  await prove(page)
  await page.getByText('1 张券 · 500 积分', { exact: true }).waitFor()
  expect(openHolds(world)).toMatchObject([{ integral: 500, couponCodes: ['YHQ4001'] }])

  await tap(page, '结算')
  await page.getByText(/不可用积分/).waitFor()
  await look(page, 'member-refused')
  await tap(page, '确定')
  await page.getByRole('button', { name: /促 开衫立减/ }).click()
  await tap(page, '取消活动')
  await page.waitForTimeout(500)
  await look(page, 'member-using')
  await tap(page, '结算')
  await page.getByText('-¥20.00').waitFor()
  await look(page, 'member-payment')
  await page.getByRole('button', { name: '现金' }).click()
  await page.locator('.number-pad').getByRole('button', { name: '确定' }).click()
  await tap(page, '完成收款')
  await page.locator('.last-sale').waitFor()
  const known = members(world).find((one) => one.mobile === mobile)!
  expect([known.integral, known.coupons.map(({ used }) => used), openHolds(world).length]).toEqual([500, [true], 0])
  expect(orders(world)[0]).toMatchObject({
    mbCardCode: known.cardCode,
    couponList: [{ couponCode: 'YHQ4001' }],
    extList: { dischargeIntegral: 500, exchangeRulesCode: 'JF01' },
  })

  // The next customer cancels the payment.
  await sell(page, shirt)
  await page.getByText('卡号/手机号登入').click()
  await page.getByPlaceholder('请录入会员卡号或手机号').fill('13900000002')
  await tap(page, '确定')
  await page.getByRole('button', { name: '优惠', exact: true }).click()
  await page.getByText('满 100 减 20').click()
  await tap(page, '确定')
  await page.getByRole('tab', { name: '密码验证' }).click()
  await page.getByPlaceholder('请会员输入密码').fill('123456')
  await page.locator('.sheet').getByRole('button', { name: '确定' }).click()
  await page.getByText('1 张券').waitFor()
  await tap(page, '结算')
  await tap(page, '不使用优惠')
  await page.locator('.due-now', { hasText: '122.60' }).waitFor()
  await expect.poll(() => openHolds(world).length).toBe(0)

  // Then pays a part from the account, and the rest in cash.
  await page.getByRole('button', { name: '会员储值' }).click()
  await page.locator('.sheet').getByText('余额').waitFor()
  await page.getByLabel('使用金额').fill('15')
  await look(page, 'member-account')
  await tap(page, '确定')
  await page.getByRole('button', { name: '现金' }).click()
  await page.locator('.number-pad').getByRole('button', { name: '确定' }).click()
  await tap(page, '完成收款')
  await page.locator('.last-sale').waitFor()
  expect(
    orders(world)
      .at(-1)!
      .scPayList.map(({ payTypeId, amount }) => [payTypeId, amount]),
  ).toEqual([
    [4, 15],
    [0, 107.6],
  ])
  expect(balances(world).find(({ code: account }) => account === 'VIP00002')).toMatchObject({ balance: 5 })
})

test("the till shows a member's wishes and tags, notes missing goods, and redeems a goods coupon", async () => {
  const { world } = shop.sandbox
  const page = await openTill(terminal)
  await page.getByText('卡号/手机号登入').click()
  await page.getByPlaceholder('请录入会员卡号或手机号').fill('13900000001')
  await tap(page, '确定')
  await page.getByText('有1个意向商品').waitFor()
  await look(page, 'member-wishes')
  await tap(page, '不再提醒')
  await page.getByText('有0个意向商品').waitFor()
  await tap(page, '关闭')
  await page.getByText('王芳').click()
  await page.getByText('VIP00001').waitFor()
  await look(page, 'member-page')
  await page.getByRole('button', { name: '标签' }).click()
  await tap(page, '偏爱深色')
  await tap(page, '删除 喜欢新品')
  await look(page, 'member-tags')
  await tap(page, '保存')
  await page.getByText('VIP00001').waitFor()
  expect(members(world)[0].tagIds).toEqual([4, 3])
  await page.getByRole('button', { name: '返回' }).click()

  await sell(page, code(1004))
  await page.getByRole('button', { name: '针织开衫 8 折' }).click()
  await page.getByText('共 1 件').waitFor()
  await tap(page, '更多')
  await tap(page, '缺货登记')
  await page.getByLabel('缺货登记备注').last().fill('要 L 码')
  await look(page, 'member-remark')
  await tap(page, '确定')
  await page.getByText('已登记').waitFor()
  await page.getByText('扫描商品开始收银').waitFor()

  await tap(page, '更多')
  await look(page, 'member-more')
  await tap(page, '兑换券')
  await page.getByText('请先录入兑换券').click()
  await page.getByPlaceholder('扫描或输入兑换券号').fill('YHQ1001')
  await tap(page, '确定')
  await page.getByText('YHQ1001 不是兑换券').waitFor()
  await page.getByPlaceholder('扫描或输入兑换券号').fill('YHQ1007')
  await tap(page, '确定')
  // The coupon has loaded the member's card, and with it the member's reservations.
  await page.getByText('有1个意向商品').waitFor()
  await tap(page, '关闭')
  await page.getByText('兑换券 · YHQ1007').waitFor()
  await sell(page, code(1004))
  await page.getByText('针织开衫 不在兑换券的商品范围内').waitFor()
  await sell(page, code(1001))
  await due(page, '9.90')
  await look(page, 'member-exchange')
  await tap(page, '结算')
  await page.getByText('1 个条码没有计入').last().waitFor()
  await tap(page, '继续结算')
  await page.getByRole('button', { name: '现金' }).click()
  await page.locator('.number-pad').getByRole('button', { name: '确定' }).click()
  await tap(page, '完成收款')
  await page.locator('.last-sale').waitFor()
  expect(members(world)[0].coupons.find(({ couponCode }) => couponCode === 'YHQ1007')?.used).toBe(true)
})
