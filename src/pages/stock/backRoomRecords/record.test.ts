import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { events } from '@/platform'
import { startScanInputs } from '@/scan'
import { openPage, storeUser, type Replies, type Sent } from '#test/openPage'
import { storage } from '#test/storage'
import { mayPrepare, lineToPrepare, type MoveRecord } from './record'

const line = (id: number, barcode: string, qty: number, stockUpQty: number, status = 1) => ({
  id,
  barcode,
  qty,
  stockUpQty,
  status,
  productName: `上衣${barcode}`,
})
const record = (more: Partial<MoveRecord> = {}): MoveRecord => ({
  id: 7,
  billCode: 'HC7',
  billDate: '',
  moveType: 0,
  senderId: 1003,
  receiverId: 1002,
  qty: 4,
  stockUpStatus: 0,
  dtls: [line(1, '11', 1, 0), line(2, '12', 1, 0), line(3, '11', 1, 0, 2)],
  ...more,
})

test.each([
  [[1, 0], 3],
  [[0, 0], 1],
  [[1, 1], undefined],
])('when two lines have %j pieces prepared, the next piece goes to line %s', (prepared, expected) => {
  const lines = [line(1, '11', 1, prepared[0]), line(2, '12', 5, 0), line(3, '11', 1, prepared[1])]
  expect(lineToPrepare(lines, '11')?.id).toBe(expected)
})

test('a piece without a barcode is prepared for the line of its own size', () => {
  // Some services send ids as texts.
  const sizes = [1, 2].map((id) => ({ ...line(id, '', 1, 0), skuId: String(id) as never }))
  expect(lineToPrepare(sizes, '', 2)?.id).toBe(2)
})

test.each([
  ['the sender, of goods that leave', { moveType: 0 }, 1003, 0, true],
  ['their receiver', { moveType: 0 }, 1002, 1, false],
  ['the receiver, of goods that come', { moveType: 1 }, 1002, 0, true],
  ['the back room, where nobody is named', { senderId: 0 }, 1009, 1, true],
  ['the front store, where nobody is named', { senderId: 0 }, 0, 0, false],
])("a user's right to prepare the goods of a record: %s", (_case, more, employeeId, typeId, expected) => {
  expect(mayPrepare(record(more), { employeeId, typeId })).toBe(expected)
})

const service = (method: string) => `InvMoveRecordManagment/${method}`
const address = 'pages/inv/backWarehouseRecordQuery/backWarehouseRecordQueryDetail/backWarehouseRecordQueryDetail?id=7'
let page: Awaited<ReturnType<typeof openPage>>
let now = 0
let held: MoveRecord
async function open(employeeId: number, more: Replies = {}) {
  held = record()
  const replies: Replies = {
    [service('Get')]: () => held,
    [service('InitOrQueryUser')]: { stockId: 21, employeeId, typeId: 1 },
    [service('GetProductDetail')]: ({ fields }: Sent) => ({
      // The maker's own label has an "M" before the code.
      items: [{ barcode: String(fields.BarCode).replace('M', ''), productName: '上衣' }],
    }),
    [service('UpdateMoveRecord')]: ({ body }: Sent) => void (held = body as MoveRecord),
    ...more,
  }
  page = await openPage(address, { user: storeUser, replies })
}
async function scan(code: string, answer: string) {
  now += 2000
  await page.type('扫描或输入条码', code)
  await page.tap('查询')
  await vi.waitFor(() => expect(document.querySelector('.scan-answer')?.textContent).toContain(answer))
}
const sees = (text: string) => vi.waitFor(() => expect(page.text()).toContain(text))
beforeEach(() => void vi.spyOn(performance, 'now').mockImplementation(() => now))
afterEach(() => page?.close())
const sent = () => page.sent(service('UpdateMoveRecord'))

async function prepare() {
  await page.tap('通知备货')
  await sees('是否确定通知备货')
  await page.tap('确定')
}

