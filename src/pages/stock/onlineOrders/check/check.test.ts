import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { BatchQuantity } from '@/bills/questions'
import { noConnection, openPage, refused, storeUser, type Replies, type Sent } from '#test/openPage'
import { storage } from '#test/storage'
import { batchChanges, mergeBatches, type BatchEntry, type Spread } from './batches'
import { countPiece, withCodes } from './counts'

const line = (seq: number, skuId: number, qty: number, checkQty = 0) => ({
  seq,
  skuId,
  skuCode: `S${skuId}`,
  barcode: `${skuId}`,
  productCode: 'T',
  productName: `上衣${skuId}`,
  qty,
  checkQty,
  lotMgt: false,
})

test('lines with the same goods fill from the first and empty from the last, or where the code is', () => {
  const lines = withCodes(
    [line(1, 11, 1, 1), line(2, 11, 2, 1)],
    [
      { skuId: 11, productUniqueCode: 'A' },
      { skuId: 11, productUniqueCode: 'B' },
    ],
  )
  const count = (qty: 1 | -1, code?: string) => {
    countPiece(lines, { skuId: 11, qty, code })
    return lines.map(({ checkQty, uniqueList }) => `${checkQty}${uniqueList.join('')}`).join(' ')
  }
  expect([count(1, 'C'), count(-1, 'A'), count(1, 'D'), count(-1), count(-1, 'X')]).toEqual([
    '1A 2BC',
    '0 2BC',
    '1D 2BC',
    '1D 1BC',
    '1D 0BC',
  ])
})

test.each([
  ['whichever it is', {}],
  ['though it has the code of another one', { code: 'B' }],
])('a piece that is taken out comes off the line that the buyer has cancelled, %s', (_case, piece) => {
  const codes = ['A', 'B'].map((productUniqueCode) => ({ skuId: 11, productUniqueCode }))
  const lines = withCodes([line(1, 11, 0, 1), line(2, 11, 1, 1)], 'code' in piece ? codes : [])
  countPiece(lines, { skuId: 11, qty: -1, ...piece })
  expect(lines.map(({ checkQty, uniqueList }) => `${checkQty}${uniqueList}`)).toEqual([
    '0',
    'code' in piece ? '1A' : '1',
  ])
})

test('a piece of a batch that is taken out comes off a line with this batch', () => {
  const lines = withCodes([line(1, 11, 0, 1), line(2, 11, 1, 1)], [])
  for (const [at, batchNo] of ['X', 'Y'].entries()) lines[at].batches = { [batchNo]: 1 }
  countPiece(lines, { skuId: 11, qty: -1, batchNo: 'Y' })
  expect(lines.map(({ batches }) => batches)).toEqual([{ X: 1 }, { Y: 0 }])
})

test('the batch of a piece decides which line it comes off, even if another line had its code', () => {
  const codes = ['B', 'A'].map((productUniqueCode) => ({ skuId: 11, productUniqueCode }))
  const lines = withCodes([line(1, 11, 1, 1), line(2, 11, 1, 1)], codes)
  for (const [at, batchNo] of ['X', 'Y'].entries()) lines[at].batches = { [batchNo]: 1 }
  countPiece(lines, { skuId: 11, qty: -1, batchNo: 'Y', code: 'B' })
  expect(lines.map(({ batches, uniqueList }) => [batches, uniqueList])).toEqual([
    [{ X: 1 }, ['A']],
    [{ Y: 0 }, []],
  ])
})

test('a batch whose number of pieces has changed is deleted and added again', () => {
  const known = [
    { id: 1, batchNo: 'A', checkQty: 1 },
    { id: 2, batchNo: 'B', checkQty: 2 },
    { id: 3, batchNo: 'C', checkQty: 1 },
  ] as BatchEntry[]
  const chosen = [
    ['A', 1],
    ['B', 1],
    ['D', 2],
  ].map(([batchNo, nowQty]) => ({
    billId: 0,
    skuId: 11,
    batchNo: String(batchNo),
    nowQty: Number(nowQty),
    productionDate: '',
    expirationDate: '',
  }))
  const { add, del } = batchChanges(line(1, 11, 4), known, chosen)
  expect([add.map(({ batchNo, checkQty }) => `${batchNo}${checkQty}`), del]).toEqual([
    ['B1', 'D2'],
    [2, 3],
  ])
})

