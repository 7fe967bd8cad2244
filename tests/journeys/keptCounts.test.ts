import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { stockcount } from '../../server/sandbox/bills/stockcount'
import { billsOf } from '../../server/sandbox/engine/bills'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { newFolder, openOwnDevice, phone, signIn, startServer, tap, typeCode } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(() => shop.stop())

const orderPage = 'pages/inv/stocktakingOrder/stocktakingOrderDetail/stocktakingOrderDetail'
const goods = () => catalogue(shop.sandbox.world).skus.filter((sku) => !sku.uniqueMgt && !sku.lotMgt)

/** Opens the scan page of an order. */
async function openCount(page: Page) {
  const order = billsOf(shop.sandbox.world, stockcount).findLast((bill) => bill.firstCheckStatus === 0)!
  await signIn(page, shop.address, 'manager')
  const address = `/${orderPage}?id=${order.id}&billCode=${order.billCode}&type=1`
  await page.evaluate((hash) => void (location.hash = hash), address)
  await tap(page, '扫描')
  await page.getByRole('button', { name: /^确定/ }).waitFor()
}

test('a count survives a full disk, even though the browser deletes the open files', async () => {
  const [shirt, coat] = goods()
  const page = await openOwnDevice(phone)
  await openCount(page)
  await page.getByText('浏览器可能清除').waitFor()
  await typeCode(page, shirt.barcode)
  await page.getByText('刚刚扫描').waitFor()
  // Waits because the check of all tables after a sign-in closes the database when it ends.
  await page.waitForTimeout(5000)
  await typeCode(page, shirt.barcode)
  await tap(page, '确定（2 件）')
  await page.getByText('2 件', { exact: true }).waitFor()
  await tap(page, '扫描')
  await page.getByRole('button', { name: '确定（2 件）' }).waitFor()

  // Deletes the app's files, as browsers do when a write finds no space.
  const browser = await page.context().newCDPSession(page)
  const { origin } = new URL(shop.address)
  await browser.send('Storage.clearDataForOrigin', { origin, storageTypes: 'file_systems' })
  for (let piece = 0; piece < 3; piece++) await typeCode(page, coat.barcode)
  const all = page.getByRole('button', { name: '确定（5 件）' })
  await all.waitFor()
  // Waits, because no page shows when the counts have been written to their new files.
  await page.waitForTimeout(5000)

  // Reloads the page, which then reads what is really stored.
  await page.reload()
  await all.waitFor()
})

test('a count made in an old web view is still there after its update', async () => {
  const folder = newFolder()
  const old = await openOwnDevice({ ...phone, serviceWorkers: 'block' }, folder)
  await old.route('**/worker-*.js', async (route) => {
    const response = await route.fetch()
    await route.fulfill({ response, body: `delete globalThis.FileSystemSyncAccessHandle;${await response.text()}` })
  })
  await openCount(old)
  for (let piece = 0; piece < 2; piece++) await typeCode(old, goods()[0].barcode)
  await old.getByRole('button', { name: '确定（2 件）' }).waitFor()
  expect(await old.evaluate(() => caches.has('localdb'))).toBe(true)
  await old.context().close()

  const updated = await openOwnDevice(phone, folder)
  await openCount(updated)
  await updated.getByRole('button', { name: '确定（2 件）' }).waitFor()
  await typeCode(updated, goods()[0].barcode)
  await updated.getByRole('button', { name: '确定（3 件）' }).waitFor()
  await updated.context().close()
})
