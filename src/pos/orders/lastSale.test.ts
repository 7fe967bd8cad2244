import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { learnTime } from '@/common'
import { PrintExecution, printQueue } from '@/print'
import { noConnection, openPage, storeUser, type Replies, type Sent } from '#test/openPage'
import { storage } from '#test/storage'
import { login, shop } from '#test/till'
import { printOwed } from './lastSale'

vi.mock('@/print', async (original) => ({ ...(await original<object>()), PrintExecution: vi.fn(async () => 0) }))

let page: Awaited<ReturnType<typeof openPage>>
beforeEach(() => void vi.mocked(PrintExecution).mockClear())
afterEach(() => page.close())
const shows = (text: string) => vi.waitFor(() => expect(page.text()).toContain(text))
/** What went to the printers: the receipt's order, and the drinks that the kitchen makes. */
const papers = () =>
  vi
    .mocked(PrintExecution)
    .mock.calls.map(([{ PrintingDataForReceipts: receipt, KitchenReceiptData: kitchen }]) => [
      receipt?.item.billCode,
      kitchen?.item.detailList.map(({ qty }) => qty),
    ])

const replies: Replies = {
  ...shop,
  'SdPosOrder/Create': { id: 7, billCode: 'XS1' },
  'SdPosConfig/getInfo': { items: [{ printerType: 7 }] },
  'SdCounter/GetCounterPrintList': [],
  'SdPosOrder/UpdateOrderPrintCount': null,
}
const printValue = { billCode: 'XS1', detailList: [{ seq: 1, qty: '1.00' }] }
async function open(more: Replies, left: object = { posLogin: login }) {
  const route = '/pages/mobilePOS/POSCashier/POSCashier'
  page = await openPage(route, { user: storeUser, replies: { ...replies, ...more }, storage: { ...left } })
  await shows('结算')
}
async function scan() {
  await page.type('扫描或输入条码', '6901')
  await page.tap('查询')
  await shows('共 1 件')
}
async function sell() {
  await scan()
  await page.tap('结算')
  await shows('现金')
  await page.tap('现金', '面额', '100', '确认', '完成收款')
  await shows('补打')
}

// First in this file: later tests know these printers.
test("a shop without kitchens prints its receipts, even if the kitchen printers can't be loaded", async () => {
  await open({ 'SdCounter/GetCounterPrintList': noConnection(), 'SdPosOrder/GetOrderPrintValue': printValue })
  await sell()
  await vi.waitFor(() => expect(papers()).toEqual([['XS1', [1]]]))
})

test('unprinted papers of a sale survive the next customer and a restart, and are printed once', async () => {
  await open({ 'SdPosOrder/GetOrderPrintValue': noConnection() })
  await sell()
  await shows('单据还没有打印')
  // So soon the same code would count as the same piece.
  await new Promise((resolve) => setTimeout(resolve, 320))
  await scan()
  await page.tap('补打')
  expect(page.text()).toContain('单据还没有打印')
  expect(papers()).toEqual([])

  const left = storage.left()
  page.close()
  await open({ 'SdPosOrder/GetOrderPrintValue': printValue }, left)
  await vi.waitFor(() => expect(papers()).toEqual([['XS1', [1]]]))
  await vi.waitFor(() => expect(page.text()).not.toContain('补打'))
})

