import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { stockcount } from '../../server/sandbox/bills/stockcount'
import { billsOf, newBill } from '../../server/sandbox/engine/bills'
import { stock } from '../../server/sandbox/engine/stock'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { accounts } from '../../server/sandbox/world/people'
import { closeBrowser, look, openDevice, phone, signIn, startServer, tablet, tap, typeCode } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

const orderPage = 'pages/inv/stocktakingOrder/stocktakingOrderDetail/stocktakingOrderDetail'

/** Signs in on a device of its own and opens the order there. */
async function openOrder(kind: typeof phone, account: string, { id, billCode }: { id: number; billCode: string }) {
  const page = await openDevice(kind)
  await signIn(page, shop.address, account)
  await page.evaluate((address) => void (location.hash = address), `/${orderPage}?id=${id}&billCode=${billCode}&type=1`)
  await page.locator(`[data-route="${orderPage}"]`).getByText(billCode).first().waitFor()
  return page
}

/** Counts these codes on the scan page, which continues with the device's counts: `total` includes those. */
async function count(page: Page, codes: string[], total: number) {
  await tap(page, '扫描')
  await page.getByRole('button', { name: /^确定/ }).waitFor()
  for (const code of codes) await typeCode(page, code)
  await page.getByRole('button', { name: `确定（${total} 件）` }).click()
}

async function submit(page: Page, mode: '追加' | '覆盖') {
  await tap(page, '提交')
  await page.getByRole('button', { name: new RegExp(`^${mode}`) }).click()
  await tap(page, '确定')
}

/** Downloads the orders. Where the lines differ, the back end's lines are used. */
async function download(page: Page) {
  await page.evaluate(() => void (location.hash = '/pages/inv/dataSync/dataSync'))
  await page.locator('.sync-kind', { hasText: '盘点单' }).click()
  await tap(page, '下载')
  await page.getByText('以后台明细为准').click()
  await tap(page, '确定')
  await page.getByText('数据同步完成').waitFor()
}

test('two devices count one order, the office audits it, and the stock is right to the piece', async () => {
  const { world } = shop.sandbox
  const { skus } = catalogue(world)
  const plain = skus.filter((sku) => !sku.uniqueMgt && !sku.lotMgt && stock(world).qty(21, sku.skuId) > 2)
  const [shirt, coat, hat] = plain
  const before = plain.map((sku) => stock(world).qty(21, sku.skuId))
  const order = billsOf(world, stockcount).findLast((bill) => bill.firstCheckStatus === 0)!
  const line = (sku: typeof shirt) => ({
    id: sku.skuId,
    skuId: sku.skuId,
    batchNo: '',
    locationCode: '',
    firstQty: 0,
    codes: [],
  })
  // The goods of the order, as they were listed when it was made.
  Object.assign(order, { lines: [shirt, coat, hat].map(line), invTime: new Date().toISOString() })

  const first = await openOrder(phone, 'manager', order)
  const second = await openOrder(phone, 'manager', order)
  // Neither device has downloaded anything.
  await count(first, [shirt.barcode, shirt.barcode, coat.barcode], 3)
  await submit(first, '追加')
  await first.getByText('提交(追加)成功').waitFor()
  await count(second, [shirt.barcode], 1)
  await submit(second, '覆盖')
  await second.getByText('同事已经提交了其中 1 款，共 2 件').waitFor()
  await look(second, 'count-overwrite')
  await tap(second, '取消')
  await submit(second, '追加')
  await second.getByText('提交(追加)成功').waitFor()

  // Another piece is found on the first device: only that one is added.
  await count(first, [coat.barcode], 4)
  await submit(first, '追加')
  // The message of its first submission may still be visible.
  await expect.poll(() => order.lines.map(({ firstQty }) => firstQty)).toEqual([3, 2, 0])

  const office = await openOrder(tablet, 'office', order)
  await office.getByText('各设备已提交的盘点数据').waitFor()
  await look(office, 'count-review')
  await tap(office, '送审')
  await office.getByText(`1 款 ${before[2]} 件盘点数为 0 或还没有盘点`).waitFor()
  await look(office, 'count-not-counted')
  await tap(office, '返回盘点')
  // The second device continues with what both have submitted, and adds only new pieces.
  await download(second)
  await second.evaluate(
    (address) => void (location.hash = address),
    `/${orderPage}?id=${order.id}&billCode=${order.billCode}&type=1`,
  )
  await count(second, [hat.barcode], 6)
  await submit(second, '追加')
  await second.getByText('提交(追加)成功').waitFor()

  await tap(office, '送审')
  await office.getByText('内容已有变化').waitFor()
  await look(office, 'count-changed')
  await tap(office, '仍然送审')
  await tap(office, '审核')
  await office.getByText('已生效').waitFor()
  expect([shirt, coat, hat].map((sku) => stock(world).qty(21, sku.skuId))).toEqual([3, 2, 1])
  expect(plain.slice(3).map((sku) => stock(world).qty(21, sku.skuId))).toEqual(before.slice(3))
})

