import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { noConnection, openPage, refused, storeUser, type Replies, type Sent } from '#test/openPage'
import { storage } from '#test/storage'

const call = (method: string) => `ReceiveAndInspectManagement/${method}`
const box = (id: number, receiptQty = 0, status = 0) => ({
  id,
  boxCode: `X${id}`,
  status,
  statusName: '',
  qty: 2,
  receiptQty,
  createdTime: '',
  receiptInspectionId: 70,
})

const line = (receiptQty = 0) => ({
  skuId: 11,
  productName: '上衣',
  barCode: '11',
  qty: 2,
  receiptQty,
  diffQty: 2 - receiptQty,
})

let page: Awaited<ReturnType<typeof openPage>>
let now = 0
/** The boxes as the back end has received them. */
let boxes: ReturnType<typeof box>[]
async function open(replies: Replies = {}, kept = {}) {
  boxes = [box(1), box(2)]
  page = await openPage('pages/inv/receiveAndInspect/receiveAndInspect', {
    user: storeUser,
    storage: kept,
    replies: {
      [call('BoxListByWaveNo')]: ({ fields }: Sent) =>
        ['W1', 'x2'].includes(String(fields.waveNo)) ? { waveNo: 'W1', ouId: 3, boxes } : refused('波次不存在'),
      [call('MoveOutListByWaveNo')]: { list: { items: [], totalCount: 0 } },
      [call('BoxDtlListByWaveNo')]: { list: { items: [line()], totalCount: 1 } },
      'SkuManagement/ScanCode': ({ fields }: Sent) =>
        fields.skuCode === '11' ? { skuId: 11, skuCode: 'S', barcode: '11' } : refused('条码不存在'),
      [call('CheckReceiptInspection')]: { islast: false },
      ...replies,
    },
  })
}
async function scan(code: string, answer: string) {
  now += 400
  await page.type(document.querySelector('.scan-desk input')!.getAttribute('placeholder')!, code)
  await page.tap('查询')
  await vi.waitFor(() => expect(document.querySelector('.scan-answer')?.textContent).toContain(answer))
}
beforeEach(() => void vi.spyOn(performance, 'now').mockImplementation(() => now))
afterEach(() => page?.close())

test('the receiving field takes waves, boxes and goods, and says which of them it expects', async () => {
  await open()
  await scan('11', '波次不存在')
  await scan('W1', '请扫描箱号')
  await scan('11', '请先选择箱号')
  await scan('x1', 'X1')
  await scan('99', '条码不存在')
  await scan('11', '上衣')
  expect(page.sent(call('CheckReceiptInspection'))).toEqual([
    { id: 70, boxCode: 'X1', skuId: 11, barCode: '11', productUniqueCode: '', qty: 1 },
  ])
  expect(document.querySelector('.wave-head .count-of')?.textContent).toBe('1 / 2')

  // Before the confirmation, the user is told of a colleague's piece, but not of the user's own.
  boxes = [box(1, 1), box(2, 1)]
  await page.tap('确认收货')
  await vi.waitFor(() => page.find('继续'))
  await page.tap('继续')
  await vi.waitFor(() => expect(page.text()).toContain('X2 0 / 2 → 1 / 2'))
  expect(page.text()).not.toContain('X1 0 / 2 → 1 / 2')
})