test('orders answered without an id are printed by number, even at another counter after a restart', async () => {
  const ids: Record<string, number> = {}
  const byNumber: Replies = {
    'SdPosOrder/Create': ({ fields }: Sent) => ({
      billCode: (fields.sdPosOrderInputDto as { billCode: string }).billCode,
    }),
    'SdPosOrder/AppQueryOnDuty': ({ fields: { billCode, counterIds } }: Sent) => {
      const id = !(counterIds as number[]).length && ids[String(billCode)]
      return { items: id ? [{ id, billCode }] : [] }
    },
    'SdPosOrder/GetOrderPrintValue': ({ fields }: Sent) => ({ ...printValue, billCode: `paper ${String(fields.Id)}` }),
  }
  await open(byNumber)
  for (const number of ['XS1', 'XS2']) {
    page.replies['SdPosOrder/GetBillCode'] = number
    await sell()
    await shows('单据还没有打印')
    await new Promise((resolve) => setTimeout(resolve, 320))
  }
  expect(page.sent('SdPosOrder/Create')).toHaveLength(2)

  const left = storage.left()
  page.close()
  Object.assign(ids, { XS1: 7, XS2: 8 })
  await open(byNumber, { ...left, posLogin: { ...login, counterId: 99 } })
  await vi.waitFor(() =>
    expect(
      papers()
        .map(([number]) => number)
        .toSorted(),
    ).toEqual(['paper 7', 'paper 8']),
  )
  expect(page.sent('SdPosOrder/Create')).toEqual([])
})

test("papers that couldn't be made for a day are given up, even at a till that stays open", async () => {
  await open({ 'SdPosOrder/GetOrderPrintValue': noConnection() })
  await sell()
  await shows('单据还没有打印')
  page.replies['SdPosOrder/GetOrderPrintValue'] = printValue
  learnTime(new Date(Date.now() + 2 * 86_400_000).toUTCString(), Date.now())
  await printOwed()
  expect(papers()).toEqual([])
  expect(page.text()).not.toContain('单据还没有打印')
  learnTime(new Date().toUTCString(), Date.now())
})

test("a till that stays open doesn't ask the next day about a paper that failed", async () => {
  await open({})
  const failed = { id: 1, billCode: 'XS1', copies: 1, printerType: 8, ip: '10.0.0.1', priority: false }
  const now = Date.now()
  printQueue.failed = [{ ...failed, paper: { kind: 'kitchen', lines: [] }, timestamp: now, failedTime: now }]
  await printOwed()
  await shows('后厨单没有打印')
  learnTime(new Date(Date.now() + 2 * 86_400_000).toUTCString(), Date.now())
  await printOwed()
  await vi.waitFor(() => expect(page.text()).not.toContain('后厨单没有打印'))
  learnTime(new Date().toUTCString(), Date.now())
})

test("the till doesn't claim to have reprinted a receipt that couldn't be made", async () => {
  await open({
    'SdPosConfig/getInfo': { items: [{ printerType: 7, printTicketEnabled: true }] },
    'SdPosOrder/GetOrderPrintValue': noConnection(),
  })
  await sell()
  await shows('单据还没有打印')
  page.replies['SdPosOrder/GetOrderPrintValue'] = printValue
  vi.mocked(PrintExecution).mockRejectedValue(new Error('没有打印模板'))
  await page.tap('补打')
  await shows('没有打印模板')
  vi.mocked(PrintExecution).mockReset().mockResolvedValue(0)
  expect(page.text()).not.toContain('已补打')
})

test("papers of the last sale are still printed after the device's clock was set right", async () => {
  const now = Date.now.bind(Date)
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => now() - 2 * 86_400_000)
  const learn = () => learnTime(new Date(now()).toUTCString(), Date.now())
  learn()
  await open({ 'SdPosOrder/GetOrderPrintValue': noConnection() })
  await sell()
  const left = storage.left()
  page.close()
  clock.mockRestore()
  learn()
  await open({ 'SdPosOrder/GetOrderPrintValue': printValue }, left)
  await vi.waitFor(() => expect(papers()).toEqual([['XS1', [1]]]))
})

test('the last sale can be reprinted after a restart, with its receipt alone', async () => {
  await open({ 'SdPosOrder/GetOrderPrintValue': printValue })
  await sell()
  await vi.waitFor(() => expect(papers()).toEqual([['XS1', [1]]]))
  const left = storage.left()
  page.close()
  await open({ 'SdPosOrder/GetOrderPrintValue': printValue }, left)
  await shows('补打')
  await page.tap('补打')
  await vi.waitFor(() => expect(papers().slice(1)).toEqual([['XS1', undefined]]))
  await shows('已补打')
  await scan()
  expect(page.text()).not.toContain('收款成功')
})
