import { afterAll, beforeAll, test } from 'vitest'
import { stockcount } from '../../server/sandbox/bills/stockcount'
import { billsOf } from '../../server/sandbox/engine/bills'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { openOwnDevice, phone, signIn, startServer, tap, typeCode } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(() => shop.stop())

const orderPage = 'pages/inv/stocktakingOrder/stocktakingOrderDetail/stocktakingOrderDetail'

test('a count survives a full disk, even though the browser deletes the open files', async () => {
  const { world } = shop.sandbox
  const [shirt, coat] = catalogue(world).skus.filter((sku) => !sku.uniqueMgt && !sku.lotMgt)
  const order = billsOf(world, stockcount).findLast((bill) => bill.firstCheckStatus === 0)!
  const page = await openOwnDevice(phone)
  await signIn(page, shop.address, 'manager')
  const open = (address: string) => page.evaluate((hash) => void (location.hash = hash), `/${address}`)
  await open(`${orderPage}?id=${order.id}&billCode=${order.billCode}&type=1`)
  await tap(page, '扫描')
  await page.getByText('浏览器可能清除').waitFor()
  await page.getByRole('button', { name: /^确定/ }).waitFor()
  await typeCode(page, shirt.barcode)
  await page.getByText('刚刚扫描').waitFor()
  // The check of all tables after a sign-in closes the database at its end.
  await page.waitForTimeout(5000)
  await typeCode(page, shirt.barcode)
  await tap(page, '确定（2 件）')
  await page.getByText('2 件', { exact: true }).waitFor()
  await tap(page, '扫描')
  await page.getByRole('button', { name: '确定（2 件）' }).waitFor()

  // As browsers do when any write of the app finds no space.
  const browser = await page.context().newCDPSession(page)
  const { origin } = new URL(shop.address)
  await browser.send('Storage.clearDataForOrigin', { origin, storageTypes: 'file_systems' })
  for (let piece = 0; piece < 3; piece++) await typeCode(page, coat.barcode)
  const all = page.getByRole('button', { name: '确定（5 件）' })
  await all.waitFor()
  // No page shows when the counts are in their new files.
  await page.waitForTimeout(5000)

  // Reloads the page, which then reads what is really stored.
  await page.reload()
  await all.waitFor()
})
