import { expect, test, vi } from 'vitest'
import type { TransferHeader } from '@/bills/bill'
import { GET_DAY, serverTime } from '@/common'
import { events } from '@/platform'
import { deviceIsAhead } from '#test/deviceClock'
import { noConnection, officeUser, refused, storeUser, type Sent } from '#test/openPage'
import { bill, detail, linesOf, open, page, row, scan, sent, service, shirt } from '#test/transferOut'
import { storage } from '#test/storage'

test('the list and the page check whether a bill still exists after an unanswered deletion', async () => {
  const Delete = () => {
    page.replies[`${service}/GetResult`] = refused('单据不存在或已被删除')
    return noConnection()
  }
  await open('id=57', { [`${service}/Delete`]: Delete, [`${service}/GetDtlResult`]: linesOf([]) })
  await page.tap('更多', '删除', '删除')
  expect(page.text()).toContain('单据不存在或已被删除')
  expect(storage.get('refreshStatus')).toBe(true)
})

test('a user who deletes an empty bill is first shown what a colleague has added meanwhile', async () => {
  await open('id=57', { [`${service}/GetDtlResult`]: linesOf([]) })
  page.replies[`${service}/GetDtlResult`] = linesOf([shirt])
  await page.tap('更多', '删除', '删除')
  expect(page.text()).toContain('纯棉上衣 新增（6）')
  await page.tap('先看一看')
  expect(sent('Delete')).toEqual([])
})

test('an unanswered save is not repeated if the bill shows that it arrived', async () => {
  await open('id=57', { [`${service}/Update`]: noConnection() })
  page.replies[`${service}/GetResult`] = noConnection()
  await page.tap('增加', '保存')
  expect(page.text()).toContain('单据可能已经保存')
  page.replies[`${service}/GetResult`] = bill
  page.replies[`${service}/GetDtlResult`] = linesOf([{ ...shirt, outQty: 7 }])
  await page.tap('确定', '保存')
  expect([sent('GetResult').length, sent('Update').length]).toEqual([3, 1])
  page.find('刚才的修改已经保存')
})

/** The bill with eight pairs of trousers more. */
const trousers = { ...row, id: 2, outQty: 8 }
const withTrousers = (more: object = {}) => ({
  ...linesOf([shirt, { ...trousers, ...more }]),
  totalDto: { outQty: 14 },
})
const codes = (...all: string[]) => ({
  outIqueBasicDto: all.map((productUniqueCode, index) => ({ id: index + 1, productUniqueCode })),
})
const uncoded = { ...row, uniqueMgt: false, productUniqueCode: [] }

test.each([
  ['its codes are on the bill', row, withTrousers(codes('U1', 'U2')), [], 1],
  ['nothing has come on top', row, linesOf([shirt]), [], 0],
  [
    'as many pieces have come on top, and the clerk says they are the clerk’s own',
    uncoded,
    withTrousers(),
    ['已经保存'],
    1,
  ],
  ['as many pieces have come on top, and the clerk says they are not', uncoded, withTrousers(), ['没有保存'], 0],
])(
  "pieces of an unanswered save are sent again only if they aren't on the bill: %s",
  async (_case, scanned, lines, taps, times) => {
    await open('id=57')
    const closed = vi.fn()
    const stop = events.on('fastSaveEnd', closed)
    page.replies[`${service}/Update`] = noConnection()
    page.replies[`${service}/GetDtlResult`] = lines
    await scan([scanned])
    if (taps.length) page.find('牛仔裤：之前 0，现在 8，刚才录入 8')
    await page.tap(...taps)
    expect([closed.mock.calls.length, sent('Update').length]).toEqual([times, 1])
    // Scans that aren't on the bill are only sent when the user repeats the step.
    page.replies[`${service}/Update`] = { id: 57 }
    if (!times) await scan([scanned])
    expect(sent('Update')).toHaveLength(times ? 1 : 2)
    stop()
  },
)

const goBack = () => document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))

