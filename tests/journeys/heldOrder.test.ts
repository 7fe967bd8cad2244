import type { BrowserContextOptions, Page } from 'playwright-core'
import { afterAll, beforeAll, test } from 'vitest'
import { stock } from '../../server/sandbox/engine/stock'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { closeBrowser, look, openDevice, phone, signIn, startServer, tablet, tap, typeCode } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => {
  shop = await startServer()
})
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

const stockId = 21
const plainGoods = () => {
  const { world } = shop.sandbox
  return catalogue(world).skus.filter((sku) => sku.status && !sku.uniqueMgt && !sku.lotMgt && !sku.isCombine && !sku.serviceProductEnabled && stock(world).qty(stockId, sku.skuId) > 4 && sku.retailPrice < 400)
}

async function openTill(kind: BrowserContextOptions, account: string) {
  const page = await openDevice(kind)
  await signIn(page, shop.address, account)
  if (account === 'area') await page.getByText('人民路店').last().click()
  await page.getByText('POS', { exact: true }).first().click()
  await page.getByText('1 号收银台').waitFor()
  await tap(page, '开始收银')
  await page.getByText('扫描商品开始收银').waitFor()
  return page
}

async function typeNumber(page: Page, text: string) {
  for (const key of text) await page.locator('.van-key', { hasText: key === '.' ? /^\.$/ : new RegExp(`^${key}$`) }).click()
  await page.locator('.number-pad').getByRole('button', { name: '确定' }).click()
}

test('who only helps out may not change a price', async () => {
  const page = await openTill(phone, 'area')
  await typeCode(page, plainGoods()[0].barcode)
  await page.getByRole('button', { name: /^改价/ }).click()
  await page.getByText('您没有改价权限').waitFor()
  await look(page, 'price-refused')
}, 60_000)

test('a manager lowers a price', async () => {
  const [shirt] = plainGoods()
  const page = await openTill(tablet, 'manager')
  await typeCode(page, shirt.barcode)
  await page.getByRole('button', { name: /^改价/ }).click()
  await page.locator('.number-pad .van-key').first().waitFor()
  await look(page, 'price-entry')
  await typeNumber(page, '88.8')
  await page.locator('.cart-sum', { hasText: '88.80' }).waitFor()
  await look(page, 'price-changed')
}, 120_000)
