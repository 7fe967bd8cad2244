import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { stockIn } from '../../server/sandbox/bills/purchase/kinds'
import { addLine } from '../../server/sandbox/bills/purchase/lines'
import { write } from '../../server/sandbox/bills/purchase/prices'
import { billsOf } from '../../server/sandbox/engine/bills'
import type { BillKind } from '../../server/sandbox/engine/kind'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { goods } from '../../server/sandbox/world/goods'
import { closeBrowser, look, openDevice, phone, signIn, startServer, tap } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

/** Turns the last bill into an open one with these lines of one article. */
function billWith(kind: BillKind, batches: [batchNo: string, qty: number][]) {
  const { world } = shop.sandbox
  const bill = billsOf(world, kind).at(-1)!
  Object.assign(bill, { [kind.status]: 0, sourceBillNo: '', extSbillType: 0, moved: {} })
  const cream = catalogue(world).skus.find((sku) => sku.lotMgt && !sku.uniqueMgt && sku.status)!
  bill.lines = []
  for (const [batchNo, qty] of batches) Object.assign(addLine(world, bill, { skuId: cream.skuId }), { batchNo, qty })
  return { bill, cream }
}
async function openBill(page: Page, kind: string, id: number) {
  await page.evaluate(
    (address) => void (location.hash = address),
    `/pages/supplyChain/${kind}/${kind}Detail/${kind}Detail?id=${id}`,
  )
  await page.locator('.bill-head:visible').waitFor()
}

test('a new batch takes the pieces of its line, and two batches of an article stay separate', async () => {
  const { world } = shop.sandbox
  const { bill, cream } = billWith(stockIn, [['B1', 5]])
  goods(world).batches.push({
    ...goods(world).batches[0],
    skuId: cream.skuId,
    stockId: Number(bill.stockId),
    batchNo: 'B1',
  })
  const page = await openDevice(phone)
  await signIn(page, shop.address, 'office')
  await openBill(page, 'purchaseStockIn', bill.id)
  await tap(page, `选择批次 ${cream.barcode}`)
  await tap(page, '新增批次')
  await page.getByRole('textbox', { name: '批次', exact: true }).filter({ visible: true }).fill('N9')
  await page.locator('.cell:visible', { hasText: '生产日期' }).click()
  await tap(page, '今天')
  await tap(page, '保存')
  await page.getByLabel('选择 N9').waitFor()
  const { productionDate, expirationDate } = goods(world).batches.at(-1)!
  expect(Date.parse(expirationDate) - Date.parse(productionDate)).toBe(cream.validDays * 86_400_000)
  await look(page, 'batch-chosen')
  await tap(page, '选好了')
  await expect.poll(() => bill.lines.map(({ batchNo, qty }) => [batchNo, qty])).toEqual([['N9', 5]])

  billWith(stockIn, [
    ['B1', 4],
    ['N9', 6],
  ])
  await page.reload()
  await page.locator('.bill-head:visible').waitFor()
  await page
    .getByRole('button', { name: /^更多 / })
    .last()
    .click()
  await look(page, 'batch-product')
  await tap(page, '按规格修改')
  await page.getByText('在单据中有多行明细的规格，请在单据中修改').first().waitFor()
  await look(page, 'batch-grid')
})

test('goods of two orders that come in one batch stay two lines, each with its pieces and its price', async () => {
  const { bill, cream } = billWith(stockIn, [
    ['B1', 6],
    ['', 5],
  ])
  for (const [at, price] of [40, 35].entries()) {
    bill.lines[at].sourceDtlId = 990_001 + at
    write(bill, bill.lines[at], { settlementPrice: price })
  }
  const { batches } = goods(shop.sandbox.world)
  batches.push({ ...batches[0], skuId: cream.skuId, stockId: Number(bill.stockId), batchNo: 'B1' })
  const page = await openDevice(phone)
  await signIn(page, shop.address, 'office')
  await openBill(page, 'purchaseStockIn', bill.id)
  const lines = () => bill.lines.map((line) => [line.batchNo, line.qty, line.orgTaxSettlementAmount])
  const choose = page.getByRole('button', { name: `选择批次 ${cream.barcode}` })
  await choose.last().click()
  await page.getByLabel('选择 B1').click()
  await page.getByText('数量 5 / 5').waitFor()
  await tap(page, '选好了')
  const both = [
    ['B1', 6, 240],
    ['B1', 5, 175],
  ]
  await expect.poll(lines).toEqual(both)
  await choose.first().click()
  await page.getByText('数量 6 / 6').waitFor()
  await tap(page, '选好了')
  await page.getByText('¥415.00').waitFor()
  expect(lines()).toEqual(both)
})