test.each([
  ['whose answer was lost', noConnection()],
  ['whose copy was refused', refused('单据已被修改，请重新打开后再保存')],
])(
  'going back from the question about a save %s sends nothing, and the question comes again',
  async (_case, answer) => {
    await open('id=57')
    page.replies[`${service}/Update`] = answer
    page.replies[`${service}/GetDtlResult`] = withTrousers()
    page.replies[`${service}/GetResult`] = { ...bill, modifiedTime: '2', modifiedBy: officeUser.userName }
    const closed = vi.fn()
    const stop = events.on('fastSaveEnd', closed)
    for (const _time of [1, 2]) {
      await scan([uncoded])
      page.find('牛仔裤：之前 0，现在 8，刚才录入 8')
      goBack()
      await page.settle()
      expect(page.text()).not.toContain('刚才的商品保存了吗')
    }
    await scan([uncoded])
    // The bill has grown by just these pieces.
    expect([...document.querySelectorAll('.dialog .main')].at(-1)?.textContent).toBe('已经保存')
    await page.tap('已经保存')
    await vi.waitFor(() => expect([closed.mock.calls.length, sent('Update').length]).toEqual([1, 1]))
    stop()
  },
)

test("a scan isn't taken for saved because one of its codes was already on the bill", async () => {
  const lines = linesOf([shirt, { ...trousers, outQty: 1, ...codes('U1') }])
  await open('id=57', { [`${service}/GetDtlResult`]: { ...lines, totalDto: { outQty: 7 } } })
  const closed = vi.fn()
  const stop = events.on('fastSaveEnd', closed)
  page.replies[`${service}/Update`] = refused('唯一码 U1 已在单据中')
  await scan([
    { ...row, qty: 2 },
    { ...uncoded, skuId: 100, qty: 2 },
  ])
  // The message stays until somebody has read it, and says which piece to put aside. Otherwise the other pieces would be
  // refused together with this one.
  expect(page.text()).toMatch(/没有重复录入\s*牛仔裤 U1.*刚才扫描的商品没有保存\s*唯一码 U1 已在单据中.*确定/s)
  await page.tap('确定', '确定')
  page.replies[`${service}/Update`] = noConnection()
  await scan([
    { ...row, qty: 2 },
    { ...uncoded, skuId: 100, qty: 2 },
  ])
  expect(page.text()).not.toContain('刚才的修改已经保存')
  expect(closed).not.toHaveBeenCalled()
  stop()
})

test('a bill reloaded before its save is answered finds the pieces, and the scan page drops them', async () => {
  const scans = 'unsavedScans:transferOutOfStock-57'
  const note = 'attempt:bill:transferOutOfStock-57'
  let noted: unknown
  const Update = () => {
    noted = storage.get(note)
    return { id: 57 }
  }
  await open(
    'id=57',
    { [`${service}/Update`]: Update, [`${service}/GetDtlResult`]: linesOf([shirt]) },
    { storage: { [scans]: { at: 1, rows: [row] } } },
  )
  await scan([row])
  expect(storage.get(note)).toBeUndefined()
  // The page is opened again, in the state before the answer.
  page.stack.clear()
  storage.set(note, noted)
  storage.set(scans, { at: 1, rows: [row] })
  page.replies[`${service}/GetDtlResult`] = withTrousers(codes('U1', 'U2'))
  const listener = vi.fn()
  const stop = events.on('scansSaved', listener)
  await page.stack.open(`${detail}?id=57`)
  await vi.waitFor(() => page.find('刚才的修改已经保存'))
  expect([storage.get(scans), listener.mock.calls]).toEqual([undefined, [['transferOutOfStock-57', [row]]]])
  stop()
})

test.each([
  ['when only the copy of a save is refused, the save counts', '已经保存', 1],
  ['another device of the same user had the same goods, and these go on top', '没有保存', 2],
])('%s', async (_case, answer, saves) => {
  await open('id=57', { [`${service}/GetResult`]: { ...bill, modifiedTime: '1' } })
  const closed = vi.fn()
  const stop = events.on('fastSaveEnd', closed)
  Object.assign(page.replies, {
    [`${service}/Update`]: ({ fields }: { fields: Partial<TransferHeader> }) =>
      fields.modifiedTime === '2' ? { id: 57 } : refused('单据已被修改，请重新打开后再保存'),
    [`${service}/GetResult`]: { ...bill, modifiedTime: '2', modifiedBy: officeUser.userName },
    [`${service}/GetDtlResult`]: withTrousers(),
  })
  await scan([uncoded])
  await page.tap(answer)
  await vi.waitFor(() => expect([closed.mock.calls.length, sent('Update').length]).toEqual([1, saves]))
  stop()
})

