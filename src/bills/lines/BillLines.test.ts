import { afterEach, expect, test, vi } from 'vitest'
import { defineComponent, h, reactive } from 'vue'
import { ServerError } from '@/api'
import { definePages, events, hideToast, registerPages } from '@/platform'
import { openPage, type Replies } from '#test/openPage'
import { storage } from '#test/storage'
import type { LinesOfBill } from './billRows'
import type { BillLine } from './line'
import BillLines from './BillLines.vue'
import type { BillLinesProps } from './useBillLines'

const line = (id: number, productCode: string, more: Partial<BillLine> = {}) =>
  ({
    id,
    skuId: id,
    skuCode: `S${id}`,
    barcode: `69${id}`,
    productId: 1,
    productCode,
    productName: `商品${productCode}`,
    specName: `规格${id}`,
    retailPrice: 10,
    outQty: 5,
    ...more,
  }) as BillLine

let bill: LinesOfBill
let props: Partial<BillLinesProps>
const handlers = { onModify: vi.fn(), onRowDel: vi.fn(), onSave: vi.fn() }
registerPages(
  definePages('test', {
    lines: {
      load: async () => ({ default: defineComponent(() => () => h(BillLines, { bill, ...props, ...handlers })) }),
    },
  }),
)

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => {
  page.close()
  hideToast()
  for (const heard of Object.values(handlers)) heard.mockReset()
})

async function open(lines: BillLine[], given: Partial<BillLinesProps> = {}, replies: Replies = {}) {
  bill = reactive({
    id: 57,
    version: 1,
    lines,
    totalCount: lines.length,
    totalQty: 20,
    isModifiable: true,
    isModify: false,
    isModified: false,
    isDtlModify: false,
    delUniqueIdData: [],
    kind: { pageKey: 'transferOutOfStock', qtyKey: 'outQty' },
    loadData: async () => true,
    loadDtlData: async () => {},
  })
  props = given
  page = await openPage('test/lines', { replies })
}
const marks = () => bill.lines.map(({ id, outQty, rowStatus }) => [id, outQty, rowStatus])
const heads = () => [...document.querySelectorAll('.line-product')].map((head) => head.textContent)

test('lines are grouped by product, and changed or deleted ones are marked, counted and reported', async () => {
  await open([line(1, 'A'), line(2, 'B', { outQty: 1 }), line(3, 'A', { outQty: '7' as never })])
  expect(heads()).toEqual(['商品AA12', '商品BB1'])
  await page.tap('增加')
  expect(handlers.onModify).toHaveBeenLastCalledWith({ row: bill.lines[1], diffQty: 1 })
  document.querySelector<HTMLElement>('.line-delete')!.click()
  await page.settle()
  expect(marks()).toEqual([
    [1, 5, 'del'],
    [2, 2, 'upd'],
    [3, '7', undefined],
  ])
  expect(heads()).toEqual(['商品AA7', '商品BB2'])
  expect([bill.totalQty, bill.isDtlModify, handlers.onRowDel.mock.calls.length]).toEqual([16, true, 1])
})

test('a deletion that needs a right of its own is refused without it', async () => {
  await open(
    [line(1, 'A')],
    { deleteRightOf: 'stocktakingOrder' },
    { 'ModuleManagement/GetButtonPermission': { Update: true } },
  )
  await page.tap('删除')
  expect(page.text()).toContain('您没有删除权限')
  expect(marks()).toEqual([[1, 5, undefined]])
  const answers: (() => void)[] = []
  page.replies['ModuleManagement/GetButtonPermission'] = () =>
    new Promise((resolve) => answers.push(() => resolve({ DeleteDtl: true })))
  await page.tap('删除', '删除')
  page.find('加载中')
  for (const answer of answers) answer()
  await page.settle()
  // Both taps have deleted the line once.
  expect([marks(), bill.totalQty]).toEqual([[[1, 5, 'del']], 15])
})

test("lines that couldn't be loaded are loaded again when the user taps the error", async () => {
  await open([line(1, 'A')])
  bill.loadDtlData = () => Promise.reject(new ServerError('忙'))
  bill.totalCount = 2
  await page.settle()
  await page.scroll()
  bill.loadDtlData = async () => void bill.lines.push(line(2, 'B'))
  await page.tap('加载失败，点此重试')
  expect(heads()).toEqual(['商品AA5', '商品BB5'])
  expect(page.text()).not.toContain('加载失败')
})

const batchSetting = { billType: 13, billId: 57, stockId: 20, ouId: 3, isAdd: true }
const check = 'InvBatchExpirationManagement/IsSkuParticipateBatch'

test.each([
  [
    'one that is known',
    { isParticipateBatch: true, isBatchHave: false, productionDate: '2026-01-01', expirationDate: '2027-01-01' },
    'B2',
    1,
  ],
  ['one that the bill has', { isParticipateBatch: true, isBatchHave: true }, 'B1', 0],
  ['one that must be made first', { isParticipateBatch: false, isBatchHave: false }, 'B1', 0],
])(
  "a typed batch is taken only when it exists and the bill doesn't have it yet (%s)",
  async (_case, reply, batchNo, saves) => {
    await open([line(1, 'A', { lotMgt: true, batchNo: 'B1' })], { batchSetting }, { [check]: reply })
    await page.type('批次 691', 'B2')
    expect(page.sent(check)).toEqual([{ skuId: 1, batchNo: 'B2', type: 13, id: 57, stockId: 20 }])
    expect(bill.lines[0].batchNo).toBe(batchNo)
    expect(handlers.onSave).toHaveBeenCalledTimes(saves)
    if (reply.isBatchHave) await page.tap('确定')
    if (reply.isParticipateBatch) return
    await vi.waitFor(() => expect(page.stack.top?.route).toBe('pages/inv/addBatch/addBatch'))
    expect(storage.get('selectBatch')).toMatchObject({ skuId: 1, batchNo: 'B2', stockId: 20, modifyItem: { id: 1 } })
    events.emit('batchAddSuccess', { batchNo: 'B2', expirationTime: '2027/01/01', productionDate: '2026-01-01' })
    expect(bill.lines[0]).toMatchObject({ batchNo: 'B2', expirationDate: '2027/01/01', rowStatus: 'upd' })
    expect(handlers.onSave).toHaveBeenCalledOnce()
  },
)

