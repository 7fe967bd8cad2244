import { afterAll, beforeAll, test } from 'vitest'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { closeBrowser, look, openDevice, phone, scan, signIn, startServer, tap } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

test('an order in dollars', async () => {
  const { world } = shop.sandbox
  const [coat, shirt] = catalogue(world).skus.filter((sku) => sku.status && !sku.uniqueMgt && !sku.lotMgt && !sku.isCombine && !sku.serviceProductEnabled)
  const office = await openDevice(phone)
  office.setDefaultTimeout(6000)
  try {
    await signIn(office, shop.address, 'office')
    await office.getByText('批发', { exact: true }).click()
    await office.getByText('销售订单', { exact: true }).waitFor()
    await look(office, 'sale-home')
    await office.getByText('销售订单', { exact: true }).click()
    await office.locator('.bill-card').first().waitFor()
    await look(office, 'sale-list')
    await tap(office, '新增')
    await office.getByText('客户').first().waitFor()
    await office.waitForTimeout(800)
    await look(office, 'sale-new')
    await office.locator('.cell', { hasText: '客户' }).click()
    await office.waitForTimeout(500)
    await look(office, 'sale-pick')
    await office.getByRole('radio', { name: 'Pacific Trading' }).click()
    await office.getByRole('button', { name: '今天' }).click()
    await office.locator('.cell', { hasText: '销售类型' }).click()
    await office.getByText('现货批发').click()
    await office.locator('.cell', { hasText: '仓库' }).click()
    await office.getByRole('radio', { name: '中心仓' }).click()
    await office.waitForTimeout(500)
    await look(office, 'sale-filled')
    await scan(office, coat.barcode, coat.barcode, shirt.barcode)
    await office.locator('.bill-sum b', { hasText: /^3$/ }).waitFor()
    await look(office, 'sale-scanned')
    await office.getByRole('button', { name: '修改' }).first().click()
    await office.waitForTimeout(500)
    await look(office, 'sale-editor')
  } catch (error) {
    await look(office, 'sale-error')
    throw error
  }
})
