import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { noConnection, openPage, refused, storeUser, type Replies, type Sent } from '#test/openPage'
import { storage } from '#test/storage'
// Registers where the open box is stored.
import './usePacking'
import { completionOf, needsPiece, newLine, withPiece, type OrderLine } from './packing'

const goods: OrderLine = {
  skuId: 1,
  skuCode: 'S1',
  barcode: '11',
  productId: 1,
  productCode: 'T',
  productName: '上衣',
  qty: 4,
  pickUpQty: 2,
}

test('a line needs only what the other boxes have left, and is removed with its last piece', () => {
  let lines = withPiece([], newLine(goods, 'X1'), 1)
  expect(needsPiece(lines[0])).toBe(true)
  lines = withPiece(lines, lines[0], 1)
  expect([lines[0].pickUpQty, needsPiece(lines[0])]).toEqual([2, false])
  lines = withPiece(lines, lines[0], -1)
  expect(withPiece(lines, lines[0], -1)).toEqual([])
})

test.each([
  [0, '1', 'nothing'],
  [7, '1', 'tooMany'],
  [5, '1', 'askTooFew'],
  [5, '0', 'tooFew'],
  [6, undefined, 'ask'],
])('completing an order of 6 with %i packed and KC0062 set to %s results in: %s', (pickUpQty, KC0062, expected) => {
  expect(completionOf({ pickUpQty, qty: 6 }, KC0062)).toBe(expected)
})

const call = (method: string) => `InvPickUpOrderManagement/${method}`
const order = { id: 5, ouId: 3, outOuId: 3, qty: 4, pickUpQty: 2, boxQty: 1, pickUpStatus: 2 }
const box = { id: 9, boxCode: 'X9', sealedBoxStatus: 1 }
const boxData = [{ ...newLine(goods, 'X9'), pickUpQty: 1 }]

let page: Awaited<ReturnType<typeof openPage>>
let now = 0
async function open(replies: Replies = {}, packed = boxData) {
  page = await openPage('pages/inv/pickUpOrder/pickUpOrder', {
    user: storeUser,
    storage: { 'openBox:JH5': { boxInfo: box, boxData: packed } },
    replies: {
      [call('GetByBillCode')]: order,
      [call('BoxPaging')]: { items: [box], totalCount: 1 },
      [call('CreatePickUpBoxCode')]: { ...box, id: 10, boxCode: 'X10', isCreate: true },
      [call('CreatePickUpBoxDtl')]: true,
      [call('ProductPaging')]: { pagedResultDtoList: { items: [goods] } },
      ...replies,
    },
  })
  now += 2000
  await page.type('扫描或输入拣货单号', 'jh5')
  await page.tap('查询')
}
const packedOfOrder = () => document.querySelector('.packing-head .count-of')?.textContent
const sees = (text: string) => vi.waitFor(() => expect(page.text()).toContain(text))
beforeEach(() => void vi.spyOn(performance, 'now').mockImplementation(() => now))
afterEach(() => page?.close())

test("scanning an order's code reopens its open box, and a seal that got no answer is looked up", async () => {
  await open({ [call('CreatePickUpBoxDtl')]: noConnection() })
  await sees('箱 X9')
  expect([page.sent(call('CreatePickUpBoxCode')), packedOfOrder()]).toEqual([[], '3 / 4'])
  page.replies[call('BoxPaging')] = { items: [{ ...box, sealedBoxStatus: 2 }], totalCount: 1 }
  page.replies[call('QueryPickUpBoxDtl')] = { items: boxData }
  await page.tap('封箱')
  await sees('确认当前箱封箱')
  await sees('箱号 X9')
  await page.tap('封箱')
  await sees('里面的商品和您装的一样')
  await page.tap('只有这一箱')
  await sees('X10')
  expect(page.sent(call('CreatePickUpBoxDtl'))).toEqual([
    { pickUpOrderId: 5, id: 9, boxDtlDtos: [{ pickUpOrderId: 5, boxId: 9, skuId: 1, qty: 4, pickUpQty: 1 }] },
  ])
  expect(storage.get('openBox:JH5')).toMatchObject({ boxInfo: { boxCode: 'X10' }, boxData: [] })
})