test('lines of two orders may share a batch, and each line chooses batches for its own pieces', async () => {
  const ofOrder = (id: number, outQty: number, batchNo: string) =>
    line(id, 'A', { skuId: 1, lotMgt: true, outQty, batchNo, arrivalOrderDtlId: 40 + id } as Partial<BillLine>)
  await open(
    [ofOrder(1, 6, 'B1'), ofOrder(2, 5, '')],
    { batchSetting },
    {
      [check]: { isParticipateBatch: true, isBatchHave: true },
      'InvBatchExpirationManagement/PagingBatchForComponent': {
        items: [{ skuId: 1, batchNo: 'B1', billId: 1, nowQty: 6 }],
        totalCount: 1,
      },
    },
  )
  const choose = async () => {
    await page.tap('选择批次 692')
    await vi.waitFor(() => page.find('B1'))
  }
  await choose()
  expect(document.querySelector('.page-foot')!.textContent).toContain('数量 0 / 5')
  await page.stack.back()
  await page.type('批次 692', 'B1')
  expect(bill.lines[1].batchNo).toBe('B1')
  bill.isDtlModify = false
  await choose()
  await page.tap('选好了')
  expect(storage.get('selectBatchResult')).toMatchObject({ data: [{ batchNo: 'B1', billId: 2, nowQty: 5 }] })
})

test('a batch choice that replaces all lines of the goods warns about pieces without a batch', async () => {
  const cream = (id: number, outQty: number, batchNo: string) =>
    line(id, 'A', { skuId: 1, lotMgt: true, outQty, batchNo })
  await open(
    [cream(1, 2, ''), cream(2, 3, 'B1')],
    { batchSetting: { ...batchSetting, replacesAll: true } },
    {
      'InvBatchExpirationManagement/PagingBatchForComponent': {
        items: [{ skuId: 1, batchNo: 'B1', billId: 2, nowQty: 3 }],
        totalCount: 1,
      },
    },
  )
  await page.tap('选择批次 692', '选好了')
  page.find('还有 2 件没有选择批次，确定后它们会从单据中减去。')
})

test('a long bill loads its other lines before a line chooses its batches', async () => {
  const ofOrder = (id: number, outQty: number, batchNo: string) =>
    line(id, 'A', { skuId: 1, lotMgt: true, outQty, batchNo, sbillNo: `XH${id}` } as Partial<BillLine>)
  await open(
    [ofOrder(1, 5, '')],
    { batchSetting },
    {
      'InvBatchExpirationManagement/PagingBatchForComponent': {
        items: [{ skuId: 1, batchNo: 'B1', billId: 2, nowQty: 6 }],
        totalCount: 1,
      },
    },
  )
  bill.totalCount = 2
  bill.loadAll = async () => (bill.lines.push(ofOrder(2, 6, 'B1')), bill.lines)
  await page.tap('选择批次 691')
  await vi.waitFor(() => page.find('B1'))
  expect(document.querySelector('.page-foot')!.textContent).toContain('数量 0 / 5')
})

const codes = (from: number, to: number) =>
  Array.from({ length: to - from }, (_, at) => ({ id: from + at, productUniqueCode: `U${from + at}` }))
const scrollToEnd = async () => {
  // A finger's scrolling is reported many times.
  for (let count = 0; count < 3; count++) document.querySelector('.sn-codes')!.dispatchEvent(new Event('scroll'))
  await page.settle()
}
const shownCodes = () => document.querySelectorAll('.sn-codes li').length

async function openCodes(count: number) {
  const UniqueDtl = ({ fields }: { fields: { skipCount: number } }) => ({
    items: codes(fields.skipCount, Math.min(fields.skipCount + 10, count)),
    totalCount: count,
  })
  await open(
    [line(1, 'A', { uniqueMgt: true, outQty: count })],
    {
      uniqueSetting: {
        url: 'Some/UniqueDtl',
        params: () => ({ id: 57 }),
        searchKey: 'productOrSku',
        uniqueListkey: 'outIqueBasicDto',
      },
    },
    { 'Some/UniqueDtl': UniqueDtl },
  )
  await page.tap('SN')
}

test('unique codes load ten at a time, and only a list of ten or more announces its end', async () => {
  await openCodes(12)
  expect(page.sent('Some/UniqueDtl')).toEqual([{ id: 57, productOrSku: 'S1', skipCount: 0, maxResultCount: 10 }])
  await scrollToEnd()
  expect(shownCodes()).toBe(12)
  await scrollToEnd()
  expect(page.text()).toContain('没有更多了!')
  page.close()
  hideToast()
  await openCodes(9)
  await scrollToEnd()
  expect(page.text()).not.toContain('没有更多了!')
  expect(page.sent('Some/UniqueDtl')).toHaveLength(1)
})

test('a deleted unique code lowers the quantity and is noted for the save, and others still load', async () => {
  await openCodes(12)
  await page.tap('删除 U3', '删除 U4', '删除 U5')
  expect(marks()).toEqual([[1, 9, 'upd']])
  expect(bill.delUniqueIdData).toEqual([{ id: 3 }, { id: 4 }, { id: 5 }])
  expect(shownCodes()).toBe(9)
  expect(page.text()).toContain('U11')
})
