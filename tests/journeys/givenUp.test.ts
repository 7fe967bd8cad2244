import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { stock } from '../../server/sandbox/engine/stock'
import { members } from '../../server/sandbox/memberSystem/people'
import { holds } from '../../server/sandbox/till/holds'
import { orders } from '../../server/sandbox/till/orders'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { beginSelling, closeBrowser, look, openDevice, phone, signIn, startServer, tap, typeCode } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

const due = (page: Page, amount: string) => page.locator('.cart-sum > .money', { hasText: amount }).waitFor()
const toPay = (page: Page, amount: string) => page.locator('.due-now', { hasText: amount }).waitFor()
const code = (productId: number) => {
  const { world } = shop.sandbox
  return catalogue(world).skus.find((sku) => sku.productId === productId && stock(world).qty(21, sku.skuId) > 4)!
    .barcode
}

async function openTill() {
  const page = await openDevice(phone)
  await signIn(page, shop.address, 'manager')
  await beginSelling(page)
  return page
}
async function joins(page: Page, mobile: string) {
  await page.getByText('卡号/手机号登入').click()
  await page.getByPlaceholder('请录入会员卡号或手机号').fill(mobile)
  await tap(page, '确定')
}
async function chooseCoupon(page: Page, name: string) {
  await page.getByRole('button', { name: '优惠', exact: true }).click()
  await page.getByText(name).first().click()
  await tap(page, '确定')
  await page.getByRole('tab', { name: '密码验证' }).click()
  await page.getByPlaceholder('请会员输入密码').fill('123456')
  await page.locator('.sheet').getByRole('button', { name: '确定' }).click()
  await page.getByText('1 张券').waitFor()
}
async function payCash(page: Page) {
  await page.getByRole('button', { name: '现金' }).click()
  await page.locator('.number-pad').getByRole('button', { name: '确定' }).click()
  await tap(page, '完成收款')
  await page.locator('.last-sale').waitFor()
}

test('a cancelled gift card restores promotion and coupon, and an emptied held order stays on hold', async () => {
  const { world } = shop.sandbox
  const page = await openTill()
  await typeCode(page, code(1004))
  await page.getByRole('button', { name: '针织开衫 8 折' }).click()
  await due(page, '207.20')
  await joins(page, '13900000002')
  await chooseCoupon(page, '满 100 减 20')
  await tap(page, '结算')
  await toPay(page, '176.88')
  await page.getByRole('button', { name: '礼品卡' }).click()
  await page.getByPlaceholder('录入礼品卡号').fill('LPK1004')
  await tap(page, '查询')
  await tap(page, '确定')
  await page.getByText('正价礼品卡').waitFor()
  await toPay(page, '259.00')
  await page.locator('.sheet').getByRole('button', { name: '取消' }).click()
  await look(page, 'card-given-up')
  await tap(page, '重新使用')
  await toPay(page, '176.88')
  await look(page, 'coupon-again')
  await page.locator('.sheet').getByRole('button', { name: '关闭' }).click()
  await payCash(page)
  expect(members(world)[1].coupons[0].used).toBe(true)

  // The customer cancels the order that was taken from hold. It must stay on hold, and not be deleted by the next customer's sale.
  const [waiting] = holds(world)
  await page.getByText('取单').click()
  await page.getByText(waiting.billCode).click()
  const lines = page.locator('.cart-line')
  await expect.poll(() => lines.count()).toBe(waiting.detailList.length)
  while (await lines.count()) {
    await lines.first().getByRole('button', { name: /^改价/ }).click()
    await page.getByRole('dialog').getByRole('button', { name: '删除' }).click()
    await page.waitForTimeout(200)
  }
  await page.getByText('取单').waitFor()
  await typeCode(page, code(1001))
  await page.getByText('共 1 件').waitFor()
  await tap(page, '结算')
  await payCash(page)
  expect([holds(world), orders(world).at(-1)!.id === waiting.id]).toEqual([[waiting], false])
})

test('exchanging a shirt keeps its discount, and returning it restores the customer’s coupon', async () => {
  const { world } = shop.sandbox
  const page = await openTill()
  const shirt = code(1001)
  await typeCode(page, shirt)
  await joins(page, '13900000001')
  await tap(page, '不再提醒')
  await page.getByText('有0个意向商品').waitFor()
  await tap(page, '关闭')
  await chooseCoupon(page, '九折券')
  await tap(page, '结算')
  await payCash(page)
  const sold = orders(world).at(-1)!
  const coupon = () => members(world)[0].coupons.find(({ couponCode }) => couponCode === 'YHQ1004')!
  expect(coupon().used).toBe(true)

  const takeBack = async (billCode: string) => {
    await tap(page, '更多')
    await page.getByText('订单查询').click()
    await page.locator('.order-card', { hasText: billCode }).click()
    await page.locator('.sold-tick').last().click()
    await tap(page, '退换货')
    await page.locator('.cart-sum').waitFor()
  }
  await takeBack(sold.billCode)
  await typeCode(page, shirt)
  await expect.poll(() => page.locator('.cart-line').count()).toBe(2)
  await due(page, '0.00')
  await look(page, 'exchange-with-discount')
  await tap(page, '结算')
  await tap(page, '完成收款')
  await page.locator('.last-sale').waitFor()
  expect(coupon().used).toBe(true)

  await takeBack(orders(world).at(-1)!.billCode)
  await tap(page, '结算')
  await tap(page, '完成退款')
  await page.getByRole('heading', { name: '退款成功' }).waitFor()
  expect(coupon().used).toBe(false)
})

test('a shirt that a coupon has paid for is changed for another size', async () => {
  const { world } = shop.sandbox
  const page = await openTill()
  const [one, other] = catalogue(world).skus.filter(
    (sku) => sku.productId === 1001 && stock(world).qty(21, sku.skuId) > 1,
  )
  await typeCode(page, one.barcode)
  await joins(page, '13900000001')
  await chooseCoupon(page, '满 100 减 20')
  await tap(page, '结算')
  await payCash(page)
  const { billCode } = orders(world).at(-1)!
  await tap(page, '更多')
  await page.getByText('订单查询').click()
  await page.locator('.order-card', { hasText: billCode }).click()
  await page.getByRole('switch', { name: '只换同款尺码' }).click()
  await page.locator('.sold-tick').last().click()
  await tap(page, '退换货')
  await page.locator('.cart-sum').waitFor()
  await typeCode(page, other.barcode)
  await expect.poll(() => page.locator('.cart-line').count()).toBe(2)
  await tap(page, '结算')
  await tap(page, '完成收款')
  await page.locator('.last-sale').waitFor()
  expect(orders(world).at(-1)).toMatchObject({ saleTypeId: 19, couponList: [{ couponCode: 'YHQ1001' }] })
})

test('a second window says that the till is open in the first, even on a page above the cart', async () => {
  const page = await openTill()
  await joins(page, '13900000002')
  await page.getByText('刘洋').click()
  await page.getByText('会员信息').waitFor()
  const [copy] = await Promise.all([page.waitForEvent('popup'), page.evaluate(() => void window.open(location.href))])
  await copy.getByText('收银台已在另一个窗口打开').waitFor()
})