test('a new box and its first piece each count as one even if the service writes quantities as texts', async () => {
  await open(
    {
      [call('GetByBillCode')]: { ...order, qty: '12', pickUpQty: '3', boxQty: '5' },
      [call('BoxPaging')]: { items: [{ ...box, sealedBoxStatus: 2 }] },
      'SkuManagement/ScanCode': goods,
    },
    [],
  )
  await sees('箱 X10')
  await sees('6 箱')
  now += 2000
  await page.type('扫描或输入商品条码', '11')
  await page.tap('查询')
  await vi.waitFor(() => expect(packedOfOrder()).toBe('4 / 12'))
})

test.each([
  ['before this one comes back to it', 2],
  ['while this one packs', 1],
])(
  'when another device has sealed the box %s, the pieces of this device must be packed again',
  async (_case, sealedBoxStatus) => {
    const sealed = { items: [{ ...box, sealedBoxStatus: 2 }], totalCount: 1 }
    await open({
      [call('BoxPaging')]: { items: [{ ...box, sealedBoxStatus }], totalCount: 1 },
      [call('CreatePickUpBoxDtl')]: refused('当前箱已封箱'),
      [call('QueryPickUpBoxDtl')]: { items: [{ ...boxData[0], skuId: 2 }] },
    })
    if (sealedBoxStatus === 1) {
      await sees('箱 X9')
      page.replies[call('BoxPaging')] = sealed
      await page.tap('封箱')
      await sees('确认当前箱封箱')
      await page.tap('封箱')
    }
    await sees('箱 X9 已在另一台设备上封箱，本机装入的 1 件没有计入，需要重新装箱。')
    await page.tap('确定')
    await sees('X10')
  },
)

test("an order doesn't open while its open box can't be checked, and the packed pieces are kept", async () => {
  await open({ [call('BoxPaging')]: noConnection() })
  await vi.waitFor(() => page.find('扫描或输入拣货单号'))
  page.replies[call('BoxPaging')] = { items: [box], totalCount: 1 }
  now += 2000
  await page.type('扫描或输入拣货单号', 'jh5')
  await page.tap('查询')
  await sees('箱 X9')
  expect(page.sent(call('CreatePickUpBoxCode'))).toEqual([])
  expect(storage.get('openBox:JH5')).toMatchObject({ boxData })
})

test('when two clerks pack equal boxes under the same label, only one of them has sealed a box', async () => {
  await open({
    [call('CreatePickUpBoxDtl')]: refused('当前箱已封箱'),
    [call('QueryPickUpBoxDtl')]: { items: boxData },
  })
  await sees('箱 X9')
  page.replies[call('BoxPaging')] = { items: [{ ...box, sealedBoxStatus: 2 }], totalCount: 1 }
  await page.tap('封箱')
  await sees('确认当前箱封箱')
  await page.tap('封箱')
  await sees('同事可能用同一箱号装了另一箱')
  expect(page.text()).not.toContain('封箱成功')
  await page.tap('还有另一箱')
  await sees('本机装入的 1 件没有计入，需要重新装箱。')
  await page.tap('确定')
})

test('a box that somebody has deleted is reported, and the next box is opened', async () => {
  await open({ [call('BoxPaging')]: { items: [], totalCount: 0 } })
  await sees('箱 X9 已被删除')
  await page.tap('确定')
  await sees('X10')
})

test('goods that are too many because a colleague packed some are named before the box is sealed', async () => {
  await open({ [call('ProductPaging')]: { pagedResultDtoList: { items: [{ ...goods, pickUpQty: 4 }] } } })
  await sees('箱 X9')
  await page.tap('封箱')
  await sees('上衣：多 1 件，请取出')
  await page.tap('确定')
  expect([page.text().includes('已装 5 / 4'), page.sent(call('CreatePickUpBoxDtl'))]).toEqual([true, []])
})

