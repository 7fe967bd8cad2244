import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { receiptDesign, recordingPlugin, sale } from '#test/receipt'
import { printQueue } from '../queue/printQueue'
import { queueReceipt } from '../receipts/queueReceipt'

let calls: string[]
const plugIn = (name: string, answers = {}) =>
  void (window.nativeShell = { plugins: { [name]: recordingPlugin(calls, answers) } })
beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'error').mockImplementation(() => {})
  calls = []
})
afterEach(() => {
  Object.assign(printQueue, { waiting: [], printing: [], failed: [] })
  delete window.nativeShell
  vi.useRealTimers()
})

async function print(printerType: number, seconds = 2) {
  queueReceipt({
    kind: 'sale',
    values: sale,
    template: receiptDesign,
    pcTemplate: undefined,
    printerType,
    ip: '',
    copies: 1,
  })
  await vi.dynamicImportSettled()
  await vi.advanceTimersByTimeAsync(seconds * 1000)
  return printQueue.failed.map(({ error }) => error)
}
type Answer = (reply: { code: number }) => void

/** Says that a handheld's job has ended, or why not. */
const tellState = (key: number) => ({
  start: () => setTimeout(() => window.dispatchEvent(new CustomEvent('onPrintCallback', { detail: { key } }))),
})

test('a handheld prints values on wide lines, and empty ones as 0 or a blank', async () => {
  plugIn('LcPrinter', tellState(0))
  expect(await print(3)).toEqual([])
  const texts = calls
    .filter((call) => call.startsWith('printText2'))
    .map((call) => JSON.parse(call.slice(11)) as { content: string; offset: number; isBold: boolean })
  expect(
    texts
      .filter(({ content }) => !content.startsWith('__'))
      .map(({ content }) => content.trimEnd().replace(/ {2,}/g, (run) => `·${run.length}·`)),
  ).toEqual([
    '人民路店',
    '积分 :120',
    '单号 :XS1',
    '备注 :',
    '商品',
    '零售价·15·折扣·17·数量·17·金额',
    '衬衫',
    '99.75·19·1·17·2·17·199.5元',
    '数量 :2·32·应收 :199.5',
    '优惠 :0·32·实收 :199.5',
    '支付明细',
    '美元:$14(99.5)',
    '现金:100',
    '找零金额 :0.5',
    '谢谢惠顾',
    '关注我们',
    '电子小票',
  ])
  expect(calls.filter((call) => /start|init/.test(call))).toHaveLength(2)
})

test('a handheld has a plain receipt for shops that have designed none', async () => {
  plugIn('LcPrinter', tellState(0))
  queueReceipt({ kind: 'sale', values: sale, template: {}, pcTemplate: undefined, printerType: 3, ip: '', copies: 1 })
  await vi.dynamicImportSettled()
  await vi.advanceTimersByTimeAsync(2000)
  for (const text of ['人民路店', '订单号： XS1', '衬衫', '￥199.5']) expect(calls.join()).toContain(text)
})

test('an all-in-one till prints the designed receipt with its pictures', async () => {
  plugIn('CSNPrinterModule', { Connect: (_settings: object, connected: Answer) => connected({ code: 1 }) })
  expect(await print(5)).toEqual([])
  expect(
    calls.filter((call) => /TextOut|Picture|Reset/.test(call)).map((call) => call.replace(/^POS_(TextOut )?/, '')),
  ).toEqual([
    'Reset ',
    '人民路店,0,0,1,1,0,0',
    '积分 :120,0,0,0,0,0,8',
    '·31·,0,0,0,0,0,256',
    '单号 :XS1,0,0,0,0,0,0',
    '备注 :,0,0,0,0,0,0',
    'PrintPicture QR,384,0,0',
    '商品,0,0,0,0,0,0',
    '零售价·3·折扣·4·数量·5·金额,0,0,0,0,0,0',
    '·31·,0,0,0,0,0,256',
    '衬衫,0,0,0,0,0,0',
    '99.75·7·1·4·2·7·199.5,0,0,0,0,0,0',
    '·31·,0,0,0,0,0,256',
    '数量 :2·8·应收 :199.5,0,0,0,0,0,8',
    '优惠 :0·8·实收 :199.5,0,0,0,0,0,8',
    '·31·,0,0,0,0,0,256',
    '支付明细,0,0,0,0,0,0',
    '美元 :$14(99.5),0,0,0,0,0,0',
    '现金 :100,0,0,0,0,0,0',
    '找零金额 :0.5,0,0,0,0,0,0',
    '·31·,0,0,0,0,0,256',
    '谢谢惠顾,0,0,0,0,0,0',
    'PrintPicture AD,384,0,0',
    'PrintPicture LINK,384,0,0',
    '电子小票,0,0,0,0,0,0',
  ])
})

