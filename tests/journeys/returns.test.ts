import { afterAll, beforeAll, expect, test } from 'vitest'
import { damage } from '../../server/sandbox/bills/damage'
import { billsOf } from '../../server/sandbox/engine/bills'
import { stock } from '../../server/sandbox/engine/stock'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { closeBrowser, look, openDevice, scan, signIn, startServer, tap, terminal } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

test('a store returns two damaged pieces, one with a photo', async () => {
  const { world } = shop.sandbox
  const goods = catalogue(world).skus.find(
    (sku) => sku.status && !sku.uniqueMgt && !sku.lotMgt && !sku.isCombine && stock(world).qty(21, sku.skuId) > 2,
  )!

  const page = await openDevice(terminal)
  await signIn(page, shop.address, 'manager')
  await page.goto(`${shop.address}/#/pages/inv/index/index`)
  await page.locator('.menu-tiles .tile', { hasText: '残次退货申请单' }).click()
  await tap(page, '新增')
  await scan(page, goods.barcode, goods.barcode)
  await page
    .getByRole('button', { name: /^返残原因/ })
    .first()
    .click()
  await tap(page, '破损')

  await page.getByRole('button', { name: /^照片/ }).first().click()
  await page
    .getByText('相册')
    .locator('input')
    .setInputFiles({ name: 'torn.png', mimeType: 'image/png', buffer: await page.screenshot() })
  await page.getByRole('button', { name: '查看照片 1' }).waitFor()
  await look(page, 'return-photo')
  await tap(page, '查看照片 1')
  await page.locator('.zoom img').waitFor()
  await page.goBack()
  await tap(page, '关闭')
  await tap(page, '保存')
  await tap(page, '送审')
  await page.locator('.bill-head', { hasText: '已送审' }).waitFor()
  await look(page, 'return-sent')

  const bill = billsOf(world, damage).at(-1)!
  expect(bill).toMatchObject({
    status: 1,
    stockId: 21,
    lines: [
      { skuId: goods.skuId, qty: 1, reason: '破损' },
      { skuId: goods.skuId, qty: 1, reason: '' },
    ],
  })
  const [photo] = bill.lines[0].picturePaths as string[]
  expect((await page.request.get(photo)).headers()['content-type']).toBe('image/jpeg')
})
