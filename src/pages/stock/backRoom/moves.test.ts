import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { noConnection, openPage, refused, storeUser, type Replies, type Sent } from '#test/openPage'
import { storage } from '#test/storage'
import { keepPeopleFor, lastPeople } from './people'
import { addRow, changeCount, type MoveRow } from './rows'

const goods = (barcode: string, more: object = {}) => ({
  barcode,
  productId: 1,
  productCode: 'QH1',
  productName: `上衣${barcode}`,
  skuId: Number(barcode),
  actualQty: 2,
  ...more,
})
const row = (barcode: string, status: number, count: number) => ({ ...goods(barcode), status, count }) as MoveRow
const brief = (rows?: MoveRow[]) => rows?.map(({ barcode, status, count }) => `${barcode}/${status} ${count}`)

test('a barcode has one row for each purpose, in the order of the first scan', () => {
  const scans = [row('11', 1, 1), row('12', 1, 1), row('11', 1, 1), row('11', 2, 1), row('12', 1, 3)]
  expect(brief(scans.reduce(addRow, [] as MoveRow[]))).toEqual(['11/1 2', '12/1 4', '11/2 1'])
})

test('two sizes without a barcode have a row each', () => {
  const sizes = [row('11', 1, 1), row('12', 1, 1)].map((size) => ({ ...size, barcode: '' }))
  expect(sizes.reduce(addRow, [] as MoveRow[])).toEqual(sizes)
})

test.each([
  [3, ['11/1 5', '11/2 9']],
  [0, ['11/1 2', '11/2 9']],
  [-1, ['11/1 1', '11/2 9']],
  [-2, ['11/2 9']],
  [-3, undefined],
])('a row with 2 pieces changes by %i without affecting other rows, and never falls below 0', (amount, expected) => {
  const bills = [row('11', 1, 2), row('11', 2, 9)]
  expect(brief(changeCount(bills, bills[0], amount))).toEqual(expected)
})

const last = { senderName: '王强', senderId: 3, receiverName: '', receiverId: 0, pickerStatus: 0 }
test.each([
  ['out, for the first time', 0, {}, [0, 2, 0, 1]],
  ['in, for the first time', 1, {}, [2, 0, 0, 1]],
  [
    'out, as the last time',
    0,
    { senderinfo: last, noticeUserinfo: { noticeUserName: '王强', noticeUser: 103 } },
    [3, 2, 103, 0],
  ],
  ['in, after a move out', 1, { senderinfo: last }, [2, 0, 0, 1]],
  [
    'out, as the last time, when the user brought them',
    0,
    { senderinfo: { ...last, senderName: '李敏', senderId: 2 } },
    [2, 0, 0, 0],
  ],
] as const)('who is preset as sender and receiver when goods move %s', (_case, moveType, stored, expected) => {
  localStorage.clear()
  for (const [key, value] of Object.entries(stored)) storage.set(key, value)
  const { sender, receiver, noticeUser, pickerStatus } = lastPeople(moveType, { employeeId: 2, employeeName: '李敏' })
  expect([sender.id, receiver.id, noticeUser.id, pickerStatus]).toEqual(expected)
})

test.each([
  ['the same user', { userId: 102, stockId: 21 }, last],
  ['another user of the device', { userId: 103, stockId: 21 }, undefined],
  ['the same user in another shop', { userId: 102, stockId: 22 }, undefined],
])('the people of the last move are kept only for the same user and warehouse: %s', (_case, user, expected) => {
  keepPeopleFor({ userId: 102, stockId: 21 })
  storage.set('senderinfo', last)
  keepPeopleFor(user)
  expect(storage.get('senderinfo')).toEqual(expected)
})

const service = (method: string) => `InvMoveRecordManagment/${method}`
const replies: Replies = {
  [service('InitOrQueryUser')]: {
    ouId: 3,
    groupId: 1,
    stockId: 21,
    stockName: '人民路店仓',
    employeeId: 1002,
    employeeName: '李敏',
    typeId: 0,
    userId: 102,
  },
  [service('GetProductDetail')]: ({ fields }: Sent) => ({
    items: fields.BarCode === '99' ? [] : [goods(String(fields.BarCode))],
    totalCount: 1,
  }),
  [service('Create')]: { billCode: 'HC1' },
  [service('QueryMoveRecord')]: { items: [{ id: 1 }], totalCount: 1 },
}
let page: Awaited<ReturnType<typeof openPage>>
let now = 0
const route = 'pages/inv/storeBackWarehouseManagement/storeBackWarehouseManagementList'
const open = async (more: Replies = {}) =>
  (page = await openPage(route, {
    user: storeUser,
    replies: { ...replies, ...more },
  }))
/** Slow enough not to count as a repeated scan. */
async function scan(code: string, answer: string) {
  now += 2000
  await page.type('扫描或输入条码', code)
  await page.tap('查询')
  await vi.waitFor(() => expect(document.querySelector('.scan-answer')?.textContent).toContain(answer))
}
async function choose(role: string, key: string, data: object) {
  await page.tap(role)
  storage.set('selectResult', { key, data })
  await page.stack.back()
  await page.settle()
}
const sees = (text: string) => vi.waitFor(() => expect(page.text()).toContain(text))
beforeEach(() => void vi.spyOn(performance, 'now').mockImplementation(() => now))
afterEach(() => page?.close())

