import { afterAll, beforeAll, expect, test } from 'vitest'
import { billsOf } from '../../server/sandbox/engine/bills'
import { stock } from '../../server/sandbox/engine/stock'
import { total } from '../../server/sandbox/engine/views'
import { inbound, order, outbound, saleReturn, shipment } from '../../server/sandbox/wholesale/kinds'
import { openQtyFor } from '../../server/sandbox/wholesale/progress'
import { catalogue } from '../../server/sandbox/world/catalogue'
import type { Locator, Page } from 'playwright-core'
import { closeBrowser, look, openDevice, phone, scan, signIn, startServer, tablet, tap } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

/** Sends a bill and puts it into effect. */
async function audit(page: Page) {
  await tap(page, '送审')
  await tap(page, '审核')
  await page.locator('.bill-head', { hasText: '已生效' }).last().waitFor()
}
/** Fills a field of the header. */
async function choose(page: Page, field: string, choice: Locator) {
  await page.locator('.cell', { hasText: field }).click()
  await choice.waitFor()
  await choice.click()
}
const setQty = async (page: Page, qty: number) => {
  await page.locator('.stepper input').last().fill(String(qty))
  await page.locator('.stepper input').last().press('Enter')
  await tap(page, '保存')
  await page
    .locator('.bill-sum b', { hasText: new RegExp(`^${qty}$`) })
    .last()
    .waitFor()
}

/** Two devices and five bills take some time on a busy machine. */
test('a customer orders in dollars, gets what is there, and sends some of it back', async () => {
  const { world } = shop.sandbox
  const central = 20
  const coat = catalogue(world).skus.find((sku) => sku.productName === '防风冲锋衣')!
  const lying = () => stock(world).qty(central, coat.skuId)
  const last = (kind: typeof order) => billsOf(world, kind).at(-1)!
  const left = (kind: typeof order) => {
    const source = last(kind.source!())
    return openQtyFor(world, kind)(source, source.lines[0])
  }

  const office = await openDevice(phone)
  await signIn(office, shop.address, 'office')
  await office.getByText('批发', { exact: true }).click()
  await office.getByText('销售订单', { exact: true }).click()
  await tap(office, '新增')
  await choose(office, '客户', office.getByRole('radio', { name: 'Pacific Trading' }))
  await tap(office, '今天')
  await choose(office, '销售类型', office.getByText('现货批发'))
  await choose(office, '仓库', office.getByRole('radio', { name: '中心仓' }))
  await office.locator('.cell', { hasText: '中心仓' }).waitFor()
  await look(office, 'sale-new')
  await scan(office, ...Array<string>(6).fill(coat.barcode))
  await office.locator('.bill-sum b', { hasText: /^6$/ }).waitFor()
  await tap(office, '修改')
  await office.getByLabel(`折扣 ${coat.barcode}`).fill('0.9')
  await look(office, 'sale-prices')
  await office.locator('.sheet').getByRole('button', { name: '保存' }).click()
  // 349.50 ¥ are 49.23 $; at 90 % of the price 44.31 $.
  await office.getByText('$265.86').waitFor()
  await office.getByText('折合 ¥1,887.61').waitFor()
  await audit(office)
  await look(office, 'sale-order')

  // The shipment is created, but its answer is lost: the app finds it.
  await office.route(
    '**/SaleSo/Circulation',
    async (route) => {
      await route.fetch()
      await route.abort()
    },
    { times: 1 },
  )
  await tap(office, '流转出货单')
  await office.getByText('销售出货单详情').waitFor()
  expect(billsOf(world, shipment).filter(({ sbillNo }) => sbillNo === last(order).billCode)).toHaveLength(1)
  await look(office, 'sale-shipment')
  await audit(office)
  await tap(office, '流转出库单')
  await office.getByText('销售出库单详情').waitFor()

  // Reduces the stock, as if two of the pieces had been sent elsewhere meanwhile.
  stock(world).apply([{ stockId: central, skuId: coat.skuId, batchNo: '', qty: 4 - lying(), codes: [] }])
  await tap(office, '送审')
  await office.getByText('库存数量').waitFor()
  await look(office, 'sale-short')
  await tap(office, '自动调整差异')
  await office.locator('.bill-sum b', { hasText: /^4$/ }).waitFor()
  await audit(office)
  await look(office, 'sale-outbound')
  expect(lying()).toBe(0)
  expect(left(outbound)).toBe(2)
  expect(total(last(outbound).lines, 'orgTaxSettlementAmount')).toBe(177.24)

  const desk = await openDevice(tablet)
  await signIn(desk, shop.address, 'office')
  await desk.goto(`${shop.address}/#/pages/WholesaleApp/salesOrderDocuments/salesOrderDocumentsList`)
  await desk.locator('.bill-card', { hasText: last(order).billCode }).click()
  await desk.locator('.bill-head', { hasText: last(order).billCode }).waitFor()
  await look(desk, 'sale-tablet')
  await desk.locator('.split-detail').getByRole('button', { name: '更多' }).first().click()
  await tap(desk, '流转退货单')
  await desk.locator('.split-detail').getByText('销售退货单详情').waitFor()
  await look(desk, 'sale-return')
  await setQty(desk, 3)
  await audit(desk)
  await tap(desk, '流转退货入库单')
  await desk.locator('.split-detail').getByText('销售退货入库单详情').waitFor()
  await setQty(desk, 2)
  await audit(desk)
  await look(desk, 'sale-inbound')
  expect(lying()).toBe(2)
  expect(left(inbound)).toBe(1)
  expect(total(last(saleReturn).lines, 'orgTaxSettlementAmount')).toBe(132.93)

  // Each bill shows the one from which it was created.
  await desk.locator('.split-detail').getByRole('button', { name: '更多' }).first().click()
  await tap(desk, '联查销售退货单')
  await desk.locator('.split-detail .bill-head', { hasText: last(saleReturn).billCode }).waitFor()
  await look(desk, 'sale-found')
})
