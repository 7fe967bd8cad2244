import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Page } from 'playwright-core'
import { stock } from '../../server/sandbox/engine/stock'
import { sentCode } from '../../server/sandbox/memberSystem/operations'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { closeBrowser, look, openDevice, phone, signIn, startServer, tap, typeCode } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

async function sell(page: Page, ...codes: string[]) {
  for (const code of codes) {
    await typeCode(page, code)
    await page.waitForTimeout(320)
  }
}

test('a customer becomes a member, pays her price, and uses what she has', async () => {
  const { world } = shop.sandbox
  const plain = catalogue(world).skus.filter((sku) => sku.status && !sku.uniqueMgt && !sku.lotMgt && !sku.isCombine && !sku.serviceProductEnabled && stock(world).qty(21, sku.skuId) > 4 && sku.retailPrice < 400 && sku.productId !== 1005)
  const [shirt, scarf] = plain

  const page = await openDevice(phone)
  await signIn(page, shop.address, 'manager')
  await page.getByText('POS', { exact: true }).first().click()
  await page.getByText('1 号收银台').waitFor()
  await tap(page, '开始收银')
  await page.getByText('扫描商品开始收银').waitFor()
  await sell(page, shirt.barcode, scarf.barcode)
  await page.getByText('共 2 件').waitFor()
  await page.getByText('卡号/手机号登入').click()
  await page.getByPlaceholder('请录入会员卡号或手机号').fill('13900000001')
  await look(page, 'member-search')
  await tap(page, '确定')
  await page.getByText('王芳').waitFor()
  await look(page, 'member-joined')
  const price = (amount: number) => Math.round(amount * 8.8) / 10
  expect(await page.locator('.cart-sum > .money').innerText()).toContain((price(shirt.retailPrice) + price(scarf.retailPrice)).toFixed(2))
  await page.getByRole('button', { name: '优惠', exact: true }).click()
  await page.getByText('满 100 减 20').click()
  await look(page, 'member-coupons')
  await page.getByRole('tab', { name: '积分' }).click()
  await page.getByLabel('使用积分').fill('500')
  await look(page, 'member-points')
  await tap(page, '确定')
  await tap(page, '发送验证码')
  await page.getByText(/s后再试/).waitFor()
  await look(page, 'member-verify')
  await page.getByPlaceholder('请输入验证码').fill(sentCode(world, '13900000001')!)
  await page.locator('.sheet').getByRole('button', { name: '确定' }).click()
  await page.getByText('1 张券 · 500 积分').waitFor()
  await look(page, 'member-using')
  await tap(page, '结算')
  await page.getByRole('button', { name: '现金' }).waitFor()
  await look(page, 'member-payment')
}, 120_000)
