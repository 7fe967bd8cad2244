import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { noConnection, openPage, refused, storeUser, type Replies } from '#test/openPage'
import { storage } from '#test/storage'
// Says where the open box is kept.
import './usePacking'
import { completionOf, hasRoom, newLine, withPiece, type OrderLine } from './packing'

const goods: OrderLine = { skuId: 1, skuCode: 'S1', barcode: '11', productId: 1, productCode: 'T', productName: '上衣', qty: 4, pickUpQty: 2 }

test('a line takes what the other boxes have left of it, and goes with its last piece', () => {
  let lines = withPiece([], newLine(goods, 'X1'), 1)
  expect(hasRoom(lines[0])).toBe(true)
  lines = withPiece(lines, lines[0], 1)
  expect([lines[0].pickUpQty, hasRoom(lines[0])]).toEqual([2, false])
  lines = withPiece(lines, lines[0], -1)
  expect(withPiece(lines, lines[0], -1)).toEqual([])
})

test.each([
  [0, '1', 'nothing'],
  [7, '1', 'tooMany'],
  [5, '1', 'askTooFew'],
  [5, '0', 'tooFew'],
  [6, undefined, 'ask'],
])('an order of 6 with %i packed, where KC0062 is %s: %s', (pickUpQty, KC0062, expected) => {
  expect(completionOf({ pickUpQty, qty: 6 }, KC0062)).toBe(expected)
})

const call = (method: string) => `InvPickUpOrderManagement/${method}`
const order = { id: 5, billCode: 'JH5', ouId: 3, outOuId: 3, qty: 4, pickUpQty: 2, boxQty: 1, pickUpStatus: 2 }
const box = { id: 9, boxCode: 'X9', sealedBoxStatus: 1 }
const boxData = [{ ...newLine(goods, 'X9'), pickUpQty: 1 }]

let page: Awaited<ReturnType<typeof openPage>>
let now = 0
async function open(replies: Replies = {}) {
  page = await openPage('pages/inv/pickUpOrder/pickUpOrder', {
    user: storeUser, storage: { 'openBox:JH5': { boxInfo: box, boxData } },
    replies: {
      [call('GetByBillCode')]: order,
      [call('BoxPaging')]: { items: [box], totalCount: 1 },
      [call('CreatePickUpBoxCode')]: { ...box, id: 10, boxCode: 'X10', isCreate: true },
      [call('CreatePickUpBoxDtl')]: true,
      ...replies,
    },
  })
  now += 2000
  await page.type('扫描或输入拣货单号', 'jh5')
  await page.tap('查询')
}
const sees = (text: string) => vi.waitFor(() => expect(page.text()).toContain(text))
beforeEach(() => void vi.spyOn(performance, 'now').mockImplementation(() => now))
afterEach(() => page?.close())

test('the order’s code leads back to the box that is open here, and a seal without an answer is looked up', async () => {
  await open({ [call('CreatePickUpBoxDtl')]: noConnection() })
  await sees('箱 X9')
  expect([page.sent(call('CreatePickUpBoxCode')), document.querySelector('.packing-head .count-of')?.textContent]).toEqual([[], '3 / 4'])
  page.replies[call('BoxPaging')] = { items: [{ ...box, sealedBoxStatus: 2 }], totalCount: 1 }
  await page.tap('封箱')
  await page.tap('封箱')
  await sees('X10')
  expect(page.sent(call('CreatePickUpBoxDtl'))).toEqual([{ pickUpOrderId: 5, id: 9, boxDtlDtos: [{ pickUpOrderId: 5, boxId: 9, skuId: 1, qty: 4, pickUpQty: 1 }] }])
  expect(storage.get('openBox:JH5')).toMatchObject({ boxInfo: { boxCode: 'X10' }, boxData: [] })
})

test('a box that somebody has deleted meanwhile is named, and the next one follows', async () => {
  await open({ [call('BoxPaging')]: { items: [], totalCount: 0 } })
  await sees('箱 X9 已被删除')
  await page.tap('确定')
  await sees('X10')
})

test('goods that a colleague has packed meanwhile are named once a seal is refused', async () => {
  await open({ [call('CreatePickUpBoxDtl')]: refused('拣货数量大于来源数量'), [call('ProductPaging')]: { pagedResultDtoList: { items: [{ ...goods, pickUpQty: 4 }] } } })
  await sees('箱 X9')
  await page.tap('封箱', '封箱')
  await sees('多 1 件，请取出')
  expect(page.text()).toContain('已装 5 / 4')
})