/** A box is open here, and nobody knows whether it is sealed. */
async function openUnanswered(packed = boxData, whole = order) {
  await open({ [call('GetByBillCode')]: whole, [call('CreatePickUpBoxDtl')]: noConnection() }, packed)
  await sees('箱 X9')
  await page.tap('封箱')
  await sees('确认当前箱封箱')
  page.replies[call('BoxPaging')] = noConnection()
  await page.tap('封箱')
  await vi.waitFor(() => expect(page.sent(call('CreatePickUpBoxDtl'))).toHaveLength(1))
  await page.settle()
}

test("pieces of a box whose seal got no answer aren't too many, even if its question is cancelled", async () => {
  const packed = [{ ...boxData[0], pickUpQty: 2 }]
  const whole = { ...order, qty: 8 }
  await openUnanswered(packed, whole)
  Object.assign(page.replies, {
    [call('GetByBillCode')]: { ...whole, pickUpQty: 4 },
    [call('ProductPaging')]: { pagedResultDtoList: { items: [{ ...goods, pickUpQty: 4 }] } },
    [call('BoxPaging')]: { items: [{ ...box, sealedBoxStatus: 2 }], totalCount: 1 },
    [call('QueryPickUpBoxDtl')]: { items: packed },
  })
  async function seal() {
    await page.tap('封箱')
    await sees('确认当前箱封箱')
    await page.tap('封箱')
    await sees('是同一箱吗？')
  }
  for (const _time of [1, 2]) {
    await seal()
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
    await vi.waitFor(() => expect(page.text()).not.toContain('是同一箱吗？'))
  }
  await seal()
  await page.tap('只有这一箱')
  await sees('封箱成功')
  expect(page.sent(call('CreatePickUpBoxDtl'))).toHaveLength(1)
})

test('emptying a box whose seal got no answer leaves its pieces to be packed again', async () => {
  await openUnanswered()
  await page.tap('更多', '重新装箱')
  await sees('确认重装')
  await page.tap('重新装箱')
  await vi.waitFor(() => expect(packedOfOrder()).toBe('2 / 4'))
})

test('a deleted box is taken off the order with its pieces, and no other box is', async () => {
  await open({ [call('DeleteBox')]: true })
  await sees('箱 X9')
  expect(packedOfOrder()).toBe('3 / 4')
  await page.tap('更多', '删除箱', '删除箱')
  await sees('X10')
  expect(page.sent(call('DeleteBox'))).toEqual([{ pickUpOrderId: '5', id: '9' }])
  expect(packedOfOrder()).toBe('2 / 4')
})

test('a sealed box that is packed again gives its pieces back to the order', async () => {
  await open(
    {
      [call('BoxPaging')]: { items: [] },
      [call('CreatePickUpBoxCode')]: { ...box, sealedBoxStatus: 2 },
      [call('QueryPickUpBoxDtl')]: { items: boxData },
      [call('ReBox')]: true,
    },
    [],
  )
  await sees('箱 X9')
  Object.assign(page.replies, {
    [call('BoxPaging')]: { items: [box] },
    [call('QueryPickUpBoxDtl')]: { items: [] },
    [call('GetByBillCode')]: { ...order, pickUpQty: 1 },
  })
  await page.tap('更多', '重新装箱', '重新装箱')
  await vi.waitFor(() => expect(packedOfOrder()).toBe('1 / 4'))
  expect(page.sent(call('ReBox'))).toEqual([{ pickUpOrderId: 5, id: 9 }])
})

test('an empty box doesn’t keep an order open that colleagues have packed', async () => {
  await open(
    {
      [call('PackingComplete')]: true,
      'BasParaConfig/GetParasByCodes': [],
      [call('GetByBillCode')]: { ...order, pickUpQty: 4 },
    },
    [],
  )
  await sees('箱 X9')
  await page.tap('装箱完成')
  await sees('确认装箱完成')
  expect(page.text()).not.toContain('箱号 X9')
  await page.tap('装箱完成')
  await sees('提交任务成功')
  await page.tap('确定')
  expect(page.sent(call('CreatePickUpBoxDtl'))).toEqual([{ pickUpOrderId: 5, id: 9, boxDtlDtos: [] }])
})

