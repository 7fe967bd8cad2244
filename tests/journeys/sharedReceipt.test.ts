import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { transferOut } from '../../server/sandbox/bills/transfer'
import { billsOf } from '../../server/sandbox/engine/bills'
import { stock } from '../../server/sandbox/engine/stock'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { closeBrowser, look, openDevice, phone, scan, signIn, startServer, tap } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

const receiptPage = 'pages/inv/transferReceipt/transferReceiptModify'
const pieces = (code: string, count: number) => Array<string>(count).fill(code)
const received = (page: Page, count: number) =>
  page
    .locator(`[data-route="${receiptPage}"]`)
    .locator('.count-sum', { hasText: `调入 ${count}` })
    .waitFor()

async function openReceipt(account: string, id: number) {
  const page = await openDevice(phone)
  await signIn(page, shop.address, account)
  await page.evaluate((address) => void (location.hash = address), `/${receiptPage}?id=${id}`)
  await page.getByRole('button', { name: '扫描', exact: true }).waitFor()
  return page
}

test('every piece of a receipt counts once, despite two clerks, a lost answer and a reload', async () => {
  const { world } = shop.sandbox
  const bill = billsOf(world, transferOut).find(
    (other) => other.outBillStatus === 4 && other.inBillStatus === 0 && Number(other.inStockId) === 21,
  )!
  const plain = catalogue(world).skus.filter(
    (other) => other.status && !other.uniqueMgt && !other.lotMgt && !other.isCombine,
  )
  const [shirt, coat] = plain
  // Four of one kind and three of the other are on their way.
  bill.lines = [
    [shirt, 4],
    [coat, 3],
  ].map(([goods, outQty], index) => ({
    id: 90_001 + index,
    skuId: (goods as typeof shirt).skuId,
    batchNo: '',
    outQty,
    outBatchNo: '',
    outCodes: [],
    inQty: 0,
    inBatchNo: '',
    inCodes: [],
    remark: '',
  }))
  const before = [shirt, coat].map(({ skuId }) => stock(world).qty(21, skuId))

  const first = await openReceipt('manager', bill.id)
  const second = await openReceipt('office', bill.id)
  await scan(first, ...pieces(shirt.barcode, 2))
  await received(first, 2)
  // The second clerk's page still shows the receipt without the first clerk's pieces. This clerk's pieces are added to the
  // present receipt.
  await scan(second, coat.barcode)
  await received(second, 3)
  await scan(first, coat.barcode)
  await received(first, 4)

  // The pieces are saved, but the response never arrives, and the page is reloaded.
  await first.evaluate(() => {
    const { fetch } = window
    window.fetch = async (input, init) => {
      const reply = await fetch(input, init)
      if (String(input).includes('InvMoveInManagement/Update')) throw new TypeError('connection lost')
      return reply
    }
  })
  await scan(first, ...pieces(shirt.barcode, 2))
  await first.getByText('没有收到保存结果').waitFor()
  await look(first, 'receipt-unanswered')
  await first.reload()
  await tap(first, '已经保存')
  await received(first, 6)
  await scan(first, coat.barcode)
  await first.getByText('数量一致').waitFor()

  await tap(first, '送审')
  await tap(first, '审核')
  await tap(first, '确定')
  await first.locator('.bill-head', { hasText: '已生效' }).waitFor()
  expect([shirt, coat].map(({ skuId }) => stock(world).qty(21, skuId))).toEqual([before[0] + 4, before[1] + 3])
})
