import type { BrowserContextOptions, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { stock } from '../../server/sandbox/engine/stock'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { closeBrowser, look, openDevice, phone, scan, signIn, startServer, tablet, tap, terminal } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

const [central, store] = [20, 21]

async function choose(page: Page, field: string, name: string) {
  await page.getByRole('button', { name: field }).click()
  const choices = page.locator('[data-route="pages/inv/select/select"]')
  await choices.getByText(name, { exact: true }).click()
  await choices.waitFor({ state: 'detached' })
}

const pieces = (code: string, count: number) => Array<string>(count).fill(code)

/** The stock of both goods in the two warehouses. */
function lying(skuIds: number[]) {
  const { qty } = stock(shop.sandbox.world)
  return skuIds.map((skuId) => [central, store].map((stockId) => qty.call(stock(shop.sandbox.world), stockId, skuId)))
}

test.each<[string, BrowserContextOptions, number]>([
  ['phone', phone, 0],
  ['tablet', tablet, 1],
])(
  'on a %s the office sends what is there, and the store receives it once every piece is found',
  async (name, device, index) => {
    const { world } = shop.sandbox
    const goods = catalogue(world).skus.filter(
      (sku) => sku.status && !sku.uniqueMgt && !sku.lotMgt && !sku.isCombine && sku.productName !== '牛皮腰带',
    )
    const rare = goods.filter((sku) => stock(world).qty(central, sku.skuId) === 2)[index]
    const common = goods.filter((sku) => stock(world).qty(central, sku.skuId) > 20)[index]
    const before = lying([rare.skuId, common.skuId])

    const office = await openDevice(device)
    await signIn(office, shop.address, 'office')
    await office.goto(`${shop.address}/#/pages/inv/transferOutOfStock/transferOutOfStockList`)
    await tap(office, '新增')
    await tap(office, '手工新增')
    await choose(office, '调出仓库', '中心仓')
    await choose(office, '调入仓库', '人民路店仓')
    await scan(office, ...pieces(rare.barcode, 5), ...pieces(common.barcode, 4))
    await office.getByText('自动调整差异').waitFor()
    await look(office, `transfer-short-${name}`)
    await tap(office, '自动调整差异')
    await tap(office, '送审')
    await tap(office, '审核')
    await tap(office, '确定')
    await office.getByRole('button', { name: '反审核', exact: true }).waitFor()
    await look(office, `transfer-sent-${name}`)
    const billCode = (await office.locator('.bill-head strong').textContent())!

    const shopkeeper = await openDevice(device)
    await signIn(shopkeeper, shop.address, 'manager')
    await shopkeeper.goto(`${shop.address}/#/pages/inv/transferReceipt/transferReceiptList`)
    await shopkeeper.locator('.bill-card', { hasText: billCode }).click()
    await shopkeeper.locator('.bill-head', { hasText: billCode }).waitFor()
    await scan(shopkeeper, rare.barcode, ...pieces(common.barcode, 4))
    await tap(shopkeeper, '送审')
    await shopkeeper.getByText('以下商品调入数量不等于调出数量, 无法送审!').waitFor()
    await look(shopkeeper, `receipt-refused-${name}`)
    await tap(shopkeeper, '返回核对')
    await look(shopkeeper, `receipt-missing-${name}`)
    await scan(shopkeeper, rare.barcode)
    await shopkeeper.getByText('数量一致').waitFor()
    await tap(shopkeeper, '送审')
    await tap(shopkeeper, '审核')
    await tap(shopkeeper, '确定')
    await shopkeeper.locator('.bill-head', { hasText: '已生效' }).waitFor()
    await look(shopkeeper, `receipt-done-${name}`)

    const sent = [2, 4]
    expect(lying([rare.skuId, common.skuId])).toEqual(
      before.map(([here, there], at) => [here - sent[at], there + sent[at]]),
    )
  },
)

test('the largest quantity can be read on a small terminal', async () => {
  const page = await openDevice(terminal)
  await signIn(page, shop.address, 'manager')
  await page.goto(`${shop.address}/#/pages/inv/transferOutOfStock/transferOutOfStockList`)
  await page.locator('.bill-card').first().click()
  const quantity = page.locator('.stepper input').first()
  await quantity.fill('999999')
  // Old browsers round widths up, so a difference of one pixel is allowed.
  expect(await quantity.evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth)).toBeLessThan(2)
})
