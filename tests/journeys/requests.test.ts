import { afterAll, beforeAll, expect, test } from 'vitest'
import { stock } from '../../server/sandbox/engine/stock'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { closeBrowser, look, openDevice, phone, scan, signIn, startServer, tablet, tap } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

test('a store manager requests goods by scanning, and the office creates a transfer from it', async () => {
  const { world } = shop.sandbox
  const central = 20
  const lying = (skuId: number) => stock(world).qty(central, skuId)
  const goods = catalogue(world).skus.find(
    (sku) =>
      sku.status &&
      !sku.uniqueMgt &&
      !sku.lotMgt &&
      !sku.isCombine &&
      sku.productName !== '牛皮腰带' &&
      lying(sku.skuId) > 20,
  )!
  const before = lying(goods.skuId)

  const manager = await openDevice(phone)
  await signIn(manager, shop.address, 'manager')
  await manager.getByRole('tab', { name: '店务' }).click()
  await manager.getByText('要货申请单').first().click()
  await tap(manager, '新增')
  await manager.getByText('中心仓', { exact: true }).waitFor()
  await scan(manager, goods.barcode, goods.barcode, goods.barcode)
  await tap(manager, '送审')
  await manager.locator('.bill-head', { hasText: '已送审' }).waitFor()
  await look(manager, 'request-filed')
  const billCode = (await manager.locator('.bill-head strong').textContent())!

  const office = await openDevice(tablet)
  await signIn(office, shop.address, 'office')
  await office.goto(`${shop.address}/#/pages/inv/applicationForAllocation/applicationForAllocationList`)
  await office.getByRole('tab', { name: '已送审' }).click()
  await office.locator('.bill-card', { hasText: billCode }).click()
  await office.locator('.bill-head', { hasText: billCode }).waitFor()
  await tap(office, '审核')
  await tap(office, '确定')
  await office.locator('.bill-head', { hasText: '已生效' }).waitFor()

  await office.goto(`${shop.address}/#/pages/inv/transferOutOfStock/transferOutOfStockList`)
  await office.locator('[data-route="pages/inv/transferOutOfStock/transferOutOfStockList"]').waitFor()
  await tap(office, '新增')
  await tap(office, '由申请单流转')
  await office.locator('.bill-card', { hasText: billCode }).click()
  await look(office, 'request-circulation')
  await tap(office, '流转')
  await office.locator('.bill-head', { hasText: 'DB' }).waitFor()
  await tap(office, '送审')
  await tap(office, '审核')
  await tap(office, '确定')
  await office.getByRole('button', { name: '反审核', exact: true }).waitFor()
  await look(office, 'request-circulated')
  expect(lying(goods.skuId)).toBe(before - 3)

  await manager.goto(
    `${shop.address}/#/pages/inv/applicationForAllocation/applicationForAllocationList?Value=listOfRequirements`,
  )
  await manager.getByRole('tab', { name: '已调出' }).click()
  await manager.locator('.bill-card', { hasText: billCode }).waitFor()
})
