import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Page } from 'playwright-core'
import { stock } from '../../server/sandbox/engine/stock'
import { balances } from '../../server/sandbox/memberSystem/cards'
import { openHolds } from '../../server/sandbox/memberSystem/holds'
import { fanCoupons, vouchers } from '../../server/sandbox/memberSystem/outsideCoupons'
import { members } from '../../server/sandbox/memberSystem/people'
import { orders } from '../../server/sandbox/till/orders'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { beginSelling, closeBrowser, look, openDevice, phone, signIn, startServer, tap, typeCode } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

const cardigan = () => {
  const { world } = shop.sandbox
  return catalogue(world).skus.find((sku) => sku.productId === 1004 && stock(world).qty(21, sku.skuId) > 4)!
}
const total = (page: Page, amount: number) =>
  page.locator('.cart-sum > .money', { hasText: amount.toFixed(2) }).waitFor()
const due = (page: Page, amount: number) => page.locator('.due-now', { hasText: amount.toFixed(2) }).waitFor()
const used = (rows: { couponCode: string; used?: boolean }[]) =>
  rows.filter((row) => row.used).map(({ couponCode }) => couponCode)

async function sellCardigan(page: Page, promotion: string) {
  await typeCode(page, cardigan().barcode)
  await page.getByRole('button', { name: promotion }).click()
  await page.getByText('共 1 件').waitFor()
}
async function choose(page: Page, ...coupons: string[]) {
  await page
    .getByRole('button', { name: /^优惠|张券/ })
    .first()
    .click()
  for (const coupon of coupons) await page.getByText(coupon, { exact: true }).click()
  await tap(page, '确定')
}
async function bringFanCoupon(page: Page, code: string) {
  await page.getByRole('button', { name: '粉丝优惠券' }).click()
  await page.getByPlaceholder('扫描或输入优惠券号').fill(code)
  await tap(page, '确定')
}
async function payCash(page: Page) {
  await page.getByRole('button', { name: '现金' }).click()
  await page.locator('.number-pad').getByRole('button', { name: '确定' }).click()
  await tap(page, '完成收款')
  await page.locator('.last-sale').waitFor()
}

test('coupons, vouchers and cards work together with a promotion, and the amounts agree to the cent', async () => {
  const { world } = shop.sandbox
  const page = await openDevice(phone)
  await signIn(page, shop.address, 'manager')
  await beginSelling(page)

  await page.getByText('卡号/手机号登入').click()
  await page.getByPlaceholder('请录入会员卡号或手机号').fill('13900000001')
  await tap(page, '确定')
  await tap(page, '关闭')
  await sellCardigan(page, '针织开衫 8 折')
  await total(page, 182.32)
  await choose(page, '九折券')
  await page.getByRole('tab', { name: '密码验证' }).click()
  await page.getByPlaceholder('请会员输入密码').fill('123456')
  await page.locator('.sheet').getByRole('button', { name: '确定' }).click()
  await total(page, 164.09)
  await look(page, 'benefits-on-top')
  await choose(page, '正价九折券')
  await page.locator('.dialog').getByRole('button', { name: '确定' }).click()
  await total(page, 205.11)
  await look(page, 'benefits-regular')

  await tap(page, '结算')
  await page.getByRole('button', { name: '商场券' }).click()
  await page.getByPlaceholder('请录入或扫描商场券').fill('SC1001')
  await tap(page, '查询')
  await page.getByText('券号：SC1001').waitFor()
  await tap(page, '确认')
  await due(page, 155.11)
  await bringFanCoupon(page, 'FS1001')
  await due(page, 135.11)
  await look(page, 'benefits-paying')

  // A voucher for regular prices cancels the other discounts, and the member's coupon can be used again.
  await page.getByRole('button', { name: '商场券' }).click()
  await page.getByPlaceholder('请录入或扫描商场券').fill('SC1003')
  await tap(page, '查询')
  await page.getByText('券号：SC1003').waitFor()
  await tap(page, '确认')
  await page.locator('.dialog').getByRole('button', { name: '确定' }).click()
  await due(page, 137.9)
  await expect.poll(() => openHolds(world)).toEqual([])
  await page.getByRole('button', { name: '商场券' }).click()
  await page.getByRole('checkbox').first().click()
  await tap(page, '确认')
  await tap(page, '重新使用')
  await due(page, 135.11)

  // A card for regular prices is looked up, but not used.
  await page.getByRole('button', { name: '礼品卡' }).click()
  await page.getByPlaceholder('录入礼品卡号').fill('LPK1004')
  await tap(page, '查询')
  await page.locator('.dialog').getByRole('button', { name: '确定' }).click()
  await page.locator('.sheet', { hasText: '189.00' }).waitFor()
  await look(page, 'benefits-card')
  await expect.poll(() => openHolds(world)).toEqual([])
  await page.locator('.sheet').getByRole('button', { name: '取消' }).click()
  await tap(page, '重新使用')
  await due(page, 135.11)
  await page.locator('.sheet').getByRole('button', { name: '关闭' }).click()
  await look(page, 'benefits-again')
  await payCash(page)
  const [first] = orders(world)
  expect(first.scPayList.map(({ payTypeId, amount }) => [payTypeId, amount])).toEqual([
    [8, 20],
    [9, 50],
    [0, 135.11],
  ])
  expect([Number(first.payamount), first.detailList[0].activiteId]).toEqual([205.11, 0])
  const [customer] = members(world)
  await expect
    .poll(() => [used(customer.coupons), used(fanCoupons(world)), used(vouchers(world))])
    .toEqual([['YHQ1009'], ['FS1001'], ['SC1001']])
  expect([openHolds(world), balances(world).find(({ code }) => code === 'LPK1004')!.balance]).toEqual([[], 200])

  // With a promotion that allows no coupons, the till says so before any payment.
  await sellCardigan(page, '开衫立减 70，不可用券')
  await total(page, 189)
  await tap(page, '结算')
  await bringFanCoupon(page, 'FS1004')
  await page.getByText('不能与这些商品的活动同用').waitFor()
  await page.getByPlaceholder('扫描或输入优惠券号').fill('FS1002')
  await tap(page, '确定')
  await page.locator('.dialog').getByRole('button', { name: '确定' }).click()
  await due(page, 229)
  await look(page, 'benefits-fan-regular')
  await tap(page, '不使用优惠')
  await due(page, 189)
  await page.getByRole('button', { name: '商场券' }).click()
  await page.getByPlaceholder('请录入或扫描商场券').fill('SC1002')
  await tap(page, '查询')
  await tap(page, '确认')
  await page.getByText(/不可用券:商场 10 元券/).waitFor()
  await look(page, 'benefits-barred')
  await page.getByRole('button', { name: '返回' }).click()
  await page.getByRole('button', { name: '返回' }).click()
  await page.getByRole('button', { name: /促 开衫立减/ }).click()
  await page.getByText('针织开衫 8 折').click()
  await total(page, 207.2)
  await tap(page, '结算')
  await bringFanCoupon(page, 'FS1004')
  await due(page, 186.48)
  await look(page, 'benefits-fan-discount')
  await payCash(page)
  const [second] = orders(world).filter((order) => order !== first)
  expect([Number(second.payamount), second.couponList]).toMatchObject([186.48, [{ couponCode: 'FS1004' }]])
  await expect.poll(() => used(fanCoupons(world))).toEqual(['FS1001', 'FS1004'])
})
