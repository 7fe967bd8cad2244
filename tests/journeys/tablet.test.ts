import { afterAll, beforeAll, expect, test } from 'vitest'
import { transferOut } from '../../server/sandbox/bills/transfer'
import { billsOf } from '../../server/sandbox/engine/bills'
import { stock } from '../../server/sandbox/engine/stock'
import { orders } from '../../server/sandbox/till/orders'
import {
  beginSelling,
  closeBrowser,
  look,
  openDevice,
  plainGoods,
  signIn,
  startServer,
  tablet,
  tap,
  typeCode,
} from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

const device = { ...tablet, viewport: { width: 1024, height: 768 } }

test('a cashier who searches for goods between scans still sells every scanned piece', async () => {
  const { world } = shop.sandbox
  // Chooses home wear, which has no promotions and is never sold out.
  const sold = plainGoods(world)
    .filter(({ retailPrice, productId }) => retailPrice < 400 && productId > 1034)
    .slice(0, 6)
  const left = () => sold.map(({ skuId }) => stock(world).qty(21, skuId))
  const before = left()
  const page = await openDevice(device)
  await signIn(page, shop.address, 'manager')
  await beginSelling(page)

  for (const [index, { barcode, productName }] of sold.entries()) {
    const field = page.getByPlaceholder('商品名称、编码')
    if (index % 2) {
      await field.click()
      await field.fill(productName)
      await page.keyboard.press('Enter')
      await page.locator('.split-detail').getByText(productName).first().waitFor()
      // ✕ leaves the focus in the field, and so does a tap into it.
      if (index > 2) await tap(page, '清空')
      else await field.click()
    }
    await typeCode(page, barcode)
    await page
      .getByText(`共 ${index + 1} 件`)
      .first()
      .waitFor()
    if (index === 1) expect(await field.inputValue()).toBe(productName)
  }
  await look(page, 'tablet-sale')

  await page.getByRole('button', { name: /整单.*可选/ }).waitFor()
  // Goods that this customer only looked at aren't left open for the next one.
  await page.locator('.goods-tile').first().click()
  await page.getByText('选择商品').waitFor()
  const pay = async () => {
    await tap(page, '结算')
    await page.getByRole('button', { name: '现金' }).click()
    for (const digit of '3000') await page.locator('.van-key', { hasText: new RegExp(`^${digit}$`) }).click()
    await page.locator('.number-pad').getByRole('button', { name: '确定' }).click()
    await tap(page, '完成收款')
    await page.locator('.last-sale').waitFor()
  }
  await pay()
  await page.getByPlaceholder('商品名称、编码').waitFor()
  const [order] = orders(world)
  expect(Number(order.payamount)).toBeCloseTo(
    sold.reduce((sum, { retailPrice }) => sum + retailPrice, 0),
    2,
  )
  expect(left()).toEqual(before.map((qty) => qty - 1))

  // Goods that somebody brings back stay ticked until the sale that has begun is paid.
  await typeCode(page, order.billCode)
  await tap(page, '打开这张订单')
  await page.locator('.sold-tick').first().click()
  await typeCode(page, sold[0].barcode)
  await page.getByText('共 1 件').waitFor()
  await pay()
  await page.locator('.sold-tick[aria-checked=true]').waitFor()
})

test('each piece scanned during a search of the list goes to the open transfer, and to no other', async () => {
  const { world } = shop.sandbox
  const moved = plainGoods(world).slice(0, 4)
  const left = () => moved.map(({ skuId }) => stock(world).qty(21, skuId))
  const before = left()
  const page = await openDevice(device)
  await signIn(page, shop.address, 'office')
  await page.goto(`${shop.address}/#/pages/inv/transferOutOfStock/transferOutOfStockList`)
  // The first bill opens automatically, so the second one is used.
  const code = await page.locator('.bill-card', { hasText: '未送审' }).nth(1).locator('strong').first().textContent()
  const card = page.locator('.bill-card', { hasText: code! })
  const bill = billsOf(world, transferOut).find(({ billCode }) => billCode === code)!
  bill.lines = []
  await card.click()
  await page.locator('.split-detail .bill-head', { hasText: code! }).waitFor()
  await tap(page, '扫描')
  const counted = (pieces: number) => page.getByRole('button', { name: `确定（${pieces} 件）` })
  await page.getByRole('button', { name: /^确定（/ }).waitFor()
  await typeCode(page, moved[0].barcode)
  await counted(1).waitFor()

  // A mistyped number.
  await page.getByPlaceholder('单号').fill('DB999')
  await page.keyboard.press('Enter')
  await page.getByText('没有找到').waitFor()
  await typeCode(page, moved[1].barcode)
  await counted(2).waitFor()
  await look(page, 'tablet-mistyped')
  await tap(page, '清空')
  await card.waitFor()
  // The search field has the focus again. A tap beside the scanned lines returns it to the scanner.
  await page.getByText('已扫描 2 行').click()
  for (const { barcode } of moved.slice(2)) await typeCode(page, barcode)
  await counted(4).click()

  await page.locator('.bill-head', { hasText: code! }).waitFor()
  await tap(page, '送审')
  await tap(page, '审核')
  await tap(page, '确定')
  await page.getByRole('button', { name: '反审核', exact: true }).waitFor()
  await look(page, 'tablet-transfer')
  expect(bill.lines.map(({ skuId, outQty }) => [skuId, outQty]).sort()).toEqual(
    moved.map(({ skuId }) => [skuId, 1]).sort(),
  )
  expect(left()).toEqual(before.map((qty) => qty - 1))
})