async function scanNextWave() {
  now += 400
  await page.type('扫描或输入箱号', 'W2')
  await page.tap('查询')
}
/** Receives the last box of a wave on this device. */
async function receiveLastBox(replies: Replies = {}) {
  await open({
    [call('BoxListByWaveNo')]: ({ fields }: Sent) =>
      fields.waveNo === 'W2' ? { waveNo: 'W2', ouId: 3, boxes: [box(5, 2, 2)] } : { waveNo: 'W1', ouId: 3, boxes },
    [call('QuickDelivery')]: () => void (boxes = [box(1, 2, 2), box(2, 2, 2)]),
    ...replies,
  })
  await scan('x2', 'X2')
  await page.tap('快速收货')
  await vi.waitFor(() => page.find('是否对当前箱进行快速收货？'))
  await page.tap('快速收货')
  await vi.waitFor(() => page.find('X2 已收完'))
}
test.each([
  ['the next one comes', scanNextWave],
  ['it is put aside', () => page.tap('更多', '换一个波次')],
])('a wave whose last box was received asks for confirmation before %s', async (_case, leave) => {
  await receiveLastBox()
  expect(document.querySelector('.scan-answer')).toBeNull()
  await leave()
  await vi.waitFor(() => page.find('W1 各箱已收完。是否确认收货？'))
  await page.tap('取消')
  await vi.waitFor(() => expect(document.querySelector('.wave-head')?.textContent ?? '').not.toContain('W1'))
  if (leave !== scanNextWave) return
  // A user who only looks at a wave is asked nothing.
  await vi.waitFor(() => expect(document.querySelector('.wave-head')?.textContent).toContain('W2'))
  await page.tap('更多', '换一个波次')
  await vi.waitFor(() => page.find('扫描波次号或箱号，开始收货'))
})

test('a wave whose confirmation fails stays, whichever way the user was about to leave it', async () => {
  await receiveLastBox({ [call('ConfirmDelivery')]: noConnection() })
  for (const [times, leave] of [() => page.tap('更多', '换一个波次'), scanNextWave].entries()) {
    await leave()
    await vi.waitFor(() => page.find('W1 各箱已收完。是否确认收货？'))
    await page.tap('确认收货')
    await vi.waitFor(() => expect(page.sent(call('ConfirmDelivery'))).toHaveLength(times + 1))
    await page.settle()
    expect(document.querySelector('.wave-head')?.textContent).toContain('W1')
  }
  expect(page.text()).not.toContain('没有计入')
})

test('a wave that a colleague has already confirmed can be left, and the user is told why', async () => {
  await receiveLastBox({ [call('ConfirmDelivery')]: refused('波次已确认收货') })
  await scanNextWave()
  await vi.waitFor(() => page.find('W1 各箱已收完。是否确认收货？'))
  await page.tap('确认收货')
  await vi.waitFor(() => expect(page.find('波次已确认收货').closest('.dialog')).toBeTruthy())
  await page.tap('确定')
  await vi.waitFor(() => expect(document.querySelector('.wave-head')?.textContent).toContain('W2'))
})

test.each([
  ['a colleague was faster', refused('波次已确认收货'), false],
  // Its transfer was filled in with the quantities that were sent, which doesn't prove the confirmation.
  ['the answer got lost', noConnection(), true],
])('leaving a wave after 确认收货 asks again only if the result is unknown: %s', async (_case, answer, isAsked) => {
  await receiveLastBox({
    [call('ConfirmDelivery')]: answer,
    [call('MoveOutListByWaveNo')]: { list: { items: [{ billCode: 'DR1', outQty: 4, inQty: 4 }], totalCount: 1 } },
    [call('BoxDtlListByWaveNo')]: { list: { items: [line(2)], totalCount: 1 } },
  })
  await page.tap('确认收货')
  await vi.waitFor(() => page.find('是否确认收货？'))
  await page.tap('确认收货')
  await vi.waitFor(() => expect(page.sent(call('ConfirmDelivery'))).toHaveLength(1))
  await page.settle()
  await scanNextWave()
  if (isAsked) await vi.waitFor(() => page.find('W1 各箱已收完。是否确认收货？'))
  if (isAsked) await page.tap('取消')
  await vi.waitFor(() => expect(document.querySelector('.wave-head')?.textContent).toContain('W2'))
})

test("a user isn't asked to confirm a wave whose last box a colleague has received", async () => {
  await open()
  await scan('W1', '请扫描箱号')
  boxes = [box(1, 2, 2), box(2, 2, 2)]
  document.dispatchEvent(new Event('visibilitychange'))
  await vi.waitFor(() => expect(document.querySelector('.wave-head')?.textContent).toContain('各箱已收完'))
  await page.tap('更多', '换一个波次')
  await vi.waitFor(() => page.find('扫描波次号或箱号，开始收货'))
})

