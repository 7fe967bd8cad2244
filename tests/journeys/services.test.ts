import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { stock } from '../../server/sandbox/engine/stock'
import { balances } from '../../server/sandbox/memberSystem/cards'
import { offers } from '../../server/sandbox/memberSystem/exchanges'
import { openHolds } from '../../server/sandbox/memberSystem/holds'
import { members } from '../../server/sandbox/memberSystem/people'
import { recharges } from '../../server/sandbox/memberSystem/recharges'
import { trades } from '../../server/sandbox/till/gateway'
import { orders } from '../../server/sandbox/till/orders'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { beginSelling, closeBrowser, look, openDevice, phone, signIn, startServer, tap, typeCode } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

async function openTill(kind = phone) {
  const page = await openDevice(kind)
  await signIn(page, shop.address, 'manager')
  await beginSelling(page)
  return page
}
async function openService(page: Page, name: string) {
  await tap(page, '更多')
  await page.getByText(name, { exact: true }).click()
}
async function payByWallet(page: Page) {
  // After a refusal the wallet is still chosen.
  const wallet = page.getByRole('radio', { name: '支付宝' })
  if ((await wallet.getAttribute('aria-checked')) !== 'true') await wallet.click()
  await tap(page, '确认结账')
  await page.getByPlaceholder('扫描或输入顾客付款码').waitFor()
  await typeCode(page, '280000000000000001')
}
const waitsInCart = (page: Page) => page.locator('.cart-sum', { hasText: '共 1 件' }).waitFor()

test('a member tops up and gift cards are sold during an open sale, which one of the cards pays', async () => {
  const { world } = shop.sandbox
  const page = await openTill()
  const shirt = catalogue(world).skus.find((sku) => sku.productId === 1001 && stock(world).qty(21, sku.skuId) > 4)!
  await typeCode(page, shirt.barcode)
  await waitsInCart(page)

  await openService(page, '会员充值')
  await page.getByPlaceholder('会员卡号或手机号').fill('13900000002')
  await page.keyboard.press('Enter')
  await page.getByText('刘洋').waitFor()
  await page.getByRole('radio', { name: '500', exact: true }).click()
  await page.getByText('充 500 送 50').waitFor()
  await look(page, 'top-up')
  await tap(page, '充值 500 元')
  // The top-up is booked, but the response never arrives.
  await page.route('**/MemberRechargeManagement/Recharge*', async (route) => {
    await route.fetch()
    await route.abort()
  })
  await payByWallet(page)
  await page.getByText('CZ000001').waitFor()
  await look(page, 'top-up-records')
  expect(recharges(world)).toMatchObject([{ rechargeAmount: 500, presentAmount: 50, memberName: '刘洋' }])
  expect(trades(world)).toMatchObject([{ amount: 50_000, refunds: [] }])
  await tap(page, '返回')
  await tap(page, '返回')
  await waitsInCart(page)

  await openService(page, '礼品卡销售')
  await page.getByPlaceholder('扫描或输入礼品卡卡号').waitFor()
  await typeCode(page, 'XY000007')
  await page.getByText('XY000007').waitFor()
  await look(page, 'cards-one')
  await page.reload()
  await page.getByText('XY000007').waitFor()
  await tap(page, '查询礼品卡')
  await page.getByText('随心卡').waitFor()
  await look(page, 'cards-kinds')
  await page.getByText('随心卡').click()
  await page.getByText('SX000003').click()
  await page.getByLabel('面额').fill('300')
  await page.getByLabel('售价').fill('280')
  await look(page, 'cards-selection')
  await tap(page, '加入')
  await page.getByLabel('礼品卡销售').getByText('SX000003').waitFor()
  await look(page, 'cards-two')
  await tap(page, '收款')
  await look(page, 'cards-payment')
  await payByWallet(page)
  await waitsInCart(page)
  expect(balances(world).slice(-2)).toMatchObject([
    { code: 'XY000007', balance: 100 },
    { code: 'SX000003', balance: 300 },
  ])
  expect(trades(world)).toHaveLength(2)

  await tap(page, '结算')
  await page.getByRole('button', { name: '礼品卡' }).click()
  await typeCode(page, 'SX000003')
  await tap(page, '确定')
  await page.getByRole('button', { name: /^礼品卡.*\d/ }).waitFor()
  await tap(page, '完成收款')
  await page.locator('.last-sale').waitFor()
  expect(orders(world)[0]).toMatchObject({ mbCardCode: '', scPayList: [{ payTypeId: 11 }] })
})

test('points and money buy a voucher, and the money is refunded if the voucher is refused', async () => {
  const { world } = shop.sandbox
  const page = await openTill()
  await openService(page, '兑券中心')
  await page.getByRole('button', { name: /^会员/ }).click()
  await page.getByPlaceholder('请录入会员卡号或手机号').fill('13900000002')
  await tap(page, '确定')
  await page.getByText('刘洋').waitFor()
  const before = members(world)[1].integral
  await tap(page, '添加卡券')
  await page.getByText('满 100 减 20').click()
  await look(page, 'vouchers-offers')
  await tap(page, '确定（1）')
  await page.getByText('每月限兑：2').waitFor()
  await look(page, 'vouchers-chosen')
  await tap(page, '兑换')
  await page.getByText('购买数量').waitFor()
  await look(page, 'vouchers-payment')
  expect(openHolds(world)).toMatchObject([{ integral: 300 }])

  // The last coupon has just been given to another customer.
  const offer = offers(world).coupons[0]
  offer.qty = 0
  const paidBefore = trades(world).length
  await payByWallet(page)
  await page.getByText('满 100 减 20 库存不足').waitFor()
  await look(page, 'vouchers-refused')
  expect(trades(world)[paidBefore].refunds).toMatchObject([{ amount: 500 }])
  await tap(page, '确定')
  offer.qty = 5
  await payByWallet(page)
  await page.getByText('扫描商品开始收银').waitFor()
  expect(members(world)[1]).toMatchObject({ integral: before - 300 })
  expect(members(world)[1].coupons.at(-1)).toMatchObject({ couponCode: 'DH20002', couponName: '满 100 减 20' })
  expect([trades(world).length - paidBefore, openHolds(world).length]).toEqual([2, 0])

  // A new customer cancels, and the points are returned. The sale isn't assigned to this member.
  await openService(page, '兑券中心')
  await page.getByRole('button', { name: /^会员/ }).click()
  await page.getByPlaceholder('请录入会员卡号或手机号').fill('13712345678')
  await tap(page, '会员注册')
  await page.getByLabel('姓名').fill('林晓')
  await tap(page, '注册')
  await page.getByText('林晓').waitFor()
  await tap(page, '添加卡券')
  await page.getByText('周日到期的 10 元券').click()
  await tap(page, '确定（1）')
  await tap(page, '兑换')
  await page.getByText('购买数量').waitFor()
  expect(openHolds(world)).toHaveLength(1)
  await tap(page, '返回')
  await page.getByText('周日到期的 10 元券').waitFor()
  expect(openHolds(world)).toEqual([])
  await tap(page, '返回')
  await page.getByRole('button', { name: '卡号/手机号登入' }).waitFor()
})
