import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { storage } from '@/platform'
import { recordingPlugin, receiptDesign, sale } from '#test/receipt'
import { storage as device } from '#test/storage'
import { queueReceipt } from '../../receipts/queueReceipt'
import type { PrintTask } from '../../queue/task'
import {
  clearQueue,
  enqueuePrint,
  printQueue,
  retrySingleFailedTask,
  recoverPapers,
  retryReceipt,
} from '../../queue/printQueue'

let calls: string[]
/** The printer's answer to whether it is ready; none where it is silent. */
let ready: { code: number | string } | undefined
beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'error').mockImplementation(() => {})
  calls = []
  ready = { code: '1' }
  const answer = (reply: (answer?: object) => void) => ready && reply(ready)
  window.nativeShell = {
    plugins: { PosPrinterModule: recordingPlugin(calls, { IsConnect: answer, IsConnect_Label: answer }) },
  }
})
afterEach(() => {
  Object.assign(printQueue, { waiting: [], printing: [], failed: [] })
  delete window.nativeShell
  vi.useRealTimers()
})

/** Waits for the printer's code, which is loaded with its first paper, and lets the seconds pass. */
async function seconds(count: number) {
  await vi.dynamicImportSettled()
  await vi.advanceTimersByTimeAsync(count * 1000)
}
const receipt = (billCode = 'XS1', more = {}) =>
  queueReceipt({
    kind: 'sale',
    values: { ...sale, billCode },
    template: receiptDesign,
    pcTemplate: undefined,
    printerType: 7,
    ip: '',
    copies: 1,
    ...more,
  })
const ticket = (billCode: string, printerType = 7, ip = '') =>
  enqueuePrint({
    paper: { kind: 'kitchen', lines: [{ columns: [billCode], size: 'small' }] },
    billCode,
    copies: 1,
    printerType,
    ip,
    priority: false,
  })
const kept = () =>
  Object.entries(device.left()).flatMap(([name, tasks]) =>
    name.startsWith('unprinted:') ? (tasks as PrintTask[]) : [],
  )
const printed = () =>
  calls.filter((call) => /^PrintText (T\d|单号)/.test(call)).map((call) => /(T\d|XS\d)/.exec(call)![0])

test("the till's built-in printer prints the designed receipt with its pictures", async () => {
  receipt()
  await seconds(1.1)
  expect(
    calls
      .filter((call) => !call.startsWith('AddFeedLine 10,'))
      .map((call) => call.replace(/,SunMiPrinter$| SunMiPrinter$/, '')),
  ).toEqual([
    'PrinterInit',
    'StartConnect',
    'IsConnect',
    'PrintInit',
    'PrintText 人民路店\n,false,1,34,0,0',
    'PrintText 积分 :120\n\n,true,0,20,0,0',
    'PrintDividingLine 1,2',
    'PrintText 单号 :XS1\n\n,false,0,20,0,0',
    'PrintText 备注 :\n\n,false,0,20,0,0',
    'PrintPicture QR,1,150,150',
    'PrintText 商品\n,false,0,20,0,0',
    'PrintText 零售价·3·折扣·4·数量·5·金额\n,false,0,20,0,0',
    'PrintDividingLine 1,2',
    'PrintText 衬衫\n,false,0,20,0,0',
    'PrintText 99.75·7·1·4·2·7·199.5\n,false,0,20,0,0',
    'PrintDividingLine 1,2',
    'PrintText 数量 :2·8·应收 :199.5\n,false,0,20,0,0',
    'PrintText 优惠 :0·8·实收 :199.5\n,false,0,20,0,0',
    'PrintDividingLine 1,2',
    'PrintText 支付明细\n,false,0,20,0,0',
    'PrintText 美元 :$14(99.5)\n,false,2,20,0,0',
    'PrintText 现金 :100\n,false,2,20,0,0',
    'PrintText 找零金额 :0.5\n,false,2,20,0,0',
    'PrintDividingLine 1,2',
    'PrintText 谢谢惠顾\n,false,0,20,0,0',
    'PrintPicture AD,1,300,300',
    'PrintPicture LINK,1,300,300',
    'PrintText 电子小票\n,false,1,20,0,0',
    'AddFeedLine 60',
    'AddCutterPaperFeeding 1,10',
    'StartPrint',
    'CloseConnect',
  ])
})

test('receipts go before tickets that wait', async () => {
  ticket('T1')
  ticket('T2')
  receipt('XS3')
  await seconds(4)
  expect(printed()).toEqual(['T1', 'XS3', 'T2'])
})