test.each([
  [
    'received whole',
    async () => {
      await page.tap('快速收货')
      await vi.waitFor(() => page.find('是否对当前箱进行快速收货？'))
      await page.tap('快速收货')
    },
  ],
  ['scanned', () => scan('11', 'X2 已收完')],
])(
  "a wave asks for confirmation even if its boxes couldn't be loaded after the last one was %s",
  async (_case, receive) => {
    let isCut = false
    const receiveLast = () => {
      isCut = true
      boxes = [box(1, 2, 2), box(2, 2, 2)]
      return { islast: true }
    }
    await open({
      [call('BoxListByWaveNo')]: () => (isCut ? noConnection() : { waveNo: 'W1', ouId: 3, boxes }),
      [call('QuickDelivery')]: receiveLast,
      [call('CheckReceiptInspection')]: receiveLast,
    })
    await scan('x2', 'X2')
    await receive()
    await vi.waitFor(() => expect(isCut).toBe(true))
    await page.settle()
    isCut = false
    document.dispatchEvent(new Event('visibilitychange'))
    await vi.waitFor(() => expect(document.querySelector('.wave-head .count-of')?.textContent).toBe('2 / 2'))
    await page.tap('更多', '换一个波次')
    await vi.waitFor(() => page.find('W1 各箱已收完。是否确认收货？'))
  },
)

test('a piece counts for the box it was scanned for, and a box that was tapped since stays open', async () => {
  let answer = (_result: object) => {}
  await open({ [call('CheckReceiptInspection')]: () => new Promise((resolve) => (answer = resolve)) })
  await scan('x2', 'X2')
  await scan('11', '')
  await vi.waitFor(() => expect(page.sent(call('CheckReceiptInspection'))).toHaveLength(1))
  await page.tap('箱', 'X1')
  answer({ islast: false })
  await vi.waitFor(() => expect(document.querySelector('.scan-answer')?.textContent).toContain('上衣'))
  await vi.waitFor(() => expect(document.querySelector('.wave-head')?.textContent).toContain('X1'))
})

test('a piece that got no answer is asked about with its former count, even far down in a long box', async () => {
  const rows = Array.from({ length: 120 }, (_, index) => ({
    ...line(),
    skuId: index - 89,
    productName: `商品${index}`,
  }))
  rows[100] = line(1)
  const reply = ({ fields }: Sent) => ({
    list: { items: rows.slice(0, Number(fields.maxResultCount)), totalCount: rows.length },
  })
  await open({ [call('BoxDtlListByWaveNo')]: reply, [call('CheckReceiptInspection')]: noConnection() })
  await scan('x2', 'X2')
  await vi.waitFor(() => page.find('商品119'))
  rows[100] = line(2)
  await scan('11', '')
  await vi.waitFor(() => page.find('上衣：1 → 2'))
  await page.tap('已经计入')
  await vi.waitFor(() => expect(document.querySelector('.scan-answer')?.textContent).toContain('上衣'))
})

test.each([
  ['counts if the clerk says it was the clerk’s own', 1, '已经计入', '上衣'],
  ['doesn’t if it was a colleague’s', 1, '没有计入', '请再扫一次'],
  ['doesn’t if its goods are no more, whatever else has come into the box', 0, '', '请再扫一次'],
])('a scanned piece that got no answer %s', async (_case, receiptQty, tapped, answer) => {
  await open({ [call('CheckReceiptInspection')]: noConnection() })
  await scan('x2', 'X2')
  boxes = [box(1), box(2, 1)]
  page.replies[call('BoxDtlListByWaveNo')] = { list: { items: [line(receiptQty)], totalCount: 1 } }
  await scan('11', '')
  if (tapped) await vi.waitFor(() => page.find('0 → 1'))
  if (tapped) await page.tap(tapped)
  await vi.waitFor(() => expect(document.querySelector('.scan-answer')?.textContent).toContain(answer))
  expect(page.sent(call('CheckReceiptInspection'))).toHaveLength(1)
})

test('the count shown after a scan grows with each piece, whatever its batch', async () => {
  const full = { ...line(2), diffQty: 0 }
  await open({ [call('BoxDtlListByWaveNo')]: { list: { items: [full, line()], totalCount: 2 } } })
  await scan('x2', 'X2')
  await scan('11', '3')
  await scan('11', '4')
})