test.each([
  ['a refusal is shown as it is', 2, '单据已送审，不能修改', 0],
  ['what came on top meanwhile is named', 10, '牛仔裤：之前 2，现在 10，刚才录入 8', 1],
])('when scanned goods are beyond the first fifty lines, %s', async (_case, now, said, asks) => {
  const there = (outQty: number) => ({ ...trousers, outQty })
  const far =
    (outQty: number) =>
    ({ fields }: { fields: { skipCount: string } }) => ({
      pagedResultDtoList: { items: Number(fields.skipCount) ? [there(outQty)] : [shirt], totalCount: 2 },
      totalDto: { outQty: 6 + outQty },
    })
  await open('id=57', { [`${service}/GetDtlResult`]: far(2) })
  page.replies[`${service}/Update`] = () => {
    page.replies[`${service}/GetDtlResult`] = far(now)
    return refused('单据已送审，不能修改')
  }
  await scan([uncoded])
  expect(page.text()).toContain(said)
  expect(page.text().split('刚才的商品保存了吗').length - 1).toBe(asks)
})

test('sending a long bill again after a look at its changes names the same changes only', async () => {
  // An article may stand in several lines.
  const rest = [{ ...trousers, id: 3 }]
  const lines =
    (outQty: number) =>
    ({ fields }: Sent) => ({
      pagedResultDtoList: { items: Number(fields.skipCount) ? rest : [{ ...shirt, outQty }, trousers], totalCount: 3 },
      totalDto: { outQty: outQty + 16 },
    })
  await open('id=57', { [`${service}/GetDtlResult`]: lines(6) })
  await page.scroll()
  page.replies[`${service}/GetDtlResult`] = lines(5)
  for (const _time of ['first', 'second']) {
    await page.tap('送审')
    expect(page.text()).toContain('这些内容有改动：\n纯棉上衣 6 → 5\n总数量 22 → 21 先看一看')
    await page.tap('先看一看')
    await page.scroll()
  }
})

test("scans are saved on top of a colleague's changes, but a changed line has to be checked first", async () => {
  await open('id=57', { [`${service}/GetResult`]: { ...bill, modifiedTime: '1' } })
  const closed = vi.fn()
  const stop = events.on('fastSaveEnd', closed)
  const colleague = { ...bill, modifiedTime: '2', modifiedBy: '王强' }
  page.replies[`${service}/Update`] = ({ fields }: { fields: Partial<TransferHeader> }) =>
    fields.modifiedTime === '2' ? { id: 57 } : refused('单据已被王强修改')
  page.replies[`${service}/GetResult`] = colleague
  page.replies[`${service}/GetDtlResult`] = { ...linesOf([shirt]), totalDto: { outQty: 9 } }
  await scan([row])
  expect([closed.mock.calls.length, sent('Update').length]).toEqual([1, 2])

  page.replies[`${service}/Update`] = refused('单据已被王强修改')
  page.replies[`${service}/GetResult`] = { ...colleague, modifiedTime: '3' }
  await page.stack.back()
  await page.tap('增加', '保存')
  expect(page.text()).toContain('王强 刚刚修改了这张单据。您的修改还在，请核对后再保存。\n总数量 6 → 9')
  await page.tap('确定')
  stop()
})

/** The page with the rest of the header has answered. */
async function editHeader(changes: Partial<TransferHeader> = { remark: '易碎' }) {
  await page.stack.open('pages/scanTest/scanTest')
  storage.set('setInventoryPageBack', changes as TransferHeader)
  await page.stack.back()
  await page.settle()
}

test.each([
  ['a quantity', () => page.tap('增加')],
  ['the header', () => editHeader()],
])("%s that was changed after an unanswered save doesn't count as saved with it", async (_case, change) => {
  await open('id=57', { [`${service}/Update`]: noConnection() })
  page.replies[`${service}/GetResult`] = noConnection()
  await page.tap('增加', '保存', '确定')
  await change()
  page.replies[`${service}/GetResult`] = bill
  page.replies[`${service}/GetDtlResult`] = { ...linesOf([{ ...shirt, outQty: 7 }]), totalDto: { outQty: 7 } }
  await page.tap('保存')
  expect(page.text()).toContain('请核对后继续')
  expect(sent('Update')).toHaveLength(1)
})