test("a silent printer's papers fail after twenty seconds, and those of other printers don't", async () => {
  ready = undefined
  for (const code of ['T1', 'T2', 'T3']) ticket(code, 8, '10.0.0.1')
  ticket('T4', 8, '10.0.0.2')
  await seconds(21)
  expect(printQueue.failed.map(({ billCode, error }) => [billCode, error])).toEqual(
    ['T1', 'T2', 'T3'].map((code) => [code, '打印机连接失败']),
  )
  ready = { code: 1 }
  await seconds(2)
  expect(printed()).toEqual(['T4'])

  // The paper that was tapped twice is printed once.
  const [, second] = printQueue.failed
  expect([retrySingleFailedTask(second), retrySingleFailedTask(second)]).toEqual([true, false])
  await seconds(2)
  expect(printed()).toEqual(['T4', 'T2'])
})

test('printers that are off hold up the others once, and not with each order', async () => {
  ready = undefined
  ticket('T1', 8, '10.0.0.1')
  await seconds(21)
  ready = { code: 1 }
  ticket('T2', 8, '10.0.0.2')
  await seconds(2)
  // With the next order, the printer that was off is tried after the others, and prints its papers in their order.
  for (const [code, ip] of [
    ['T3', '10.0.0.2'],
    ['T4', '10.0.0.1'],
    ['T5', '10.0.0.1'],
    ['T6', '10.0.0.2'],
  ])
    ticket(code, 8, ip)
  await seconds(5)
  expect(printed()).toEqual(['T2', 'T3', 'T6', 'T4', 'T5'])
})

test("papers that print while another group signs in are removed from their own group's list", async () => {
  ticket('T1')
  ticket('T2')
  await seconds(0.5)
  storage.belongTo('2')
  expect(printQueue.waiting).toEqual([])
  ticket('T3')
  await seconds(4)
  expect(printed()).toEqual(['T1', 'T2', 'T3'])
  ready = undefined
  ticket('T4')
  expect(kept().map(({ billCode }) => billCode)).toEqual(['T4'])
  storage.belongTo('')
  expect(kept()).toEqual([])
  expect(printQueue.printing).toEqual([])
})

test('unprinted papers of a closed window are taken over once, and an open window keeps its own', async () => {
  const request = async (name: string, _options: object, hold: () => unknown) => {
    if (name === 'unprinted:there') throw new Error('taken')
    await hold()
  }
  Object.defineProperty(navigator, 'locks', { value: { request }, configurable: true })
  for (const window of ['there', 'gone']) device.set(`unprinted:${window}`, [{ billCode: window }])
  // As stored by versions with one list for all windows.
  device.set('unprinted', [{ billCode: 'before' }])
  await recoverPapers()
  await recoverPapers()
  Reflect.deleteProperty(navigator, 'locks')
  expect(printQueue.failed.map(({ billCode }) => billCode)).toEqual(['gone', 'before'])
  expect(device.get('unprinted:there')).toEqual([{ billCode: 'there' }])
  device.remove('unprinted:there')
})

test('asking for a receipt that is under way prints no second one', async () => {
  ready = { code: 0 }
  receipt('XS1')
  expect(retryReceipt('XS1')).toBe(true)
  await seconds(21)
  ready = { code: 1 }
  expect([retryReceipt('XS1'), retryReceipt('XS1'), retryReceipt('XS2')]).toEqual([true, true, false])
  await seconds(3)
  expect(printed()).toEqual(['XS1'])
  expect(retryReceipt('XS1')).toBe(false)
})

test("a retried kitchen ticket isn't taken for the receipt of its order, though both have priority", async () => {
  ready = undefined
  ticket('XS1')
  await seconds(21)
  retrySingleFailedTask(printQueue.failed[0])
  expect(retryReceipt('XS1')).toBe(false)
  await seconds(21)
  expect([retryReceipt('XS1'), printQueue.failed.length]).toEqual([false, 1])
})

test('the picture of the receipt number prints in every part of the design that has it', async () => {
  const childNodes = [
    { templateTypeCode: 'smallTicketNoEcode' },
    { templateTypeCode: 'billCode', templateName: '单号' },
  ]
  receipt('XS1', {
    template: { basShiftPrintTemplateDtlDto: [2, 3, 4, 5].map((printItemId) => ({ printItemId, childNodes })) },
  })
  await seconds(2)
  expect([printed().length, calls.filter((call) => call.startsWith('PrintPicture QR')).length]).toEqual([4, 4])
})

test('clearing the queue drops the waiting papers, and the one being printed goes on', async () => {
  ticket('T1')
  ticket('T2')
  clearQueue()
  await seconds(3)
  expect(printed()).toEqual(['T1'])
})

test('a device without the printer plug-in says so', async () => {
  delete window.nativeShell
  receipt()
  await seconds(1)
  expect(printQueue.failed[0].error).toContain('本设备没有这种打印机')
})
