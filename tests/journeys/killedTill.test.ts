import type { Page } from 'playwright-core'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { trades } from '../../server/sandbox/till/gateway'
import { orders } from '../../server/sandbox/till/orders'
import {
  beginSelling,
  keptText,
  look,
  newFolder,
  openOwnDevice,
  openTill,
  phone,
  plainGoods,
  signIn,
  startServer,
  tap,
  typeCode,
} from './shop'

// Each journey needs a new device, and a till without sales.
let app: Awaited<ReturnType<typeof startServer>>
let folder: string
beforeEach(async () => {
  app = await startServer()
  folder = newFolder()
})
afterEach(() => app.stop())

async function kill(page: Page) {
  const killed = new Promise((resolve) => page.context().once('close', resolve))
  const browser = await page.context().newCDPSession(page)
  void browser.send('Browser.crash').catch(() => {})
  await killed
}

/** Opens the same device again, with the same till. */
async function openAgain() {
  const again = await openOwnDevice({ ...phone, serviceWorkers: 'block' }, folder)
  await signIn(again, app.address, 'manager')
  await openTill(again)
  return again
}

test('a killed till reopens with payment and goods, and after the sale with its unprinted papers', async () => {
  const { world } = app.sandbox
  const shirt = plainGoods(world)[0]
  const page = await openOwnDevice({ ...phone, serviceWorkers: 'block' }, folder)
  await signIn(page, app.address, 'manager')
  await beginSelling(page)
  for (let count = 1; count <= 3; count++) {
    await typeCode(page, shirt.barcode)
    await page.locator('.cart-sum', { hasText: `共 ${count} 件` }).waitFor()
    await page.waitForTimeout(320)
  }
  await tap(page, '结算')
  await page.getByRole('button', { name: '支付宝' }).click()
  await page.getByLabel('支付金额').fill('10')
  // Waits as a cashier would between typing and scanning. Otherwise the amount would be taken for a part of the code.
  await page.waitForTimeout(320)
  await typeCode(page, '280000000000000001')
  await page.locator('.taken', { hasText: '退款' }).waitFor()
  await kill(page)
  const again = await openAgain()
  await again.locator('.taken', { hasText: '退款' }).waitFor()
  await look(again, 'killed-till')
  await again.getByRole('button', { name: '现金' }).click()
  await again.locator('.number-pad').getByRole('button', { name: '确定' }).click()
  await tap(again, '完成收款')
  await again.locator('.last-sale').waitFor()
  expect(orders(world)).toMatchObject([{ qty: 3 }])
  expect(trades(world)).toHaveLength(1)

  // The sale is finished, but its papers aren't printed: the shop's print PC is off.
  await kill(again)
  const last = await openAgain()
  await last.locator('.last-sale').getByRole('button', { name: '补打' }).waitFor()
  await last.locator('.failed-papers', { hasText: '没有打印' }).waitFor()
  expect(orders(world)).toHaveLength(1)

  // The next customer's first piece is on the disk as soon as it is shown.
  await typeCode(last, shirt.barcode)
  await last.locator('.cart-sum', { hasText: '共 1 件' }).waitFor()
  await expect.poll(() => keptText(last, 'openSale')).toContain(shirt.barcode)
  await kill(last)
  const device = await openOwnDevice({ ...phone, serviceWorkers: 'block' }, folder)
  await device.goto(`${app.address}/sandbox/barcodes`)
  expect(await keptText(device, 'openSale')).toContain(shirt.barcode)
  await device.context().close()
})
