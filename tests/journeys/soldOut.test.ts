import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { stock } from '../../server/sandbox/engine/stock'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { beginSelling, closeBrowser, look, openDevice, phone, signIn, startServer, tablet, tap, typeCode } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

async function openSoldOut(kind: Parameters<typeof openDevice>[0]) {
  const page = await openDevice(kind)
  await signIn(page, shop.address, 'manager')
  await beginSelling(page)
  await tap(page, '更多')
  await tap(page, '沽清')
  await page.locator('.sold-out-line').first().waitFor()
  return page
}
async function setTo(page: Page, code: string, qty: string) {
  await page.getByPlaceholder('请输入商品名称、商品编码').fill(code)
  await page.keyboard.press('Enter')
  await page.locator('.sold-out-chooser .goods-tile', { hasText: code }).first().click()
  await page.getByLabel('沽清库存').last().fill(qty)
  await tap(page, '保存')
}

test('a tablet shows the goods beside the sold-out list, and earlier days can be opened', async () => {
  const page = await openSoldOut(tablet)
  await page.locator('.sold-out-chooser .goods-tile').first().waitFor()
  await look(page, 'sold-out-tablet')
  await page.locator('.sold-out-line input').first().check()
  await page.getByRole('button', { name: '批量修改 (1)' }).click()
  await page.getByLabel('沽清库存').last().fill('03')
  await tap(page, '保存')
  await page.getByText('库存数量必须为大于等于0的整数').waitFor()
  await page.getByLabel('沽清库存').last().fill('3')
  await tap(page, '保存')
  await page.locator('.sold-out-line', { hasText: '3' }).first().waitFor()
  await tap(page, '更多')
  await tap(page, '沽清记录')
  await page.locator('.sold-out-record').nth(1).click()
  await page.locator('.sold-out-head b', { hasText: 'GQ' }).waitFor()
  await page.getByText('美式咖啡').first().waitFor()
  await look(page, 'sold-out-record')
})

test("a sold-out cake can't be bought at the till or by phone, even after the list is confirmed", async () => {
  const cake = catalogue(shop.sandbox.world).skus.find(({ productName }) => productName === '栗子蛋糕')!
  stock(shop.sandbox.world).apply([{ stockId: 21, skuId: cake.skuId, batchNo: '', qty: 5, codes: [] }], {})
  // This guest has opened the menu before the last piece was sold.
  const [early, next] = [await openDevice(phone), await openDevice(phone)]
  await early.goto(`${shop.address}/sandbox/guest/`)
  await early.getByLabel(`${cake.productName} ${cake.specName}`).fill('1')
  const page = await openSoldOut(phone)
  await look(page, 'sold-out')
  await tap(page, '今日沽清商品')
  await setTo(page, cake.productCode, '0')
  await page.locator('.goods-tile', { hasText: '沽清' }).first().waitFor()
  await look(page, 'sold-out-goods')
  await tap(page, '返回')
  await page.locator('.sold-out-line', { hasText: cake.productName }).getByText('已售完').waitFor()
  await tap(page, '沽清')
  await page.getByRole('alertdialog').getByRole('button', { name: '沽清' }).click()
  await page.getByText('当前收银台今天已沽清').waitFor()
  await look(page, 'sold-out-confirmed')
  await tap(page, '返回')
  await page.getByText('扫描商品开始收银').waitFor()
  await typeCode(page, cake.barcode)
  await page.locator('.scan-answer.bad').waitFor()
  await look(page, 'sold-out-refused')
  expect(await page.getByText('共 1 件').count()).toBe(0)

  await next.goto(`${shop.address}/sandbox/guest/`)
  await expect(next.getByLabel(`${cake.productName} ${cake.specName}`).isDisabled()).resolves.toBe(true)
  await early.getByRole('button', { name: '付款并下单' }).click()
  await early.getByText(`${cake.productName}已售罄`).waitFor()
})