test('a USB printer reconnects after a lost connection, and cuts each copy', async () => {
  let isConnected = false
  plugIn('PadPrinterModule', {
    IsConnect: (answer: Answer) => answer({ code: Number(isConnected) }),
    StartConnect: () => (isConnected = true),
  })
  expect(await print(6)).toEqual([])
  const rule = `PrintTextLeft ${'-'.repeat(26)}\n`
  expect(calls).toEqual([
    'IsConnect ',
    'PadPrinterDestroy ',
    'StartConnect ',
    'IsConnect ',
    'PrintInit ',
    'PrintTextCenter 人民路店\n',
    'PrintTextLeft 积分 :120\n',
    rule,
    'PrintTextLeft 单号 :XS1\n',
    'PrintTextLeft 备注 :\n',
    'PrintPicture QR,200,2,1',
    'PrintTextLeft 商品\n',
    'PrintTextLeft 零售价·3·折扣·4·数量·5·金额\n',
    rule,
    'PrintTextLeft 衬衫\n',
    'PrintTextLeft 99.75·7·1·4·2·7·199.5\n',
    rule,
    'PrintTextLeft 数量 :2·8·应收 :199.5\n',
    'PrintTextLeft 优惠 :0·8·实收 :199.5\n',
    rule,
    'PrintTextLeft 支付明细\n',
    'PrintTextRight 美元 :$14(99.5)\n',
    'PrintTextRight 现金 :100\n',
    'PrintTextRight 找零金额 :0.5\n',
    rule,
    'PrintTextLeft 谢谢惠顾\n',
    'PrintTextCenter 关注我们\n',
    'PrintPicture AD,200,2,0',
    'PrintPicture LINK,200,2,1',
    'PrintTextCenter 电子小票\n',
    ...Array.from({ length: 5 }, () => 'PrintTextCenter ·4·\n'),
    'CutPaper ',
    'StartPrint ',
  ])
})

test.each<[string, number, string, object, string]>([
  ['a handheld without paper', 3, 'LcPrinter', tellState(3), '缺纸'],
  ['a handheld that says nothing', 3, 'LcPrinter', {}, '打印机没有回应'],
  [
    'an all-in-one till that is off',
    5,
    'CSNPrinterModule',
    { Connect: (_settings: object, connected: Answer) => connected({ code: 0 }) },
    '打印机连接失败',
  ],
  ['a silent one', 5, 'CSNPrinterModule', {}, '打印机连接失败'],
  ['a silent USB printer', 6, 'PadPrinterModule', {}, '打印机连接失败'],
  ['a device without such a printer', 6, 'LcPrinter', {}, '本设备不能连接USB打印机'],
])('%s: the receipt stands among the failed ones', async (_case, printerType, name, answers, words) => {
  plugIn(name, answers)
  expect(await print(printerType, 25)).toEqual([expect.stringContaining(words)])
})

const columns = (...fields: [string, string][]) => ({ value: fields.map(([name, value]) => ({ name, value })) })
const takings = {
  templateSize: '80mm',
  basShiftPrintTemplateDtlDto: [
    { printItemId: 1, itemValue: 'TOTAIL001?清单' },
    { printItemId: 2, itemValue: 'false' },
    { printItemId: 3, itemJson: JSON.stringify({ firstLine: columns(['商品', 'name']), secondLine: columns() }) },
    { printItemId: 4, itemValue: JSON.stringify(['TOTAIL005']) },
    { printItemId: 7, itemValue: 'TOTAIL0013' },
  ],
}
const connected = {
  Connect: (_settings: object, answer: Answer) => answer({ code: 1 }),
  IsConnect: (answer: Answer) => answer({ code: 1 }),
}

test.each<[string, number, string, object, string[]]>([
  [
    'built-in',
    7,
    'PosPrinterModule',
    connected,
    ['清单', '商品', '—', '衬衫', '—', '收款金额', '5', '—', '收款金额合计 :5'],
  ],
  [
    'handheld',
    3,
    'LcPrinter',
    tellState(0),
    ['清单', '商品', '衬衫', '—', '收款金额', '—', '5', '—', '收款金额合计 :5'],
  ],
  [
    'all-in-one',
    5,
    'CSNPrinterModule',
    connected,
    ['清单', '查询条件：今天', '商品', '—', '衬衫', '—', '收款金额', '5', '收款金额合计 :5'],
  ],
  [
    'USB',
    6,
    'PadPrinterModule',
    connected,
    ['清单', '查询条件 :今天', '商品', '—', '衬衫', '—', '收款金额', '5', '收款金额合计 :5'],
  ],
])(
  'the conditions and divider lines in a list of takings depend on the printer: %s',
  async (_case, printerType, name, answers, lines) => {
    plugIn(name, answers)
    const values = { title: '今天', dtls: [{ name: '衬衫' }], pays: [{ amount: 5 }], amount: 5 }
    queueReceipt({ kind: 'list', values, template: takings, pcTemplate: undefined, printerType, ip: '', copies: 1 })
    await vi.dynamicImportSettled()
    await vi.advanceTimersByTimeAsync(3000)
    const texts = calls
      .filter((call) => /^(PrintText|printText2|POS_TextOut|PrintDividingLine)/.test(call))
      .map((call) => {
        if (/DividingLine|·31·|-{9}|_{9}/.test(call)) return '—'
        return (/"content":"([^"]*?)(?:·|\\n|")/.exec(call)?.[1] ?? /^\S+ ([^\n,]*)/.exec(call)![1]).trim()
      })
    expect(texts.filter((text) => text && text !== '·4·')).toEqual(lines)
  },
)
