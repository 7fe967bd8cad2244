import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Page } from 'playwright-core'
import { stock } from '../../server/sandbox/engine/stock'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { goods } from '../../server/sandbox/world/goods'
import { closeBrowser, drag, look, openDevice, phone, scan, signIn, startServer, tablet, tap } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

const head = (page: Page, text: string) => page.locator('.bill-head:visible', { hasText: text }).last().waitFor()
const openList = async (page: Page, kind: string) => {
  // Opens the list directly, like a bookmark, without pages below it.
  await page.goto('about:blank')
  await page.goto(`${shop.address}/#/pages/supplyChain/${kind}/${kind}List`)
  await page.locator(`[data-route="pages/supplyChain/${kind}/${kind}List"]`).last().waitFor()
}
/** Sets the filters for the bills from which a new bill is created. */
async function choose(page: Page, filters: Record<string, string>) {
  await page
    .getByText(/^选择采购.*单$/)
    .last()
    .waitFor()
  await page.getByRole('button', { name: '筛选', exact: true }).filter({ visible: true }).last().click()
  for (const [label, name] of Object.entries(filters)) {
    await page.locator('.cell:visible', { hasText: label }).last().click()
    await page.getByText(name, { exact: true }).last().click()
    await page.getByRole('button', { name: /^确定/ }).last().click()
    await page.waitForTimeout(600)
  }
  await tap(page, '确定')
}
const sum = (page: Page, qty: number) =>
  page
    .locator('.bill-sum:visible b', { hasText: new RegExp(`^${qty}$`) })
    .first()
    .waitFor()

/** Sends and audits a bill. If a dialog appears, the given button is tapped. */
async function approve(page: Page, waved = '') {
  await tap(page, '送审')
  if (waved) await tap(page, waved)
  await head(page, '已送审')
  await tap(page, '审核')
  await tap(page, '确定')
  await head(page, '已生效')
}

