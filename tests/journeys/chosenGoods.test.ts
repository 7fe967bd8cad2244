import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { stock } from '../../server/sandbox/engine/stock'
import { orders } from '../../server/sandbox/till/orders'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { goods } from '../../server/sandbox/world/goods'
import { beginSelling, closeBrowser, look, openDevice, signIn, startServer, tablet, tap, typeCode } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

const stockId = 21
const pieces = (page: Page, count: number) => page.getByText(`共 ${count} 件`).first().waitFor()
/** The page beside the cart. */
const beside = (page: Page) => page.locator('.split-detail')
const add = (page: Page) => beside(page).getByRole('button', { name: /^加入/ }).click()

test('one sale has a package with a markup, creams of two batches, a ring with a unique code and a gift', async () => {
  const { world } = shop.sandbox
  const { skus } = catalogue(world)
  const ofProduct = (productId: number) => skus.find((sku) => sku.productId === productId)!
  // Leaves two pieces of the batch that expires first.
  const cream = ofProduct(1026)
  stock(world).apply([{ stockId, skuId: cream.skuId, batchNo: '20260315', qty: -4, codes: [] }])

  const page = await openDevice(tablet)
  await signIn(page, shop.address, 'manager')
  await beginSelling(page)

  await page.getByRole('tab', { name: '套餐' }).click()
  await page.getByText('通勤两件套').click()
  await add(page)
  await page.getByText('上装任选一件：还没有选好').waitFor()
  for (const [product, ...specs] of [
    ['亚麻衬衫', '浅绿', 'L'],
    ['直筒西裤', '黑', '30'],
  ]) {
    await beside(page).getByRole('button', { name: product }).first().click()
    for (const spec of specs) await page.locator('.sheet').getByRole('button', { name: spec, exact: true }).click()
    await tap(page, '确认')
  }
  await look(page, 'chosen-package')
  await add(page)
  await pieces(page, 2)

  await page.getByRole('tab', { name: '分类' }).click()
  await page.getByPlaceholder('商品名称、编码').fill('护手霜')
  await page.keyboard.press('Enter')
  await page.getByText('护手霜礼盒').click()
  await beside(page).getByLabel('数量').last().fill('3')
  await add(page)
  await pieces(page, 5)
  await page.getByRole('button', { name: '批次 20260315' }).waitFor()
  await page.getByRole('button', { name: '批次 20260901' }).waitFor()

  const ring = goods(world).uniqueCodes.find(
    (code) => code.stockId === stockId && code.skuId === ofProduct(1023).skuId,
  )!
  await typeCode(page, ofProduct(1023).barcode)
  await page.getByText('当前商品已启用唯一码管理，请扫描唯一码录入').first().waitFor()
  await typeCode(page, ring.productUniqueCode)
  await pieces(page, 6)

  await typeCode(page, skus.find((sku) => sku.productId === 1002 && stock(world).qty(stockId, sku.skuId) > 0)!.barcode)
  await pieces(page, 7)
  await page.getByRole('button', { name: '赠品 0/2' }).click()
  await beside(page)
    .getByRole('group', { name: /^帆布购物袋/ })
    .getByRole('button', { name: '增加' })
    .click()
  await beside(page).getByText('已选 1 件').waitFor()
  await look(page, 'chosen-gift')
  await tap(page, '确定')
  await page.getByRole('button', { name: '赠品 1/2' }).waitFor()
  await pieces(page, 8)
  await look(page, 'chosen-cart')

  // A cashier who checks out before the promotion is known is told about it first.
  await page.getByRole('button', { name: /整单.*可选/ }).waitFor()
  await tap(page, '结算')
  await page.getByRole('button', { name: '现金' }).click()
  for (const digit of '2000') await page.locator('.van-key', { hasText: new RegExp(`^${digit}$`) }).click()
  await page.locator('.number-pad').getByRole('button', { name: '确定' }).click()
  await tap(page, '完成收款')
  await page.locator('.last-sale').waitFor()

  const [order] = orders(world)
  const due = 299 + 30 + 20 + cream.retailPrice * 3 + ofProduct(1023).retailPrice + ofProduct(1002).retailPrice
  expect(Number(order.payamount)).toBeCloseTo(due, 2)
  expect(order.detailList).toHaveLength(7)
  expect(stock(world).qty(stockId, cream.skuId, { batchNo: '20260315' })).toBe(0)
  expect(stock(world).qty(stockId, cream.skuId, { batchNo: '20260901' })).toBe(5)
})