test('a second count begins at 0 on both devices, and only its result goes into the books', async () => {
  const { world } = shop.sandbox
  const shirt = catalogue(world).skus.find(
    (sku) => !sku.uniqueMgt && !sku.lotMgt && stock(world).qty(21, sku.skuId) > 2,
  )!
  const manager = accounts().find(({ login }) => login.startsWith('manager'))!
  const now = new Date().toISOString()
  const order = Object.assign(newBill(world, stockcount, manager), {
    stockId: 21,
    invTime: now,
    firstCountDate: now,
    firstCounter: manager.userName,
    scopeId: 3,
    countPositiveEnabled: false,
    countZeroEnabled: false,
    countNegativeEnabled: false,
    secondCountEnabled: true,
  })
  billsOf(world, stockcount).push(order)
  const first = await openOrder(phone, 'manager', order)
  const second = await openOrder(phone, 'manager', order)
  for (const page of [first, second]) {
    await count(page, [shirt.barcode, shirt.barcode], 2)
    await submit(page, '追加')
    await page.getByText('提交(追加)成功').waitFor()
  }
  await expect.poll(() => order.lines[0]?.firstQty).toBe(4)

  await tap(first, '送审')
  await tap(first, '仍然送审')
  await tap(first, '审核')
  await first.getByText('此单需要复盘：请反送审，加载商品').waitFor()
  await tap(first, '反送审')
  await first.getByText('此单需要复盘，第二次盘点从 0 开始').waitFor()
  await look(first, 'count-twice')
  await tap(first, '扫描')
  await first.getByText('还没有人开始复盘：清除各设备已提交的 4 件').waitFor()
  await look(first, 'count-anew')
  await first.getByText('还没有人开始复盘：清除各设备已提交的 4 件').click()
  await first.getByRole('button', { name: /^确定/ }).waitFor()
  for (let piece = 0; piece < 3; piece++) await typeCode(first, shirt.barcode)
  await tap(first, '确定（3 件）')
  await submit(first, '追加')
  const counted = () => order.lines.find(({ skuId }) => skuId === shirt.skuId)?.firstQty
  await expect.poll(counted).toBe(3)

  // This page has been open all the time, with the first count.
  await tap(second, '扫描')
  const begun = second.getByText('同事已重新加载商品：只去掉本机之前提交的 2 件')
  await begun.waitFor()
  await look(second, 'count-before')
  await begun.click()
  await second.getByRole('button', { name: /^确定/ }).waitFor()
  for (let piece = 0; piece < 2; piece++) await typeCode(second, shirt.barcode)
  await tap(second, '确定（2 件）')
  await submit(second, '追加')
  await second.getByText('提交(追加)成功').waitFor()
  expect(counted()).toBe(5)

  await tap(second, '送审')
  await tap(second, '仍然送审')
  await tap(second, '审核')
  await second.getByText('已生效').waitFor()
  expect(stock(world).qty(21, shirt.skuId)).toBe(5)
})