test('a purchase order arrives on two lorries, is put into stock, and shows both deliveries', async () => {
  const { world } = shop.sandbox
  const here = 21
  const [cap, cardigan] = ['棒球帽', '针织开衫'].map((name) =>
    catalogue(world).skus.find((sku) => sku.productName === name)!,
  )
  const lying = () => stock(world).qty(here, cardigan.skuId)
  const before = lying()

  // The buyer fills in the grid. No price has been agreed on for the caps.
  const buyer = await openDevice(phone)
  await signIn(buyer, shop.address, 'manager')
  await buyer.getByText('供应链', { exact: true }).first().click()
  await buyer.getByText('采购订单', { exact: true }).click()
  await tap(buyer, '新增')
  const enter = async (field: string, name: string) => {
    await buyer.locator('.cell:visible', { hasText: field }).first().click()
    await buyer.getByText(name, { exact: true }).last().click()
  }
  await enter('供应商', '华美制衣')
  await buyer.locator('.cell:visible', { hasText: '采购价' }).waitFor()
  await enter('部门', '商品部')
  await tap(buyer, '添加商品')
  // Above a keyboard a finger drags the grid to its lower colours.
  await buyer.setViewportSize({ width: 390, height: 420 })
  await buyer.locator('.add-product', { hasText: '纯棉圆领上衣' }).click()
  const lowest = buyer.locator('.sku-grid tbody tr').last()
  await lowest.waitFor()
  await buyer.waitForTimeout(500)
  const place = (await lowest.boundingBox())!.y
  await drag(
    buyer,
    [240, 220, 200, 180].map((y) => ({ x: 200, y })),
  )
  await expect.poll(async () => (await lowest.boundingBox())!.y).toBeLessThan(place - 20)
  await look(buyer, 'purchase-grid-dragged')
  await buyer.getByRole('button', { name: '关闭' }).click()
  await buyer.setViewportSize(phone.viewport!)

  const fill = async (name: string, cells: Record<string, number>) => {
    await buyer.locator('.add-product', { hasText: name }).click()
    for (const [label, qty] of Object.entries(cells))
      await buyer.getByLabel(label, { exact: true }).last().fill(String(qty))
    await buyer.waitForTimeout(900)
    await look(buyer, `purchase-grid-${Object.keys(cells).length}`)
    await tap(buyer, '确定')
  }
  await fill(cardigan.productName, { '燕麦 M': 10, '燕麦 L': 4 })
  await buyer.getByPlaceholder('请输入商品编码、名称查询').fill(cap.productName)
  await buyer.keyboard.press('Enter')
  await fill(cap.productName, { '黑 均码': 2 })
  await tap(buyer, '选好了')
  await sum(buyer, 16)
  await tap(buyer, '送审')
  await tap(buyer, '确定')
  await buyer.getByText(cap.barcode).last().waitFor()
  await look(buyer, 'purchase-price')
  await tap(buyer, '继续送审')
  await head(buyer, '已送审')
  expect(await buyer.getByRole('button', { name: '审核', exact: true }).count()).toBe(0)
  const order = (await buyer.locator('.bill-head strong').last().textContent())!

  // The manager returns it once, then audits it. Delivered goods then become an arrival.
  const office = await openDevice(tablet)
  await signIn(office, shop.address, 'office')
  await openList(office, 'purchaseOrder')
  await office.locator('.bill-card', { hasText: order }).click()
  await head(office, order)
  for (const [step, status] of [
    ['反送审', '未送审'],
    ['送审', ''],
    ['审核', '已生效'],
  ]) {
    await tap(office, step)
    await tap(office, '确定')
    if (step === '送审') await tap(office, '继续送审')
    await head(office, status || '已送审')
  }
  await look(office, 'purchase-order-tablet')
  await tap(office, '流转')
  await office.locator('[role=dialog], [role=alertdialog]').getByRole('button', { name: '流转' }).click()
  await head(office, 'DH')
  await scan(office, ...Array<string>(8).fill(cardigan.barcode))
  await sum(office, 8)
  const review = async (page: Page, { asks = true } = {}) => {
    await tap(page, '送审')
    if (asks) await tap(page, '确定')
    await head(page, '已送审')
    await tap(page, '审核')
    await tap(page, '确定')
    await head(page, '已生效')
  }
  await review(office)
  const codeOf = async (page: Page) => (await page.locator('.bill-head:visible strong').last().textContent())!
  const first = await codeOf(office)
  await look(office, 'purchase-arrival')

  // The second lorry brings the rest of the order.
  await openList(buyer, 'purchaseDelivery')
  await tap(buyer, '新增')
  await choose(buyer, { 供应商: '华美制衣' })
  await buyer.locator('.bill-card:visible', { hasText: order }).click()
  await tap(buyer, '生成采购到货单')
  await tap(buyer, '取来源数量')
  await sum(buyer, 8)
  await review(buyer)
  const second = await codeOf(buyer)

  // Two clerks scan at the same time.
  const stockIn = async (page: Page, name: string) => {
    await openList(page, 'purchaseStockIn')
    await tap(page, '新增')
    await tap(page, '由来源单生成')
    await page.locator('.bill-card:visible', { hasText: name }).first().click()
    await tap(page, '生成采购入库单')
    await head(page, 'CR')
  }
  const clerk = await openDevice(phone)
  await signIn(clerk, shop.address, 'office')
  await Promise.all([stockIn(clerk, first), stockIn(buyer, second)])
  await look(clerk, 'purchase-stock-in')
  await Promise.all([scan(clerk, cardigan.barcode), scan(buyer, cardigan.barcode, cardigan.barcode)])
  await Promise.all([sum(clerk, 1), sum(buyer, 2)])
  // Ten are typed where only eight are allowed.
  const field = clerk.getByLabel(cardigan.barcode, { exact: true }).getByRole('textbox')
  await field.fill('10')
  await field.blur()
  await clerk.getByText('最多 8 件，多出 2 件').waitFor()
  await look(clerk, 'purchase-too-much')
  await tap(clerk, '保存')
  await sum(clerk, 8)
  await approve(clerk)
  // Lines that nobody has counted are removed, if the clerk agrees.
  await approve(buyer, '继续送审')
  expect(lying()).toBe(before + 10)

  await openList(office, 'purchaseOrder')
  await office.locator('.bill-card', { hasText: order }).click()
  await head(office, order)
  for (const [query, mark] of [
    ['联查采购到货单', 'DH'],
    ['联查采购入库单', 'CR'],
  ]) {
    await office.getByRole('button', { name: '更多', exact: true }).last().click()
    await tap(office, query)
    const found = office.locator('.split-detail .bill-card:visible', { hasText: mark })
    await found.nth(1).waitFor()
    expect(await found.count()).toBe(2)
    await look(office, `purchase-joint-${mark}`)
    await office.locator('.split-detail').getByRole('button', { name: '返回' }).last().click()
  }
})

