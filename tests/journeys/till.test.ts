import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { stock } from '../../server/sandbox/engine/stock'
import { startPrintService } from '../../server/sandbox/printService'
import { orders } from '../../server/sandbox/till/orders'
import {
  beginSelling,
  closeBrowser,
  installs,
  look,
  openDevice,
  phone,
  plainGoods,
  signIn,
  startServer,
  tap,
  terminal,
  typeCode,
} from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
let printer: ReturnType<typeof startPrintService>
const printerPort = () => (printer.address() as AddressInfo).port
beforeAll(async () => {
  shop = await startServer()
  printer = startPrintService(0)
  await once(printer, 'listening')
  process.env.PRINT_PORT = String(printerPort())
})
afterAll(async () => {
  shop.stop()
  printer.close()
  await closeBrowser()
})

const stockId = 21
const money = (amount: number) => amount.toLocaleString('en', { minimumFractionDigits: 2 })
const pieces = (page: Page, count: number) => page.getByText(`共 ${count} 件`).waitFor()

async function sell(page: Page, ...codes: string[]) {
  for (const code of codes) await typeCode(page, code)
}

async function payCash(page: Page, amount: number) {
  await tap(page, '结算')
  await page.getByRole('button', { name: '现金' }).click()
  for (const digit of String(amount)) await page.locator('.van-key', { hasText: new RegExp(`^${digit}$`) }).click()
  await page.locator('.number-pad').getByRole('button', { name: '确定' }).click()
}

/** Ordinary goods, each with enough pieces for a day. */
const cheapGoods = () => plainGoods(shop.sandbox.world).filter((sku) => sku.retailPrice < 400)

test('each sale makes one order, even if its answer is lost or the app is closed meanwhile', async () => {
  const { world } = shop.sandbox
  const [shirt, scarf] = cheapGoods()
  const left = () => [shirt, scarf].map(({ skuId }) => stock(world).qty(stockId, skuId))
  const before = left()
  const already = orders(world).length
  const made = () => orders(world).length - already

  const page = await openDevice({ ...phone, ...installs })
  await signIn(page, shop.address, 'manager')
  await page.getByText('POS', { exact: true }).first().click()
  await page.getByText('1 号收银台').waitFor()
  await look(page, 'till-sign-in')
  await tap(page, '开始收银')
  await page.getByText('扫描商品开始收银').waitFor()
  await look(page, 'till-empty')

  await sell(page, shirt.barcode, scarf.barcode, shirt.barcode, '4711')
  await page.getByText('条码4711不存在').waitFor()
  await pieces(page, 3)
  await look(page, 'till-cart')
  await tap(page, '1 个条码没有计入')
  await tap(page, '知道了')
  await page.getByRole('button', { name: '数量 1' }).click()
  await look(page, 'till-quantity')
  await page.getByLabel('数量', { exact: true }).last().fill('2')
  await tap(page, '确定')
  await pieces(page, 4)

  const due = Number((shirt.retailPrice * 2 + scarf.retailPrice * 2).toFixed(2))
  await page.getByRole('button', { name: /整单.*可选/ }).waitFor()
  await payCash(page, 2000)
  await page.locator('.due-now.change', { hasText: money(2000 - due) }).waitFor()
  await look(page, 'till-paid')
  await tap(page, '完成收款')
  await page.locator('.last-sale', { hasText: money(2000 - due) }).waitFor()
  await look(page, 'till-next')
  const paper = await openDevice(phone)
  await paper.goto(`http://localhost:${printerPort()}/`)
  await paper.locator('#paper', { hasText: money(due).replace(',', '') }).waitFor()
  await look(paper, 'till-receipt')
  expect(left()).toEqual([before[0] - 2, before[1] - 2])
  expect(made()).toBe(1)

  // The order is created, but its answer is lost.
  await page.evaluate(() => {
    const { fetch } = window
    window.fetch = async (input, init) => {
      const reply = await fetch(input, init)
      if (String(input).includes('SdPosOrder/Create')) throw new TypeError('connection lost')
      return reply
    }
  })
  await sell(page, shirt.barcode)
  await pieces(page, 1)
  await payCash(page, 500)
  await tap(page, '完成收款')
  await page.locator('.last-sale').waitFor()
  expect(made()).toBe(2)

  // The app is closed in the middle of the third sale.
  await sell(page, scarf.barcode, shirt.barcode)
  await pieces(page, 2)
  await page.reload()
  await pieces(page, 2)
  await payCash(page, 500)
  await tap(page, '完成收款')
  await page.locator('.last-sale').waitFor()
  expect(made()).toBe(3)
  expect(left()).toEqual([before[0] - 4, before[1] - 3])
})

test("a handheld fits ten lines in 600 px, a refused code doesn't move them, and buttons are large", async () => {
  const page = await openDevice(terminal)
  await signIn(page, shop.address, 'manager')
  await beginSelling(page)
  // Chooses home wear, which has no promotions and is never sold out.
  const goods = cheapGoods()
    .filter(({ productId }) => productId > 1034)
    .slice(0, 10)
  await sell(page, ...goods.map(({ barcode }) => barcode))
  await pieces(page, 10)
  const top = async () => (await page.locator('.cart-lines').boundingBox())!.y
  const before = await top()
  await sell(page, '4711')
  await page.getByRole('button', { name: '1 个条码没有计入' }).waitFor()
  await look(page, 'till-handheld')
  expect(await top()).toBe(before)

  await page.setViewportSize({ width: 360, height: 1200 })
  const lines = page.locator('.cart-line')
  await expect.poll(() => lines.count()).toBe(10)
  const [first, last] = [await lines.first().boundingBox(), await lines.last().boundingBox()]
  expect(last!.y + last!.height - first!.y).toBeLessThanOrEqual(600)
  const tooLow = await page
    .locator('[data-route$="POSCashier"] button:visible')
    .evaluateAll((buttons) =>
      buttons.filter((button) => button.getBoundingClientRect().height < 44).map((button) => button.outerHTML),
    )
  expect(tooLow).toEqual([])

  // The number above the cart is the quantity of the line that was scanned last.
  await page.getByRole('button', { name: '数量 1' }).last().click()
  await page.getByLabel('数量', { exact: true }).last().fill('3')
  await tap(page, '确定')
  await pieces(page, 12)
  await sell(page, goods[9].barcode)
  await page.locator('.scan-answer > b', { hasText: '4' }).waitFor()
  await page.getByRole('button', { name: '减少' }).last().click()
  await page.locator('.scan-answer > b', { hasText: '3' }).waitFor()

  // Styles whose names begin with the same words can still be distinguished.
  const long = cheapGoods().find((sku) => !goods.includes(sku))!
  long.productName = '女士夏季冰丝防晒衣连帽薄款'
  await sell(page, long.barcode)
  const name = page.locator('.cart-line strong > span', { hasText: long.productName })
  await name.waitFor()
  const isCut = (text: HTMLElement) => text.scrollWidth > text.clientWidth || text.scrollHeight > text.clientHeight
  expect(await name.evaluate(isCut)).toBe(false)
})
