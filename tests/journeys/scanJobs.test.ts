import type { Page } from 'playwright-core'
import { afterAll, afterEach, beforeEach, expect, test } from 'vitest'
import { arrival, stockIn } from '../../server/sandbox/bills/purchase/kinds'
import { transferIn } from '../../server/sandbox/bills/transfer'
import { billsOf } from '../../server/sandbox/engine/bills'
import { stock } from '../../server/sandbox/engine/stock'
import { outbound, shipment } from '../../server/sandbox/wholesale/kinds'
import { catalogue } from '../../server/sandbox/world/catalogue'
import {
  closeBrowser,
  look,
  newFolder,
  openDevice,
  openOwnDevice,
  signIn,
  startServer,
  tap,
  terminal,
  typeCode,
} from './shop'

const folder = newFolder()
let shop: Awaited<ReturnType<typeof startServer>>
beforeEach(async () => void (shop = await startServer()))
afterEach(() => void shop.stop())
afterAll(closeBrowser)

const lying = (skuId: number) => stock(shop.sandbox.world).qty(21, skuId)
/** A delivery for the shop: forty pieces. */
const delivery = () => billsOf(shop.sandbox.world, arrival).at(-1)!
const skuOf = ({ skuId }: { skuId: number }) => catalogue(shop.sandbox.world).sku(skuId)

/** A clerk of the first shop, with their own handheld. */
async function openHandheld(account: string) {
  const page = await openDevice(terminal)
  await signIn(page, shop.address, account)
  if (account === 'area') await page.getByText('人民路店').last().click()
  return page
}

/** Opens a bill from the launcher, as the clerk does. */
async function openJob(page: Page, menu: string, kind: string, billCode: string) {
  await page.getByRole('tab', { name: '店务' }).click()
  await page.getByText(menu, { exact: true }).click()
  await page.locator('.menu-tiles .tile', { hasText: kind }).click()
  await page.locator('.bill-card', { hasText: billCode }).click()
  await page.locator('.scan-job-head').waitFor()
}

const counted = (page: Page, count: string) => page.locator('.scan-work-head', { hasText: count }).waitFor()
async function scanPieces(page: Page, { barcode }: { barcode: string }, pieces: number) {
  await page.locator('.scan-work-head').waitFor()
  for (let piece = 0; piece < pieces; piece++) await typeCode(page, barcode)
}

async function submit(page: Page) {
  await tap(page, '完成')
  await tap(page, '扫描完成')
  await tap(page, '提交')
}

test('a half-scanned delivery goes on after the app was closed, and counted pieces are stocked', async () => {
  const [trousers, longer] = delivery().lines.map(skuOf)
  const before = [trousers, longer].map(({ skuId }) => lying(skuId))
  const page = await openOwnDevice(terminal, folder)
  await signIn(page, shop.address, 'manager')
  await openJob(page, '入库扫描', '采购入库扫描', delivery().billCode)
  await look(page, 'scan-job')
  await tap(page, '开始扫描')
  await scanPieces(page, trousers, 16)
  await typeCode(page, trousers.barcode)
  await page.getByText('不能超过采购到货数量').waitFor()
  await look(page, 'scan-job-too-many')
  await scanPieces(page, longer, 4)
  await counted(page, '20 / 40')
  await page.context().close()

  const again = await openOwnDevice(terminal, folder)
  await again.goto(shop.address)
  await again.getByPlaceholder('密码').fill('demo1234')
  await tap(again, '登录')
  await openJob(again, '入库扫描', '采购入库扫描', delivery().billCode)
  // The page of the job may lack the last counts, and offer to start instead of to continue. The scan page has them.
  await again.getByRole('button', { name: /^(开始|继续)扫描$/ }).click()
  await counted(again, '20 / 40')
  await scanPieces(again, longer, 1)
  // The surplus piece is still listed as not counted.
  await tap(again, '1 个条码没有计入')
  await tap(again, '知道了')
  await submit(again)
  await again.getByText('已生成单据 CR').waitFor()
  await look(again, 'scan-job-done')
  expect(billsOf(shop.sandbox.world, stockIn).at(-1)).toMatchObject({ status: 4 })
  expect([trousers, longer].map(({ skuId }, index) => lying(skuId) - before[index])).toEqual([16, 5])
  await again.context().close()
})

