import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { groupPurchase } from '../../server/sandbox/bills/groupPurchase'
import { billsOf } from '../../server/sandbox/engine/bills'
import { stock } from '../../server/sandbox/engine/stock'
import { orders } from '../../server/sandbox/till/orders'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { closeBrowser, look, openDevice, phone, signIn, startServer, tap, typeCode } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

async function openList(kind = phone) {
  const page = await openDevice(kind)
  await signIn(page, shop.address, 'manager')
  await page.getByText('POS', { exact: true }).first().click()
  await page.getByText('1 号收银台').waitFor()
  await tap(page, '开始收银')
  await page.getByText('扫描商品开始收银').waitFor()
  await tap(page, '更多')
  await page.getByText('团购', { exact: true }).click()
  await page.getByText('求是小学').waitFor()
  return page
}
async function payInCash(page: Page) {
  await tap(page, '结算')
  await page.getByRole('button', { name: '现金' }).click()
  for (const digit of '900') await page.locator('.van-key', { hasText: new RegExp(`^${digit}$`) }).click()
  await page.locator('.number-pad').getByRole('button', { name: '确定' }).click()
  await tap(page, '完成收款')
  await page.locator('.last-sale').waitFor()
}

test("a school's group purchase is applied for, audited, and sold at its agreed prices", async () => {
  const { world } = shop.sandbox
  const [white, other] = catalogue(world).skus.filter(
    (sku) => sku.productId === 1001 && stock(world).qty(21, sku.skuId) > 4,
  )
  const page = await openList()
  await look(page, 'group-list')
  await tap(page, '新增')
  await page.getByRole('tab', { name: '明细约束' }).click()
  await page.getByLabel('客户').fill('人民路小学')
  await tap(page, '保存')
  await page.getByText('请填写品牌信息！').waitFor()
  await look(page, 'group-new')

  await page.getByRole('button', { name: /^品牌/ }).click()
  await page.getByRole('button', { name: '青禾' }).click()
  await look(page, 'group-brands')
  await tap(page, '确定')
  await page.getByPlaceholder('扫描或输入商品条码').fill(white.barcode)
  await page.keyboard.press('Enter')
  await page.locator('.line-product').waitFor()
  await tap(page, '选商品')
  await page.getByRole('tab', { name: '青禾' }).waitFor()
  await page.getByPlaceholder('商品名称、编码').fill(other.barcode)
  await page.keyboard.press('Enter')
  await page.getByText(other.barcode).waitFor()
  await look(page, 'group-goods')
  await tap(page, '规格数量')
  await page.getByRole('button', { name: other.colorName, exact: true }).click()
  await page.getByRole('button', { name: other.sizeName, exact: true }).click()
  await tap(page, '增加')
  await look(page, 'group-details')
  await page.getByRole('button', { name: /^加入/ }).click()
  await page.locator('.line-sku').nth(1).waitFor()
  await page.locator('.group-price').first().click()
  await page.getByLabel(/^折扣/).fill('0.8')
  await look(page, 'group-terms')
  await tap(page, '确定')
  await look(page, 'group-lines')

  await tap(page, '保存')
  await tap(page, '送审')
  await tap(page, '审核')
  await page.getByRole('button', { name: '开始销售' }).waitFor()
  await look(page, 'group-effective')
  const application = billsOf(world, groupPurchase).at(-1)!
  expect(application).toMatchObject({
    status: 4,
    customer: '人民路小学',
    shopId: 11,
    lines: [
      { skuId: white.skuId, qty: 1, discount: 0.8 },
      { skuId: other.skuId, qty: 2, discount: 1 },
    ],
  })

  await tap(page, '开始销售')
  await page.locator('.cart-sum', { hasText: '共 3 件' }).waitFor()
  await look(page, 'group-sale')
  await payInCash(page)
  const due = Math.round((white.retailPrice * 0.8 + other.retailPrice * 2) * 100) / 100
  expect(orders(world).at(-1)).toMatchObject({
    saleTypeId: 8,
    grouponReqId: application.id,
    detailList: [
      { skuId: white.skuId, qty: 1 },
      { skuId: other.skuId, qty: 2 },
    ],
  })
  expect(Number(orders(world).at(-1)!.payamount)).toBe(due)
})

test('a group purchase with an agreed discount has it on every scanned piece', async () => {
  const { world } = shop.sandbox
  const shirt = catalogue(world).skus.find((sku) => sku.productId === 1001 && stock(world).qty(21, sku.skuId) > 4)!
  const page = await openList()
  await page.getByText('求是小学').click()
  await tap(page, '开始销售')
  await page.getByText('放弃团购').waitFor()
  await typeCode(page, shirt.barcode)
  await page.locator('.cart-sum', { hasText: '共 1 件' }).waitFor()
  await look(page, 'group-discount')
  await payInCash(page)
  expect(Number(orders(world).at(-1)!.payamount)).toBe(Math.round(shirt.retailPrice * 85) / 100)
})