test("an order that is being packed in another window doesn't open, and its pieces stay unchanged", async () => {
  const request = () => Promise.reject(new Error('taken'))
  Object.defineProperty(navigator, 'locks', { value: { request }, configurable: true })
  await open().finally(() => Reflect.deleteProperty(navigator, 'locks'))
  await sees('jh5 已在另一个窗口打开')
  expect([page.text().includes('箱 X9'), storage.get('openBox:JH5').boxData]).toEqual([false, boxData])
})

test("an order that a colleague has completed closes, and names the pieces that weren't counted", async () => {
  await open()
  await sees('箱 X9')
  page.replies[call('GetByBillCode')] = { ...order, pickUpStatus: 3, pickUpQty: 4 }
  await vi.waitFor(() => {
    document.dispatchEvent(new Event('visibilitychange'))
    expect(page.text()).toContain('当前箱里的 1 件没有计入')
  })
  await page.tap('确定')
  expect(storage.get('openBox:JH5')).toBeUndefined()
})

test('pieces with unique codes are packed by their code, each once, or by the label of their goods', async () => {
  await open({
    // "S2" also matches S20, which comes first in the list.
    [call('ProductPaging')]: ({ fields }: Sent) => {
      const found = [
        { ...goods, skuId: 20, skuCode: 'S20', productName: '围巾' },
        { ...goods, skuId: 2, skuCode: 'S2', productName: '大衣' },
      ]
      return { pagedResultDtoList: { items: found.slice(0, Number(fields.maxResultCount)) } }
    },
    'SkuManagement/ScanCode': ({ fields }: Sent) => ({
      skuId: 2,
      skuCode: 'S2',
      barcode: '22',
      uniqueMgt: true,
      productUniqueCode: fields.skuCode === '22' ? '' : fields.skuCode,
    }),
  })
  await sees('箱 X9')
  async function scan(code: string, answer: string) {
    now += 2000
    await page.type('扫描或输入商品条码', code)
    await page.tap('查询')
    await vi.waitFor(() => expect(document.querySelector('.scan-answer')?.textContent).toContain(answer))
  }
  await scan('22-A', '大衣')
  await scan('22-A', '不能重复录入')
  await scan('22', '2')
  await page.tap('反扫（减去）')
  await scan('22', '1')
  // The remaining piece has a code of its own, so only that code can remove it.
  await scan('22', '只能通过反扫描唯一码删除')
  // The label stands for all pieces of these goods, so it is looked up only once.
  expect(page.sent('SkuManagement/ScanCode').map(({ skuCode }) => skuCode)).toEqual(['22-A', '22-A', '22'])
  page.replies[call('ProductPaging')] = { pagedResultDtoList: { items: [] } }
  await page.tap('装箱完成')
  await sees('返回 继续')
  await page.tap('继续')
  await sees('确认装箱完成')
  // The last carton needs its number, too.
  await sees('箱号 X9')
  await page.tap('装箱完成')
  await vi.waitFor(() =>
    expect(page.sent(call('CreatePickUpBoxDtl'))).toMatchObject([
      { boxDtlDtos: [{ skuId: 2, pickUpQty: 1, productUniqueCodes: ['22-A'] }, { skuId: 1 }] },
    ]),
  )
})

test('a piece that is still being looked up when 反扫 is tapped is added, not taken out', async () => {
  const scanCode = 'SkuManagement/ScanCode'
  let answer = (_sku: object) => {}
  const slowly = () => new Promise<object>((resolve) => (answer = resolve))
  await open({ [scanCode]: slowly })
  await sees('箱 X9')
  const scan = async (code: string) => {
    now += 2000
    await page.type('扫描或输入商品条码', code)
    await page.tap('查询')
  }
  await scan('691')
  await page.tap('反扫（减去）')
  answer({ ...goods, barcode: '691' })
  await vi.waitFor(() => expect(document.querySelector('.packing-head .count-of')?.textContent).toBe('4 / 4'))
})