test('the sender prepares the goods piece by piece and confirms them', async () => {
  await open(1003)
  await scan('99', '条码错误')
  await scan('M11', '试穿')
  await scan('12', '试穿')
  await scan('11', '销售')
  await scan('11', '超出数量')
  await page.tap('通知备货')
  await sees('返回 继续')
  await page.tap('继续', '确定')
  await sees('备货成功')
  const [body] = sent() as unknown as (MoveRecord & { moveRecordDtlList: unknown })[]
  expect(body).toMatchObject({ billCode: 'HC7', dtls: [{ stockUpQty: 1 }, { stockUpQty: 1 }, { stockUpQty: 1 }] })
  expect(body.moveRecordDtlList).toEqual(body.dtls)
})

test('pieces are counted one by one even if the service writes quantities as texts', async () => {
  await open(1003, { [service('Get')]: record({ dtls: [line(1, '11', '12' as never, '5' as never)] }) })
  await scan('11', '试穿')
  await prepare()
  await vi.waitFor(() => expect(sent()).toMatchObject([{ dtls: [{ qty: 12, stockUpQty: 6 }] }]))
})

test.each([
  ['with their ids', (dtls: MoveRecord['dtls']) => dtls],
  ['without ids', (dtls: MoveRecord['dtls']) => dtls.map((own) => ({ ...own, id: undefined }))],
])("pieces that a colleague has just confirmed aren't overwritten when lines come %s", async (_case, linesOf) => {
  await open(1003, { [service('Get')]: () => ({ ...held, dtls: linesOf(held.dtls) }) })
  await scan('11', '试穿')
  held = record({ dtls: [line(1, '11', 1, 0), line(2, '12', 1, 1), line(3, '11', 1, 0, 2)] })
  await prepare()
  await sees('其他人刚刚确认过这条记录')
  expect(sent()).toEqual([])
  await page.tap('确定')
  await scan('12', '超出数量')
  // The pieces that the user has counted survive a reload, too.
  const [left, { replies }] = [storage.left(), page]
  page.close()
  page = await openPage(address, { user: storeUser, storage: left, replies })
  await sees('上衣11 试穿 11 1')
  await prepare()
  await vi.waitFor(() =>
    expect(sent()).toMatchObject([{ dtls: [{ stockUpQty: 1 }, { stockUpQty: 1 }, { stockUpQty: 0 }] }]),
  )
})

test('a device without a warehouse says where to choose one', async () => {
  await open(1003, { [service('InitOrQueryUser')]: { stockId: 0, employeeId: 1003, typeId: 0 } })
  await sees('请先在“前后仓设置”中选择')
})

test('a piece that is scanned while the record is loading counts once it is loaded', async () => {
  startScanInputs()
  let answer = () => {}
  const answered = new Promise<void>((resolve) => (answer = resolve))
  await open(1003, { [service('Get')]: () => answered.then(() => held) })
  window.dispatchEvent(new CustomEvent('NativeScanEvent', { detail: { code: '11' } }))
  await page.settle()
  answer()
  await vi.waitFor(() => expect(document.querySelector('.scan-answer')?.textContent).toContain('试穿'))
})

test('a piece that is still being looked up when the camera closes is counted', async () => {
  await open(1003)
  let answer = () => {}
  const answered = new Promise<void>((resolve) => (answer = resolve))
  page.replies[service('GetProductDetail')] = async ({ fields }: Sent) => (
    await answered,
    { items: [{ barcode: fields.BarCode, productName: '上衣' }] }
  )
  await page.stack.open('pages/customScan/customScan?type=handleScan')
  events.emit('handleScan', { code: '11' })
  await page.stack.back()
  await page.settle()
  answer()
  await vi.waitFor(() => expect(document.querySelector('.scan-answer')?.textContent).toContain('试穿'))
  await vi.waitFor(() => expect(document.querySelector('.loading-mask')).toBeNull())
  expect(document.querySelector('.record-head')!.textContent).toContain('1 / 4')
})

test('users other than the sender can only read a record, where a sender known only by id is shown as 已指定', async () => {
  await open(1002, { [service('Get')]: { ...record(), receiverId: storeUser.employeeId } })
  await sees('送货人 已指定 → 领货人 李敏')
  await scan('11', '您不是当前送货人')
  await page.tap('通知备货')
  expect(page.text()).toContain('你不是当前送货人')
  await page.tap('确定', '重置')
  expect(page.text()).toContain('你不是当前送货人')
  expect([sent(), page.sent(service('Get')).length]).toEqual([[], 1])
})