test.each([
  ['clock right', 0, 0],
  ['clock a day ahead', 1, 0],
  ['clock a day behind', -1, 0],
  ['its goods go out tomorrow', 0, 1],
  ['its goods went out yesterday', 0, -1],
])(
  "an unanswered new bill is looked for among today's bills before it is sent again: %s",
  async (_case, days, daysUntilOut) => {
    deviceIsAhead(days)
    let outdate = 0
    const own = { ...bill, createrId: storeUser.userId }
    const CurrentShop = { id: 11, name: '人民路店', code: 'S11', stockId: 21, stockName: '人民路店仓' }
    await open(
      'id=0',
      {
        [`${service}/MoveInoutCreate`]: ({ fields }: Sent) => {
          outdate = Date.parse(String(fields.outdate))
          return noConnection()
        },
        [`${service}/QueryMoveInoutData`]: ({ fields: { OutDateStart, OutDateEnd } }: Sent) => {
          const isFound = Date.parse(String(OutDateStart)) <= outdate && outdate <= Date.parse(String(OutDateEnd))
          const made = { ...own, outQty: 6, createdTime: serverTime().toISOString() }
          const older = { ...made, id: 50, billCode: 'DB50', createdTime: GET_DAY(-1).toISOString() }
          const items = isFound ? [made, older] : []
          return { pagedResultDtoList: { items, totalCount: items.length } }
        },
        [`${service}/GetResult`]: own,
        'StockManagement/GetStockDetailsById': { basStockAddressBasic: [] },
      },
      { user: storeUser, storage: { CurrentShop } },
    )
    /** The select page has answered. */
    async function answerSelect(stock: object) {
      await page.stack.open('pages/scanTest/scanTest')
      storage.set('selectResult', {
        key: 'inStock',
        data: { stockTypeId: 1, ouId: 3, ouId_OuName: '示范零售', ...stock },
      })
      await page.stack.back()
      await page.settle()
    }
    await answerSelect({ id: 22, stockName: '解放路店仓' })
    if (daysUntilOut) await editHeader({ outdate: GET_DAY(daysUntilOut) })
    await page.tap('保存', '确定')
    expect(storage.get('refreshStatus')).toBe(true)
    await answerSelect({ id: 23, stockName: '滨江店仓' })
    await page.tap('保存')
    expect(sent('MoveInoutCreate')).toHaveLength(1)
    expect(sent('QueryMoveInoutData')).toMatchObject([{ InStockId: [22] }])
    // This bill existed before the save.
    expect(page.text()).not.toContain('DB50')
    await page.tap('DB57')
    expect(sent('MoveInoutCreate')).toHaveLength(1)
    expect(page.stack.top?.address).toContain('id=57')
    // The saved bill doesn't have the warehouse that was chosen later.
    page.find('已重新载入单据，没有保存的修改还在，请核对后继续')
    page.replies[`${service}/GetResult`] = { ...own, inStockId: 23, inStockName: '滨江店仓' }
    await page.tap('保存', '送审')
    expect(page.text()).not.toContain('内容已有变化')
    expect([sent('Update').length, sent('SendBatch').length]).toEqual([1, 1])
  },
)

test("changes of a save that lost its answer don't count as a colleague's when the bill is sent", async () => {
  const both = (shirts: number, pairs: number) => ({
    ...linesOf([
      { ...shirt, outQty: shirts },
      { ...trousers, uniqueMgt: false, outQty: pairs },
    ]),
    totalDto: { outQty: shirts + pairs },
  })
  await open('id=57', { [`${service}/GetDtlResult`]: both(6, 8), [`${service}/Update`]: noConnection() })
  page.replies[`${service}/GetResult`] = noConnection()
  const [more, moreTrousers] = document.querySelectorAll<HTMLElement>('[aria-label="增加"]')
  more.click()
  await page.settle()
  await page.tap('保存', '确定')
  moreTrousers.click()
  await page.settle()
  Object.assign(page.replies, {
    [`${service}/GetResult`]: bill,
    [`${service}/GetDtlResult`]: both(7, 8),
    [`${service}/Update`]: () => {
      page.replies[`${service}/GetDtlResult`] = both(7, 9)
      return { id: 57 }
    },
  })
  await page.tap('保存')
  page.find('已重新载入单据，没有保存的修改还在，请核对后继续')
  await page.tap('保存', '送审')
  expect(page.text()).not.toContain('内容已有变化')
  expect([sent('Update').length, sent('SendBatch').length]).toEqual([2, 1])
})
