import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { playBackEnd, refused } from '#test/backEnd'
import { storage } from '#test/storage'
import { state, type PrintConfig } from '@/store'
import { clearQueue, printQueue } from '../queue/printQueue'
import type { CounterPrintItem } from './counterItems'
import { PrintExecution } from './PrintExecution'

const item = {
  billCode: 'XS1',
  billDate: '2026-01-02T03:04:05Z',
  detailList: [
    { productId: 7, qty: 2, productName: '拿铁' },
    { productId: 8, qty: 1, productName: '衬衫' },
  ],
}
const kitchen: CounterPrintItem = {
  id: 1,
  templateType: 1,
  appPrintType: 8,
  appPrintPort: '10.0.0.1',
  printCount: 1,
  productIds: [7],
  isSettlementPrint: true,
  basShiftPrintTemplateDtlDto: [{ printItemId: 4 }],
}

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  state.organizationParameter = { SD0163: '1' }
})
afterEach(() => {
  clearQueue()
  Object.assign(printQueue, { printing: [], failed: [] })
  state.organizationParameter = null
  vi.unstubAllGlobals()
})

/** The queued papers: the first is taken by its printer at once. */
const queued = () =>
  [...printQueue.printing, ...printQueue.waiting].map(({ paper }) =>
    paper.kind === 'kitchen'
      ? paper.lines
          .flatMap((line) => (typeof line === 'string' ? [] : line.columns))
          .filter((text) => /拿铁|衬衫|总数/.test(text))
          .join(' ')
      : paper.kind,
  )
const print = (kitchenReceipts: CounterPrintItem[], printSettlement = true) =>
  PrintExecution({ KitchenReceiptData: { item, kitchenReceipts, printSettlement } })

test.each<[string, Partial<CounterPrintItem>, string[]]>([
  ['a kitchen gets its own goods', {}, ['拿铁 商品总数：2']],
  ['or all of them', { applyAllProduct: true }, ['拿铁 衬衫 商品总数：3']],
  ['nothing of it is made there', { productIds: [9] }, []],
  ['a product that is only named alike isn’t meant', { productIds: ['7'] as never }, []],
  ['it prints only when it is asked to', { isSettlementPrint: false }, []],
  ['no design', { basShiftPrintTemplateDtlDto: [] }, []],
  ['no printer', { appPrintType: 0 }, []],
  ['no copies', { printCount: undefined }, []],
])('kitchen tickets of a settled sale: %s', async (_case, changes, papers) => {
  await print([{ ...kitchen, ...changes }])
  expect(queued()).toEqual(papers)
})

test("a kitchen with an unusable printer or design doesn't keep the others from their tickets", async () => {
  await expect(
    print(
      [
        { ...kitchen, appPrintType: 2 },
        { ...kitchen, basShiftPrintTemplateDtlDto: [{ printItemId: 3, itemValue: '[' }] },
        kitchen,
      ],
      false,
    ),
  ).rejects.toThrow('未设置打印类型')
  expect(queued()).toEqual(['拿铁 商品总数：2'])
})

test('a shop without kitchens prints no kitchen tickets', async () => {
  state.organizationParameter = { SD0163: '0' }
  await print([kitchen])
  expect(queued()).toEqual([])
})

test('a receipt has the copies and QR codes of its design, and leaves out a code that fails', async () => {
  storage.set('apiUrl', { baseIP: 'https://erp.test' })
  storage.set('aliToken', 'Bearer T')
  state.getInfo = { printerType: 7, printTicketEnabled: true, ticketPrintingNumber: 5 } as PrintConfig
  const design = {
    basShiftPrintTemplateDtlDto: [{ printItemId: 2, childNodes: [{ templateTypeCode: 'smallTicketNoEcode' }] }],
  }
  const replies = {
    'SdPosConfig/GetPrintTemplateInfo': { printingNumber: 2, mobilePrintTemplateDto: design },
    'SdPosConfig/GetQrCode': 'QR',
  }
  const receipt = {
    PrintingDataForReceipts: { item: { ...item, smallTicketNo: 'A7' }, printSettlement: true, SD0015: '' },
  }
  const backEnd = playBackEnd(replies)
  await PrintExecution(receipt)
  playBackEnd({ ...replies, 'SdPosConfig/GetQrCode': refused('维护中') })
  await PrintExecution(receipt)
  expect(backEnd.sent('SdPosConfig/GetQrCode')).toEqual([{ str: 'A7' }])
  expect([...printQueue.printing, ...printQueue.waiting]).toMatchObject([
    { copies: 2, priority: true, paper: { blocks: [{ lines: [{ base64: 'QR' }] }] } },
    { copies: 2, paper: { blocks: [{ lines: [] }] } },
  ])
})
