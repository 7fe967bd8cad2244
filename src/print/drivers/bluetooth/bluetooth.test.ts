import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Bluetooth } from '@/platform'
import { shownToast } from '@/platform/feedback/toast'
import { receiptDesign, sale } from '#test/receipt'
import { storage } from '#test/storage'
import { queueReceipt } from '../../receipts/queueReceipt'
import { printQueue } from '../../queue/printQueue'

let written: number[]
let calls: string[]
let radio: Bluetooth
const timedOut = { errCode: 10_012 }
beforeEach(() => {
  vi.useFakeTimers()
  for (const method of ['error', 'warn'] as const) vi.spyOn(console, method).mockImplementation(() => {})
  written = []
  calls = []
  const note = <T>(name: string, answer: T) =>
    vi.fn((..._args: unknown[]) => (calls.push(name), Promise.resolve(answer)))
  radio = {
    open: note('open', undefined),
    close: note('close', undefined),
    search: note('search', undefined),
    stopSearch: note('stopSearch', undefined),
    connected: note('connected', []),
    connect: note('connect', undefined),
    disconnect: note('disconnect', undefined),
    services: note('services', ['battery', 'print']),
    writable: async (_id, service) => (service === 'print' ? ['slow', 'fast'] : []),
    write: vi.fn(async (_device: string, _service: string, entrance: string, bytes: Uint8Array) => {
      expect([entrance, bytes.length <= 15]).toEqual(['fast', true])
      written.push(...bytes)
    }),
  }
  window.nativeShell = { plugins: { Bluetooth: radio } }
  storage.set('posdeviceId', 'P1')
})
afterEach(() => {
  Object.assign(printQueue, { waiting: [], printing: [], failed: [] })
  storage.remove('posdeviceId', 'posserviceId', 'poswriteId')
  delete window.nativeShell
  vi.useRealTimers()
})

const receipt = (billCode = 'XS1', template = receiptDesign) =>
  queueReceipt({
    kind: 'sale',
    values: { ...sale, billCode },
    template,
    pcTemplate: undefined,
    printerType: 2,
    ip: '',
    copies: 1,
  })
async function seconds(count: number) {
  await vi.dynamicImportSettled()
  await vi.advanceTimersByTimeAsync(count * 1000)
}
/** The text of the paper's lines, without the commands for its look. */
const lines = () =>
  new TextDecoder('gb18030')
    .decode(Uint8Array.from(written))
    // eslint-disable-next-line no-control-regex
    .replace(/\x1b@|[\x1b\x1d][a!]./gs, '')
    .split('\n')
    .filter((line) => line)

test('a Bluetooth receipt has the usual lines, and the printer is disconnected afterwards', async () => {
  receipt()
  await seconds(10)
  const rule = '-'.repeat(32)
  expect(lines()).toEqual([
    '人民路店',
    '积分 :120',
    rule,
    '单号 :XS1',
    '备注 :',
    rule,
    '商品',
    '零售价    折扣    数量      金额',
    rule,
    '衬衫',
    '99.75        1    2      199.5元',
    '数量 :2          应收 :199.5',
    '优惠 :0          实收 :199.5',
    rule,
    '支付明细',
    '美元 :$14(99.5)',
    '现金 :100',
    '找零金额 :0.5',
    '谢谢惠顾',
  ])
  expect(calls).toEqual(['open', 'connected', 'connect', 'services', 'disconnect', 'close'])
})

test('a shop that has designed no receipt gets a plain one', async () => {
  receipt('XS1', {})
  await seconds(10)
  expect(lines()).toEqual(
    expect.arrayContaining([
      '会员卡原有积分:120',
      '会员卡本次使用积分:20',
      '衬衫',
      '-                 2      199.5元',
      '合   计               ￥199.5',
      '单号:XS1',
    ]),
  )
})

test('Bluetooth receipts print one after the other, even if parts have to be sent again', async () => {
  vi.mocked(radio.write).mockRejectedValueOnce({ errCode: 10_008 }).mockRejectedValueOnce({ errCode: 10_008 })
  receipt('XS1')
  receipt('XS2')
  await seconds(20)
  expect(lines().filter((line) => /单号|谢谢/.test(line))).toEqual(['单号 :XS1', '谢谢惠顾', '单号 :XS2', '谢谢惠顾'])
})

test.each<[string, (radio: Bluetooth) => void, string]>([
  [
    'Bluetooth is off',
    ({ open }) => vi.mocked(open).mockRejectedValue({ errCode: 10_001 }),
    '初始化蓝牙模块失败,请检查是否打开蓝牙功能',
  ],
  ['out of reach', ({ connect }) => vi.mocked(connect).mockRejectedValue(timedOut), '打印失败,请重试'],
  ['silent', ({ connect }) => vi.mocked(connect).mockReturnValue(new Promise(() => {})), '打印失败,请重试'],
  ['carried away in the middle', ({ write }) => vi.mocked(write).mockRejectedValue(timedOut), '打印中断'],
])(
  'a receipt that a Bluetooth printer fails to print waits among the failed ones: %s',
  async (_case, prepare, words) => {
    prepare(radio)
    receipt()
    await seconds(80)
    expect(printQueue).toMatchObject({
      printing: [],
      failed: [{ billCode: 'XS1', error: expect.stringContaining(words) }],
    })
  },
)

test('a printer that is off is reported after the first try, and still prints at the seventh', async () => {
  const tenSeconds = () => new Promise<never>((_answer, fail) => setTimeout(() => fail(timedOut), 10_000))
  for (let attempt = 0; attempt < 6; attempt++) vi.mocked(radio.connect).mockImplementationOnce(tenSeconds)
  receipt()
  await seconds(11)
  expect(shownToast.now?.text).toContain('蓝牙打印机没有连接上')
  expect(printQueue.failed).toEqual([])
  await seconds(70)
  expect(lines()).toContain('单号 :XS1')
})

test.each([
  ['names its services late is waited for', [[], ['print']], undefined],
  ['names none is no printer', [], '这个蓝牙设备不是打印机'],
])('a Bluetooth device that %s', async (_case, answers, fault) => {
  vi.mocked(radio.services).mockResolvedValue([])
  for (const services of answers) vi.mocked(radio.services).mockResolvedValueOnce(services)
  receipt()
  await seconds(10)
  expect(printQueue.failed[0]?.error).toEqual(fault)
  expect(lines().includes('单号 :XS1')).toBe(!fault)
})

test('a receipt without a chosen printer points the user to the print settings', async () => {
  storage.remove('posdeviceId')
  receipt()
  await seconds(1)
  expect(printQueue.failed[0].error).toBe('请在打印设置选择打印机')
})