test('faulty coats of two orders are returned together, except one that somebody has taken', async () => {
  const { world } = shop.sandbox
  const coat = goods(world).skus[0]
  const lying = () => stock(world).qty(20, coat.skuId)
  const clerk = await openDevice(phone)
  await signIn(clerk, shop.address, 'office')

  await openList(clerk, 'purchaseReturn')
  await tap(clerk, '新增')
  await tap(clerk, '由来源单生成')
  await choose(clerk, { 供应商: '华美制衣' })
  const orders = clerk.locator('.bill-card:visible', { hasText: '中心仓' })
  await orders.nth(1).waitFor()
  await orders.nth(0).click()
  await orders.nth(1).click()
  await look(clerk, 'purchase-return-source')
  await tap(clerk, '生成采购退货单')
  await head(clerk, 'CT')
  const rows = clerk.getByLabel(coat.barcode, { exact: true }).getByRole('textbox')
  await rows.nth(1).waitFor()
  for (const [index, qty] of [1, 2].entries()) {
    await rows.nth(index).fill(String(qty))
    await rows.nth(index).blur()
  }
  // Each line keeps the price of its order, even after the totals were requested.
  const both = clerk.getByText('¥153.00').last()
  await both.waitFor()
  await look(clerk, 'purchase-return')
  await tap(clerk, '保存')
  await sum(clerk, 3)
  await both.waitFor()
  await approve(clerk)
  const order = (await clerk.locator('.bill-head:visible strong').last().textContent())!

  // Two are left in the warehouse when the third one is needed.
  stock(world).apply([{ stockId: 20, skuId: coat.skuId, batchNo: '', qty: 2 - lying(), codes: [] }])
  const office = await openDevice(tablet)
  await signIn(office, shop.address, 'office')
  await openList(office, 'purchaseStockOut')
  await tap(office, '新增')
  await tap(office, '由来源单生成')
  await choose(office, { 仓库名称: '中心仓', 供应商: '华美制衣' })
  await office.locator('.bill-card:visible', { hasText: order }).click()
  await tap(office, '生成采购退货出库单')
  await head(office, 'TC')
  await scan(office, coat.barcode, coat.barcode, coat.barcode)
  await office.getByText('不允许退货出库').last().waitFor()
  await look(office, 'purchase-short')
  await office.locator('.split-detail').getByRole('button', { name: '返回' }).last().click()
  // The scanned codes are still there, and can be corrected.
  await office.getByRole('button', { name: /减/ }).filter({ visible: true }).last().click()
  await tap(office, '确定（2 件）')
  await sum(office, 2)
  await look(office, 'purchase-out')
  await approve(office)
  expect(lying()).toBe(0)

  // One piece of the return is still open, and both sides see it.
  await openList(clerk, 'purchaseStockOut')
  await tap(clerk, '新增')
  await tap(clerk, '由来源单生成')
  await choose(clerk, { 仓库名称: '中心仓', 供应商: '华美制衣' })
  await clerk.locator('.bill-card:visible', { hasText: order }).getByText('1 件').waitFor()
  await office.goto('about:blank')
  await office.goto(`${shop.address}/#/pages/supplyChain/procurementInvSummarySheet/procurementInvSummarySheetList`)
  await office.getByRole('row', { name: /^TC.* -2 -101\.00$/ }).waitFor()
  await look(office, 'purchase-summary')
  const supplier = await openDevice(phone)
  await signIn(supplier, shop.address, 'supplier')
  await openList(supplier, 'purchaseOrderInquiry')
  await supplier.getByRole('tab', { name: '近7天' }).click()
  await supplier.locator('.bill-card:visible', { hasText: '华美制衣' }).nth(2).waitFor()
  await look(supplier, 'purchase-supplier')
  expect(await supplier.getByText('锦程服饰').count()).toBe(0)
})