test('a wave whose confirmation got no answer is checked again, also after a reload', async () => {
  const bills = (inQty: number) => ({ list: { items: [{ billCode: 'DR1', outQty: 2, inQty }], totalCount: 1 } })
  await open({ [call('ConfirmDelivery')]: noConnection(), [call('MoveOutListByWaveNo')]: bills(0) })
  await scan('W1', '请扫描箱号')
  await page.tap('确认收货')
  await vi.waitFor(() => expect(page.text()).toContain('是否确认收货？'))
  await page.tap('确认收货')
  await vi.waitFor(() => expect(page.sent(call('ConfirmDelivery'))).toHaveLength(1))
  await page.settle()
  const kept = { 'waveConfirmed:W1': storage.get('waveConfirmed:W1') }
  page.close()
  await open({ [call('MoveOutListByWaveNo')]: bills(1) }, kept)
  await scan('W1', '请扫描箱号')
  await vi.waitFor(() => expect(page.text()).toContain(differs))
  await page.tap('确定')
})

test('a wave is no longer checked once its second confirmation is answered', async () => {
  const bills = { list: { items: [{ billCode: 'DR1', outQty: 2, inQty: 0 }], totalCount: 1 } }
  await open({ [call('ConfirmDelivery')]: noConnection(), [call('MoveOutListByWaveNo')]: bills })
  await scan('W1', '请扫描箱号')
  for (const times of [1, 2]) {
    await page.tap('确认收货')
    await vi.waitFor(() => expect(page.text()).toContain('是否确认收货？'))
    await page.tap('确认收货')
    await vi.waitFor(() => expect(page.sent(call('ConfirmDelivery'))).toHaveLength(times))
    await page.settle()
    expect(storage.get('waveConfirmed:W1') !== undefined).toBe(times === 1)
    page.replies[call('ConfirmDelivery')] = null
  }
  await page.tap('确定')
})

const differs = '收到的商品与调出的不符，调拨入库单 DR1 还没有入库'
test.each([
  ['all has come', null, [0], 2, '提交任务成功', ''],
  ['all has come, and nothing was scanned', null, [2], 2, '提交任务成功', '收到的商品与调出的不符'],
  ['one piece is missing', null, [1], 1, `提交任务成功 ${differs}`, ''],
  ['one piece is missing and another one too many', null, [1, -1], 2, `提交任务成功 ${differs}`, ''],
  ['one piece is missing, and the answer got lost', noConnection(), [1], 1, differs, '提交任务成功'],
  ['nothing was confirmed, since the request got lost', noConnection(), [2], 0, 'DR1', '还没有入库'],
  ['nor was it where the transfer says what was sent', noConnection(), [1], 2, 'DR1', '还没有入库', 1],
])(
  'the user is told the right result after 确认收货: %s',
  async (_case, answer, differences, inQty, said, unsaid, received = inQty) => {
    await open({
      [call('ConfirmDelivery')]: answer,
      [call('MoveOutListByWaveNo')]: { list: { items: [{ billCode: 'DR1', outQty: 2, inQty }], totalCount: 1 } },
      [call('BoxDtlListByWaveNo')]: { list: { items: differences.map((diffQty) => ({ ...line(), diffQty })) } },
    })
    boxes = [box(1, received, 2)]
    await scan('W1', '请扫描箱号')
    await page.tap('确认收货')
    await vi.waitFor(() => page.find('是否确认收货？'))
    await page.tap('确认收货')
    await vi.waitFor(() => expect(page.text().replaceAll('\n', ' ')).toContain(said))
    if (unsaid) expect(page.text()).not.toContain(unsaid)
    if (!unsaid.includes('入库')) await page.tap('确定')
  },
)

test('a partly scanned box can still be received as a whole, and counts as unfinished until then', async () => {
  await open()
  boxes = [box(1, 2, 2), box(2, 1, 1), box(3, 2, 1)]
  await scan('x2', 'X2')
  page.find('快速收货')
  await page.tap('确认收货')
  await vi.waitFor(() => expect(page.text()).toContain('还有 1 箱没有收完'))
})