test.each<[string, typed: Spread, now: Spread, change: string]>([
  ['a choice that changed nothing leaves a correction as it is', { A: 1, B: 1 }, { A: 2 }, ''],
  ['a choice goes over what nobody else has changed', { A: 2 }, { A: 1, B: 1 }, 'A2 -0,1'],
  ['both have chosen the same', { A: 2 }, { A: 2 }, ''],
])('a choice of batches is merged with what the order has by then: %s', async (_case, typed, there, change) => {
  const entries = Object.entries(there).map(([batchNo, checkQty], id) => ({ id, batchNo, checkQty }) as BatchEntry)
  const data = Object.entries(typed).map(([batchNo, nowQty]) => ({ batchNo, nowQty }) as BatchQuantity)
  const chosen = await mergeBatches({ A: 1, B: 1 }, entries, data, (_key, text) => text)
  const { add, del } = batchChanges(line(1, 11, 2), entries, chosen!)
  const made = add.map(({ batchNo, checkQty }) => `${batchNo}${checkQty}`).join()
  expect([made, del.length ? `-${del.join()}` : ''].filter(Boolean).join(' ')).toBe(change)
})

const address = 'pages/inv/allChannelsInvoiceReview/allChannelsInvoiceReviewCheck?id=7'
const check = (method: string) => `OmsDnOmniCheckManagement/${method}`
let page: Awaited<ReturnType<typeof openPage>>
let now = 0
/** The lines as the back end has counted them. */
let lines: ReturnType<typeof line>[]
async function open(replies: Replies = {}, lotMgt = false, distributionModeid = 1, pickupCode = '') {
  lines = [line(1, 11, 1), line(2, 12, 1)].map((own) => ({ ...own, lotMgt }))
  page = await openPage(`${address}&pickupCode=${pickupCode}`, {
    user: storeUser,
    replies: {
      'OmsDnOmniManagement/GetDnOmniResultDtl': () => ({
        id: 7,
        soId: 7,
        billCode: 'FH7',
        dispatchStatus: 2,
        transStatus: 2,
        distributionModeid,
        stockId: 21,
        deliveryOuId: 3,
        deliveryStockId: 21,
        dnOmniDtlBasicDto: lines,
      }),
      [check('GetReviewResult')]: false,
      [check('QueryDnSimpUnique')]: { items: [] },
      [check('UpdateReviewSingleCount')]: ({ fields }: Sent) =>
        void (lines = lines.map((own) =>
          own.barcode === fields.skuCode ? { ...own, checkQty: own.checkQty + Number(fields.qty) } : own,
        )),
      'SkuManagement/ScanCode': ({ fields }: Sent) => {
        const [barcode, more] = String(fields.skuCode).replace('Q', '').split('-')
        return {
          skuId: Number(barcode),
          skuCode: `S${barcode}`,
          barcode,
          barcode1: `Q${barcode}`,
          uniqueMgt: barcode === '12',
          batchNo: more === 'old' ? 'old' : '',
        }
      },
      'CodeToSkuService/GetBatchNo': null,
      'BasParaConfig/GetParasByCodes': ['DS0001', 'Sys0025', 'Sys0026'].map((paraCode) => ({
        paraCode,
        paraValue: '1',
      })),
      ...replies,
    },
  })
  await vi.waitFor(() => expect(page.text()).toContain('上衣12'))
}
async function scan(code: string, answer?: string) {
  now += 400
  await page.type('扫描或输入条码', code)
  await page.tap('查询')
  if (answer) await vi.waitFor(() => expect(document.querySelector('.scan-answer')?.textContent).toContain(answer))
}
const counts = () =>
  page
    .sent(check('UpdateReviewSingleCount'))
    .map(({ skuCode, qty, productUniqueCode, batchNo }) => [skuCode, qty, productUniqueCode, batchNo].join('/'))
beforeEach(() => void vi.spyOn(performance, 'now').mockImplementation(() => now))
afterEach(() => page?.close())

test('goods with unique codes count only by these, batches must exist, and 反扫 takes a piece out', async () => {
  await open()
  // Said before the parcel is packed, not after.
  expect(page.text()).toContain('还没有运单号')
  await scan('12', '只能扫描唯一码')
  await scan('Q12', '只能扫描唯一码')
  await scan('11-old', '批次 old 不存在')
  await scan('12-A', '上衣12')
  await scan('11', '上衣11')
  await page.tap('反扫（减去）')
  await scan('11', '上衣11110')
  expect(counts()).toEqual(['12/1/12-A/', '11/1//', '11/-1//'])
})