test('a piece that was shown as counted counts once, whenever the device dies', async () => {
  const [trousers] = delivery().lines.map(skuOf)
  const own = newFolder()
  const moments = [0, 150, 400]
  for (const [counts, moment] of [...moments, undefined].entries()) {
    const page = await openOwnDevice(terminal, own)
    await signIn(page, shop.address, 'manager')
    await openJob(page, '入库扫描', '采购入库扫描', delivery().billCode)
    await page.getByRole('button', { name: /^(开始|继续)扫描$/ }).click()
    await counted(page, `${counts} / 40`)
    // A piece that is counted twice would appear a moment later.
    await page.waitForTimeout(500)
    await counted(page, `${counts} / 40`)
    if (moment === undefined) return page.context().close()
    await typeCode(page, trousers.barcode)
    await counted(page, `${counts + 1} / 40`)
    await page.waitForTimeout(moment)
    const gone = page.context().waitForEvent('close')
    const session = await page.context().newCDPSession(page)
    await Promise.all([gone, session.send('Browser.crash').catch(() => {})])
  }
})

test('a window that was opened while another one scanned counts none of its pieces again', async () => {
  const [trousers] = delivery().lines.map(skuOf)
  const first = await openOwnDevice(terminal, newFolder())
  await signIn(first, shop.address, 'manager', { remembered: true })
  await openJob(first, '入库扫描', '采购入库扫描', delivery().billCode)
  await tap(first, '开始扫描')
  const second = await first.context().newPage()
  const opening = second.goto(shop.address)
  // The codes of the first window are on the disk whenever the second window reads it.
  for (let piece = 1; piece <= 4; piece++) {
    await scanPieces(first, trousers, 1)
    await counted(first, `${piece} / 40`)
  }
  await opening
  await second.getByRole('tab', { name: '店务' }).waitFor()
  await tap(first, '完成')
  await first.locator('.scan-job-head', { hasText: '4 / 40' }).waitFor()
  await first.close()

  await openJob(second, '入库扫描', '采购入库扫描', delivery().billCode)
  await tap(second, '继续扫描')
  await counted(second, '4 / 40')
  await second.waitForTimeout(1000)
  await counted(second, '4 / 40')
  await second.context().close()
})

test('when the office has added goods to a transfer meanwhile, the clerk is informed before it is closed', async () => {
  const bill = billsOf(shop.sandbox.world, transferIn).find(
    (other) => other.inBillStatus === 0 && other.inStockId === 21 && !skuOf(other.lines[0]).uniqueMgt,
  )!
  const [line] = bill.lines
  const sku = skuOf(line)
  const before = lying(sku.skuId)
  bill.lines = [Object.assign(line, { outQty: 3 })]
  const page = await openHandheld('manager')
  await openJob(page, '入库扫描', '调拨入库扫描', bill.billCode)
  await tap(page, '开始扫描')
  await scanPieces(page, sku, 3)
  line.outQty = 5
  await tap(page, '完成')
  await tap(page, '扫描完成')
  await page.getByText('3 → 5').waitFor()
  await look(page, 'scan-job-changed')
  await tap(page, '仍然提交')
  await page.getByText('提交后单据关闭，下列商品不能再收').waitFor()
  await look(page, 'scan-job-short')
  await tap(page, '取消')
  await tap(page, '继续扫描')
  await scanPieces(page, sku, 2)
  await submit(page)
  await page.getByText('已生成单据').waitFor()
  expect(lying(sku.skuId) - before).toBe(5)
})