test('scanned goods are saved as a move record, and its people are kept for the next one', async () => {
  await open()
  await scan('11', '上衣11')
  await scan('11', '2')
  await page.tap('销售')
  await scan('11', '商品可出库数量不足')
  await scan('99', '没有找到该商品')
  await page.tap('确定（3 件）')
  await sees('返回 继续')
  await page.tap('继续')
  await sees('已生成商品记录\nHC1')
  const [record] = page.sent(service('Create'))
  expect(record).toMatchObject({ groupId: 1, ouId: 3, stockId: 21, moveType: 0, senderId: 0, receiverId: 1002 })
  expect(record.moveRecordDtlList).toMatchObject([
    { skuId: 11, qty: 2, status: 1 },
    { skuId: 11, qty: 1, status: 2 },
  ])
  await page.tap('确定')
  expect(page.text()).toContain('请扫描要移动的商品')
  expect(storage.get('senderinfo')).toMatchObject({ receiverId: 1002, pickerStatus: 2 })
})

test('a refused record keeps its goods, and one that got no answer is found and not made twice', async () => {
  await open({ [service('Create')]: refused('仓库已停用') })
  await scan('11', '上衣11')
  await page.tap('确定（1 件）')
  await sees('仓库已停用')
  page.replies[service('Create')] = noConnection()
  await page.tap('确定（1 件）')
  await sees('没有收到结果')
  // The window is closed. The next one has the goods, and knows of the attempt.
  const left = storage.left()
  page.close()
  const dtls = [{ skuId: 11, status: 1, qty: 1 }]
  page = await openPage(route, {
    user: storeUser,
    storage: left,
    replies: {
      ...replies,
      [service('QueryMoveRecord')]: { items: [{ id: 3 }, { id: 2 }, { id: 1 }], totalCount: 3 },
      // A colleague has moved the same goods to somebody else.
      [service('Get')]: ({ fields }: Sent) => ({
        billCode: `HC${fields.id}`,
        senderId: 0,
        receiverId: fields.id === '3' ? 7 : 1002,
        dtls,
      }),
    },
  })
  await scan('12', '上衣12')
  await page.tap('确定（2 件）')
  await sees('已生成商品记录\nHC2')
  await page.tap('确定')
  await sees('确定（1 件）')
  expect(page.sent(service('Create'))).toEqual([])
})

test("the sender and the receiver of a move can't be the same person", async () => {
  await open()
  await choose('送货人', 'sender', { id: 1002, employeeName: '李敏' })
  expect(page.text()).toContain('送货人与领货人不能相同')
  expect(page.find('送货人').parentElement!.textContent).toContain('无')
})

test('the person who is notified of a move stays the same when its direction changes', async () => {
  await open()
  await choose('通知对象', 'noticeUser', { userId: 103, employeeName: '王强' })
  await page.tap('换方向')
  await scan('11', '上衣11')
  await page.tap('确定（1 件）')
  await sees('HC1')
  expect(page.sent(service('Create'))).toMatchObject([
    { moveType: 1, senderId: 1002, noticeUser: 103, noticeUserName: '王强' },
  ])
  await page.tap('确定')
})

test('pieces that are scanned while the count of their row is being changed are kept', async () => {
  await open()
  await scan('11', '上衣11')
  await page.tap('X 1')
  await scan('11', '2')
  await page.type('数量', '1')
  await page.tap('确定')
  expect(page.text()).toContain('确定（3 件）')
})

/** Scans two pieces and taps a button. Their lookup is only answered afterwards, when the returned function is called. */
async function tapWhileLookingUp(button: string) {
  let answer = () => {}
  const answered = new Promise<void>((resolve) => (answer = resolve))
  await open({
    [service('GetProductDetail')]: async ({ fields }: Sent) => (
      await answered,
      { items: [goods(String(fields.BarCode))] }
    ),
  })
  await scan('11', '查询中')
  await scan('12', '查询中')
  await page.tap(button)
  return answer
}

test('pieces keep the purpose that they were scanned for', async () => {
  const answer = await tapWhileLookingUp('销售')
  answer()
  await sees('确定（2 件）')
  await page.tap('确定（2 件）')
  await sees('HC1')
  expect(page.sent(service('Create'))[0].moveRecordDtlList).toMatchObject([
    { skuId: 11, status: 1 },
    { skuId: 12, status: 1 },
  ])
  await page.tap('确定')
})

test('a reset also drops pieces that are still being looked up, without waiting for them', async () => {
  const answer = await tapWhileLookingUp('重置')
  await page.settle()
  expect(page.text()).not.toContain('处理中')
  answer()
  await scan('13', '上衣13')
  expect(page.text()).toContain('确定（1 件）')
})

test('a piece whose lookup gets no answer within ten seconds must be scanned again', async () => {
  await open({ [service('GetProductDetail')]: () => new Promise(() => {}) })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await scan('11', '查询中')
  await vi.advanceTimersByTimeAsync(10_000)
  vi.useRealTimers()
  await sees('没有查到，请再扫一次')
})

test('a size that has no label is picked by its item number', async () => {
  await open()
  await scan('11', '上衣11')
  await page.tap('按货号')
  expect(page.sent(service('GetProductDetail')).at(-1)).toMatchObject({
    ProductCode: 'QH1',
    BarCode: '',
    StockId: '21',
  })
  await page.tap('上衣')
  await page.settle()
  expect(page.text()).toContain('确定（2 件）')
})