test.each([
  ['has no codes of single pieces', '0', '12/1//'],
  ['doesn’t insist on them', '1', '12/1/12-A/'],
])('in a chain that %s, goods marked for unique codes also count by their barcode', async (_case, paraValue, piece) => {
  await open({ 'BasParaConfig/GetParasByCodes': [{ paraCode: 'Sys0025', paraValue }] })
  await scan('12', '上衣12')
  await scan('12-A')
  await vi.waitFor(() => expect(counts()).toEqual(['12/1//', piece]))
})

test('goods without a barcode are named and counted by the code of their SKU', async () => {
  await open({ 'SkuManagement/ScanCode': { skuId: 11, skuCode: 'S11', barcode: '' } })
  lines = [{ ...lines[0], barcode: '' }, lines[1]]
  document.dispatchEvent(new Event('visibilitychange'))
  await vi.waitFor(() => expect(page.text()).toContain('S11'))
  await scan('S11', '上衣11')
  expect(counts()).toEqual(['S11/1//'])
})

test('the count shown after a scan includes all lines with the same goods', async () => {
  await open()
  lines = [{ ...lines[0], checkQty: 1 }, lines[1], { ...line(3, 11, 2), lotMgt: false }]
  document.dispatchEvent(new Event('visibilitychange'))
  await vi.waitFor(() => expect(document.querySelector('.check-head')?.textContent).toContain('1 / 4'))
  await scan('11', '上衣11112')
})

test.each(['1', '0'])('batches can be seen and chosen only if the chain uses them (%s)', async (paraValue) => {
  const parameters = [{ paraCode: 'Sys_batchmanagement', paraValue }]
  const chosen = { items: [{ id: 70, batchNo: 'B7', checkQty: 1 }] }
  await open({ 'BasParaConfig/GetParasByCodes': parameters, [check('QueryDnSimpBatch')]: chosen }, true)
  expect(!!document.querySelector('[aria-label="批次 11"]')).toBe(paraValue === '1')
  // A colleague has chosen a batch.
  lines = [{ ...lines[0], checkQty: 1 }, lines[1]]
  document.dispatchEvent(new Event('visibilitychange'))
  await vi.waitFor(() => expect(document.querySelector('.check-head')?.textContent).toContain('1 / 2'))
  expect(page.text().includes('B7 ×1')).toBe(paraValue === '1')
  if (paraValue === '0') return
  // The batch page then opens with the line's counted pieces.
  await page.tap('批次 11')
  await vi.waitFor(() => expect(storage.get('selectBatch')).toMatchObject({ lineQty: 1 }))
  // Another batch in place of the colleague's.
  const { modifyItem } = storage.get('selectBatch') as { modifyItem: object }
  storage.set('selectBatchResult', { data: [{ batchNo: 'B8', nowQty: 1 }], modifyItem })
  await page.stack.back()
  await vi.waitFor(() =>
    expect(page.sent(check('UpdateOmsDnSimpleBatchListDto'))).toMatchObject([
      { soId: 7, soSeq: 1, skuId: 11, createOmsDnSimpleBatchDto: [{ batchNo: 'B8', checkQty: 1 }], delIds: [70] },
    ]),
  )
})

test.each([
  ['was counted, as the clerk says', 1, '已经计入', '上衣11'],
  ['was a colleague’s', 1, '没有计入', '请再扫一次'],
  ['was not counted, as the order says', 0, '', '请再扫一次'],
])('a scanned piece that got no answer %s, and it is not sent again', async (_case, checkQty, tapped, answer) => {
  await open({ [check('UpdateReviewSingleCount')]: noConnection() })
  lines = [{ ...lines[0], checkQty }, lines[1]]
  await scan('11')
  if (tapped) await vi.waitFor(() => page.find('0 → 1'))
  if (tapped) await page.tap(tapped)
  await vi.waitFor(() => expect(document.querySelector('.scan-answer')?.textContent).toContain(answer))
  expect([counts(), document.querySelector('.check-head')?.textContent?.includes(`${checkQty} / 2`)]).toEqual([
    ['11/1//'],
    true,
  ])
})