test('the outcome of a submission with a lost answer comes as a message, or is seen on the bill', async () => {
  const [trousers] = delivery().lines.map(skuOf)
  const before = lying(trousers.skuId)
  const page = await openHandheld('manager')
  await openJob(page, '入库扫描', '采购入库扫描', delivery().billCode)
  const loseAnswer = (path: string) =>
    page.route(
      path,
      async (route) => {
        await route.fetch()
        await route.abort()
      },
      { times: 1 },
    )

  await tap(page, '开始扫描')
  await scanPieces(page, trousers, 3)
  await loseAnswer('**/ScmArrivalOrderManager/CreateByScan')
  await submit(page)
  await page.getByText('已生成单据 CR').waitFor()
  await tap(page, '确定')
  expect(lying(trousers.skuId)).toBe(before + 3)

  // There is no such message for transfers.
  const transfer = billsOf(shop.sandbox.world, transferIn).find(
    (bill) => bill.inBillStatus === 0 && bill.inStockId === 21,
  )!
  const [first] = transfer.lines.map(skuOf)
  // Fills in the received quantities without a count, as the chain's setting KC0011 "1" does.
  for (const line of transfer.lines)
    Object.assign(line, { inQty: line.outQty, inBatchNo: line.batchNo, inCodes: structuredClone(line.outCodes) })
  const there = lying(first.skuId)
  await page.goto(`${shop.address}/#/pages/inv/inboundScanning/transferStockInScan/transferStockInScanList`)
  await page.locator('.bill-card', { hasText: transfer.billCode }).click()
  await tap(page, '开始扫描')
  await scanPieces(page, first, 1)
  await loseAnswer('**/InvMoveInoutManagement/CreateByScan')
  await submit(page)
  await tap(page, '已经入账')
  await page.getByText('已提交。', { exact: true }).waitFor()
  await look(page, 'scan-job-unanswered')
  expect(lying(first.skuId)).toBe(there + 1)
})

test('the second clerk sees what the first booked of a delivery, and no piece is booked twice', async () => {
  const [trousers] = delivery().lines.map(skuOf)
  const before = lying(trousers.skuId)
  const [first, second] = await Promise.all(
    ['manager', 'area'].map(async (account) => {
      const page = await openHandheld(account)
      await openJob(page, '入库扫描', '采购入库扫描', delivery().billCode)
      await tap(page, '开始扫描')
      return page
    }),
  )
  await scanPieces(first, trousers, 10)
  await scanPieces(second, trousers, 8)
  await submit(first)
  await first.getByText('已生成单据 CR').waitFor()
  await tap(second, '完成')
  await tap(second, '扫描完成')
  await second.getByRole('alertdialog').getByRole('button', { name: '返回' }).click()
  await second.locator('.scan-job-head', { hasText: '8 / 30' }).waitFor()
  await look(second, 'scan-job-colleague')
  expect(lying(trousers.skuId)).toBe(before + 10)

  await tap(second, '继续扫描')
  await second.getByRole('switch', { name: '反扫' }).click()
  await scanPieces(second, trousers, 2)
  await submit(second)
  await second.getByText('已生成单据 CR').waitFor()
  expect(lying(trousers.skuId)).toBe(before + 16)
})

test('a shipment is picked by one clerk and reviewed by another before it leaves', async () => {
  const { world } = shop.sandbox
  const note = billsOf(world, shipment).find((bill) => bill.stockId === 21)!
  const skus = note.lines.map(skuOf)
  const before = skus.map(({ skuId }) => lying(skuId))
  const begin = async (account: string, kind: string) => {
    const page = await openHandheld(account)
    await openJob(page, '出库扫描', kind, note.billCode)
    return page
  }
  const [picker, late] = [await begin('manager', '销售出库扫描'), await begin('area', '销售出库扫描')]
  await tap(picker, '开始扫描')
  await picker.getByRole('alertdialog').getByRole('button', { name: '开始扫描' }).click()
  for (const sku of skus) await scanPieces(picker, sku, 1)
  // The clerk who is too late sees a message.
  await tap(late, '开始扫描')
  await late.getByText('当前单据已被占用').waitFor()
  await submit(picker)
  await picker.getByText('操作成功').waitFor()
  expect(skus.map(({ skuId }) => lying(skuId))).toEqual(before)

  const reviewer = await begin('area', '销售出库复核扫描')
  await tap(reviewer, '开始扫描')
  await reviewer.getByRole('alertdialog').getByRole('button', { name: '开始扫描' }).click()
  for (const sku of skus) await scanPieces(reviewer, sku, 1)
  await submit(reviewer)
  await reviewer.getByText('已生成单据 XC').waitFor()
  await look(reviewer, 'scan-job-reviewed')
  expect(skus.map(({ skuId }) => lying(skuId))).toEqual(before.map((qty) => qty - 1))
  expect(billsOf(world, outbound).at(-1)).toMatchObject({ status: 4, stockId: 21 })
})
