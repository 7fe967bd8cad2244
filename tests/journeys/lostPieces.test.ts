import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { transferOut } from '../../server/sandbox/bills/transfer'
import { billsOf } from '../../server/sandbox/engine/bills'
import { stock } from '../../server/sandbox/engine/stock'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { closeBrowser, look, openDevice, phone, scan, signIn, startServer, tap } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

const route = 'pages/inv/transferOutOfStock/transferOutOfStockDetail'
const update = '**/InvMoveInoutManagement/Update*'

async function openBill(id: number) {
  const page = await openDevice(phone)
  await signIn(page, shop.address, 'office')
  await page.evaluate((address) => void (location.hash = address), `/${route}?id=${id}`)
  await page.getByRole('button', { name: '扫描', exact: true }).waitFor()
  return page
}
const shows = (page: Page, count: number) =>
  page.locator(`[data-route="${route}"]`).getByText(`${count} 件`, { exact: true }).first().waitFor()

test('each scanned piece is on the bill once, despite two devices, a reload and a lost answer', async () => {
  const { world } = shop.sandbox
  const bill = billsOf(world, transferOut).find((other) => other.outBillStatus === 0)!
  bill.lines = []
  const { barcode } = catalogue(world).skus.find(
    (sku) =>
      sku.status &&
      !sku.uniqueMgt &&
      !sku.lotMgt &&
      !sku.isCombine &&
      stock(world).qty(Number(bill.outStockId), sku.skuId) > 3,
  )!
  const pieces = () => bill.lines.reduce((sum, line) => sum + line.outQty, 0)
  const [first, second] = [await openBill(bill.id), await openBill(bill.id)]

  // The bill is saved, but the page is closed before the answer arrives.
  const saved = new Promise<void>(
    (resolve) => void first.route(update, (request) => void request.fetch().then(() => resolve()), { times: 1 }),
  )
  await scan(first, barcode)
  await saved
  await first.reload()
  await first.getByText('之前 0，现在 1，刚才录入 1').waitFor()
  await look(first, 'lost-pieces')
  await tap(first, '已经保存')
  await shows(first, 1)
  expect(pieces()).toBe(1)

  // The other device still shows the bill without this piece, and adds a piece of the same goods.
  await scan(second, barcode)
  await second.getByText('之前 0，现在 1，刚才录入 1').waitFor()
  await tap(second, '没有保存')
  await shows(second, 2)
  expect(pieces()).toBe(2)
})
