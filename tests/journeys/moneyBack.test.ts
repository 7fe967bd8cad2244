import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { balances } from '../../server/sandbox/memberSystem/cards'
import { fanCoupons } from '../../server/sandbox/memberSystem/outsideCoupons'
import { orders } from '../../server/sandbox/till/orders'
import { beginSelling, closeBrowser, look, openDevice, phone, signIn, startServer, tap, typeCode } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer({ sandbox: { passwordKey: '5f'.repeat(32), pastSales: true } })))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

/** Returns one piece of an order, or all of it. */
async function takeBack(page: Page, billCode: string, one: boolean) {
  await tap(page, '更多')
  await page.getByText('订单查询').click()
  await page.locator('.order-card').first().waitFor()
  await page.getByRole('searchbox').fill(billCode)
  await page.getByRole('searchbox').press('Enter')
  await page.locator('.order-card', { hasText: billCode }).click()
  await page.locator('.sold-lines').waitFor()
  for (const tick of (await page.locator('.sold-tick').all()).slice(0, one ? 1 : undefined)) await tick.click()
  const fewer = page.getByLabel('减少')
  if (one) while ((await fewer.isVisible()) && (await fewer.isEnabled())) await fewer.click()
  await tap(page, '退换货')
  await page.locator('.cart-sum').waitFor()
}

test('a refund is exactly what was paid, without change or rounding, to the same card and coupon', async () => {
  const { world } = shop.sandbox
  const page = await openDevice(phone)
  await signIn(page, shop.address, 'manager')
  await beginSelling(page)
  const paid = (amounts: (string | number)[][]) =>
    expect(
      orders(world)
        .at(-1)!
        .scPayList.map(({ paymentName, amount }) => [paymentName, amount]),
    ).toEqual(amounts)

  const withChange = orders(world)
    .filter(
      ({ counterID, scPayList: [payment] }) =>
        counterID === 111 && payment.paymentName === '现金' && Number(payment.changeBaseCurrency) > 0,
    )
    .at(-1)!
  await takeBack(page, withChange.billCode, true)
  await tap(page, '结算')
  await page.getByText('退回现金').waitFor()
  await look(page, 'back-change')
  await tap(page, '完成退款')
  await page.getByRole('heading', { name: '退款成功' }).waitFor()
  paid([['现金', -withChange.detailList[0].payPrice]])
  await tap(page, '确定')

  const cents = orders(world).find(({ remark }) => remark === '抹零')!
  await takeBack(page, cents.billCode, false)
  await tap(page, '结算')
  await page.getByText('抹零，不退').waitFor()
  await look(page, 'back-cents')
  await tap(page, '完成退款')
  await page.getByRole('heading', { name: '退款成功' }).waitFor()
  const [{ amount }, { amount: erased }] = cents.scPayList
  paid([
    ['现金', -amount],
    ['抹零', -erased],
  ])
  // The cashier's page below also shows the amount.
  await page.getByText(Number(amount).toFixed(2)).filter({ visible: true }).waitFor()
  await tap(page, '确定')

  const byCard = orders(world).find(({ remark }) => remark === '礼品卡')!
  const card = balances(world).find(({ code }) => code === 'LPK1001')!
  const before = card.balance
  await takeBack(page, byCard.billCode, true)
  await tap(page, '结算')
  await page.getByText('退回礼品卡').waitFor()
  await tap(page, '完成退款')
  await page.getByRole('heading', { name: '退款成功' }).waitFor()
  expect(card.balance).toBe(before + byCard.detailList[0].payPrice)
  await tap(page, '确定')

  // An anonymous coupon is used for the payment, but its system's response is lost. The coupon can be used again when the
  // goods are returned.
  await page.route('**/WriteOffFanCoupons*', async (route) => {
    await route.fetch()
    await route.abort()
  })
  const coupon = fanCoupons(world).find(({ couponCode }) => couponCode === 'FS1001')!
  await typeCode(page, String(byCard.detailList[0].barCode ?? byCard.detailList[0].barcode))
  await page.locator('.cart-sum', { hasText: '共 1 件' }).waitFor()
  await tap(page, '结算')
  await page.getByRole('button', { name: '粉丝优惠券' }).click()
  await page.getByPlaceholder('扫描或输入优惠券号').fill(coupon.couponCode)
  await tap(page, '确定')
  await page.waitForTimeout(700)
  await look(page, 'fan-coupon')
  await page.getByText('粉丝 20 元券').waitFor()
  await page.getByRole('button', { name: '现金' }).click()
  await page.locator('.number-pad').getByRole('button', { name: '确定' }).click()
  await tap(page, '完成收款')
  await page.locator('.last-sale').waitFor()
  await expect.poll(() => coupon.used).toBe(true)
  await takeBack(page, orders(world).at(-1)!.billCode, false)
  await tap(page, '结算')
  await tap(page, '完成退款')
  await page.getByRole('heading', { name: '退款成功' }).waitFor()
  await look(page, 'back-coupon')
  await expect.poll(() => coupon.used).toBe(false)
})