test('pieces that the buyer cancels while an order is packed are named as too many', async () => {
  await open({ 'OmsDnOmniManagement/Deliver': refused('复核数量与订单数量不一致') })
  lines = lines.map((own) => ({ ...own, checkQty: 1 }))
  // A colleague has counted both.
  await page.tap('复核完成')
  await vi.waitFor(() => expect(page.text()).toContain('订单数量为2，复核数量为2'))
  lines = [lines[0], { ...lines[1], qty: 0 }]
  await page.tap('完成')
  await vi.waitFor(() => expect(page.text()).toContain('上衣12 多 1 件'))
  expect(page.sent('OmsDnOmniManagement/Deliver')).toMatchObject([{ isHandSend: true }])
})

test('an order stays open until a colleague completes it, whatever its dispatch state', async () => {
  await open()
  const show = () => document.dispatchEvent(new Event('visibilitychange'))
  const order = { id: 7, soId: 7, billCode: 'FH7', dispatchStatus: 3, transStatus: 2, dnOmniDtlBasicDto: lines }
  page.replies['OmsDnOmniManagement/GetDnOmniResultDtl'] = order
  show()
  await page.settle()
  expect(page.text()).not.toContain('这张发货单')
  page.replies[check('GetReviewResult')] = true
  show()
  await vi.waitFor(() => expect(page.text()).toContain('这张发货单已由同事复核完成'))
  await page.tap('确定')
})

test.each([
  ['its courier', 1, '复核完成，还没有发货'],
  ['its customer', 3, '复核完成'],
])('a packed order that waits for %s leaves the list of orders to be packed', async (_case, mode, said) => {
  await open({ 'OmsDnOmniManagement/Deliver': { isShipped: false } }, false, mode)
  lines = lines.map((own) => ({ ...own, checkQty: 1 }))
  await page.tap('复核完成')
  await vi.waitFor(() => page.find('完成'))
  await page.tap('完成')
  await vi.waitFor(() => expect(storage.get('refreshStatus')).toBe(true))
  expect(document.querySelector('.toast')!.textContent).toBe(said)
})

test.each([
  ['asked for where the end of the check hands the goods over', '1'],
  ['left to the order itself elsewhere, but for one that came along and is wrong', '0'],
])("the customer's pick-up code is %s", async (_case, paraValue) => {
  const answers = {
    'BasParaConfig/GetParasByCodes': [{ paraCode: 'DS0001', paraValue }],
    'OmsDnOmniManagement/Deliver': refused('提货码不正确，请与顾客核对'),
  }
  const hasField = () => !!document.querySelector('[placeholder="顾客还没到可以不填"]')
  await open(answers, false, 3, '6680')
  lines = lines.map((own) => ({ ...own, checkQty: 1 }))
  await page.tap('复核完成')
  await vi.waitFor(() => expect(page.text()).toContain('是否确认复核完成'))
  expect(hasField()).toBe(paraValue === '1')
  await page.tap('完成')
  await vi.waitFor(() => expect(hasField()).toBe(true))
  await page.type('提货码', '6688')
  page.replies['OmsDnOmniManagement/Deliver'] = { isShipped: false }
  await page.tap('完成')
  const isHandSend = paraValue === '1'
  await vi.waitFor(() =>
    expect(page.sent('OmsDnOmniManagement/Deliver')).toMatchObject([
      { isHandSend, selfCode: '6680' },
      { isHandSend, selfCode: '6688' },
    ]),
  )
})

test('the last question closes if the buyer cancels the order, and the clerk is told why', async () => {
  await open()
  lines = lines.map((own) => ({ ...own, checkQty: 1 }))
  await page.tap('复核完成')
  await vi.waitFor(() => expect(page.text()).toContain('是否确认复核完成'))
  page.replies['OmsDnOmniManagement/GetDnOmniResultDtl'] = {
    id: 7,
    soId: 7,
    billCode: 'FH7',
    dispatchStatus: 2,
    transStatus: 7,
    transStatusName: '已取消',
    soExtDto: { businessStatus: 3 },
    dnOmniDtlBasicDto: lines,
  }
  document.dispatchEvent(new Event('visibilitychange'))
  await vi.waitFor(() => expect(page.text()).toContain('现在是“已取消”，请把商品放回货架'))
  expect(page.text()).not.toContain('是否确认复核完成')
  await page.tap('确定')
})
