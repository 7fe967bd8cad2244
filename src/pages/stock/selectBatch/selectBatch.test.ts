import { afterEach, expect, test, vi } from 'vitest'
import './SelectBatchPage.vue'
import type { BatchAnswer, SelectBatch } from '@/bills/questions'
import { dateText } from '@/common'
import { definePages, events, registerPages } from '@/platform'
import { openPage, refused } from '#test/openPage'
import { storage } from '#test/storage'

const request: SelectBatch = {
  cachedDataKey: 'transferOutOfStock-57',
  skuId: 1,
  skuCode: 'S1',
  skuName: 'S1',
  productName: '护手霜',
  validityMgt: true,
  validDays: 2,
  batchNo: '',
  productionDate: '',
  expirationTime: '',
  status: 1,
  canQtyZero: false,
  modifyItem: { id: 71, skuId: 1, outQty: 5, batchNo: 'B1' } as never,
  lineQty: 5,
  billType: 13,
  billId: 57,
  stockId: 20,
  ouId: 3,
  ouName: '示范零售',
  isAdd: true,
}
const batches = [
  {
    skuId: 1,
    batchNo: 'B1',
    billId: 71,
    nowQty: 5,
    invQty: 9,
    productionDate: '2026-01-01',
    expirationDate: '2027-01-01',
  },
  { skuId: 1, batchNo: 'B2', billId: 0, nowQty: 0, invQty: 3 },
]
const list = 'InvBatchExpirationManagement/PagingBatchForComponent'

registerPages(definePages('test', { opener: { load: async () => ({ default: () => '单据' }) } }))

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

async function open(fields: Partial<SelectBatch> = {}, query = '') {
  page = await openPage('test/opener', {
    storage: { selectBatch: { ...request, ...fields } },
    replies: { [list]: { items: batches, totalCount: 2 }, 'InvBatchExpirationManagement/Create': null },
  })
  await page.stack.open(`pages/inv/selectBatch/selectBatch${query}`)
  await vi.waitFor(() => expect(document.querySelector('.batch-row')).toBeTruthy())
}
const boxes = () =>
  [...document.querySelectorAll<HTMLInputElement>('.batch-row input')].map((input) =>
    input.type === 'checkbox' ? input.checked : input.value,
  )

test('a line that is split over two batches stays for its own batch, and the other gets a new line', async () => {
  await open()
  expect(page.sent(list)).toMatchObject([{ skuId: 1, stockId: 20, ouId: 3, billType: 13, billId: 57, skipCount: 0 }])
  await page.type('B1', '3')
  await page.tap('选择 B2')
  expect(boxes()).toEqual([true, '3', true, '2'])
  await page.tap('选好了')
  expect(storage.get('selectBatchResult')).toMatchObject({
    data: [
      { billId: 71, batchNo: 'B1', nowQty: 3, nowQtyClone: 5 },
      { billId: 0, batchNo: 'B2', nowQty: 2, nowQtyClone: 0, productionDate: '' },
    ],
    modifyItem: request.modifyItem,
  })
  expect(page.stack.top?.route).toBe('test/opener')
})

test('a fraction that is left over goes into the next batch exactly', async () => {
  await open({ lineQty: 5.5, decimals: 2 })
  await page.type('B1', '4.7')
  await page.tap('选择 B2')
  expect(boxes()).toEqual([true, '4.7', true, '0.8'])
})

test.each<[string, Partial<SelectBatch>, (boolean | string)[]]>([
  [
    'what the opener has recorded comes before what the bill knows',
    { batchNoMap: { B1: 2, B2: 4 } },
    [true, '2', true, '4'],
  ],
  ['a scan begins at nothing', { initialQtyZero: true }, [false, '0', false, '0']],
  ['a count goes by the device alone', { checkCurrentOnly: true, batchNoMap: { B2: 1 } }, [false, '0', true, '1']],
])('the quantities with which the batches begin: %s', async (_case, fields, shown) => {
  await open(fields)
  expect(boxes()).toEqual(shown)
})

test('a batch on another line of the bill keeps a piece, because only the bill may delete lines', async () => {
  await open({ modifyItem: { id: 72, skuId: 1, batchNo: 'B2' } as never })
  await page.tap('选择 B1')
  await page.type('B1', '0')
  document.querySelector('.batch-row .stepper input')!.dispatchEvent(new Event('blur'))
  await page.settle()
  expect(boxes()).toEqual([true, '1', false, '0'])
})

test('with isEmit the chosen batches are sent by event and not stored, and at least one is needed', async () => {
  const heard = vi.fn<(answer: BatchAnswer) => void>()
  const stop = events.on('selectBatchResult', heard)
  await open({ initialQtyZero: true, modifyIndex: 4 }, '?isEmit=true')
  await page.tap('选好了')
  expect(page.text()).toContain('请先选择批次')
  await page.tap('选择 B2', '选好了')
  expect(heard.mock.calls).toMatchObject([[{ data: [{ batchNo: 'B2', nowQty: 5 }], modifyIndex: 4 }]])
  expect(storage.get('selectBatchResult')).toBeUndefined()
  stop()
})

test.each<[string, Partial<SelectBatch>, string, string[]]>([
  ['a count notes none', {}, '记为 0', ['B2 5', 'B1 0']],
  ['a count leaves it, since the rest may lie elsewhere', {}, '不改', ['B2 5']],
  ['its line says so, unasked', { batchNoMap: { B1: 0 } }, '', ['B2 5', 'B1 0']],
  ['a zone has only a part of the goods', { isZoning: true }, '', ['B2 5']],
  ['a bill leaves it alone', { offline: false }, '', ['B2 5']],
])('a batch that has stock, but of which a user has chosen no pieces: %s', async (_case, fields, button, chosen) => {
  await open({ offline: true, checkCurrentOnly: true, modifyItem: { id: 0, skuId: 1 } as never, ...fields })
  await page.tap('选择 B2', '选好了')
  expect(page.text().includes('账上还有批次 B1，这里没有盘到。')).toBe(!!button)
  if (button) await page.tap(button)
  const { data } = storage.get('selectBatchResult') as BatchAnswer
  expect(data.map(({ batchNo, nowQty }) => `${batchNo} ${nowQty}`)).toEqual(chosen)
})

test.each([
  ['B1', 'B2'],
  ['B2', 'B1'],
])('a count that moves all pieces from %s to %s records 0 for the first batch', async (former, batchNo) => {
  await open({ offline: true, checkCurrentOnly: true, batchNoMap: { B1: 3, B2: 3 }, lineQty: 6 })
  await page.tap(`选择 ${former}`)
  await page.type(batchNo, '6')
  await page.tap('选好了')
  expect((storage.get('selectBatchResult') as BatchAnswer).data).toMatchObject([
    { batchNo, nowQty: 6 },
    { batchNo: former, nowQty: 0 },
  ])
})

test("a new batch takes over the pieces of the line's old batch, so the total stays the same", async () => {
  await open({ validityMgt: false })
  await page.tap('新增批次')
  await page.type('批次', 'N9')
  page.replies[list] = { items: [...batches, { skuId: 1, batchNo: 'N9' }], totalCount: 3 }
  await page.tap('保存')
  await vi.waitFor(() => expect(boxes()).toEqual([false, '0', false, '0', true, '5']))
  // Other batches can't be ticked by mistake: the user is asked about the larger sum.
  await page.tap('选择 B2', '选好了')
  expect(page.text()).toContain('所选批次共 6 件，比原来的 5 件多。')
  await page.tap('继续选择', '选择 B2', '选好了')
  expect(storage.get('selectBatchResult')).toMatchObject({ data: [{ batchNo: 'N9', nowQty: 5 }] })
})

test('creating an existing batch chooses it, or shows its production date if that differs', async () => {
  await open({ validityMgt: false })
  page.replies['InvBatchExpirationManagement/Create'] = refused('批次 N9 已存在')
  page.replies['CodeToSkuService/GetBatchNo'] = { productionDate: '2026-09-01T00:00:00', status: 1 }
  await page.tap('新增批次')
  await page.type('批次', 'N9')
  await page.tap('生产日期', '今天', '保存')
  await vi.waitFor(() => page.find('批次 N9 已存在，生产日期是 2026-09-01'))
  const now = dateText(new Date(), 'Y-m-d')
  page.replies['CodeToSkuService/GetBatchNo'] = { productionDate: `${now}T00:00:00`, status: 1 }
  page.replies[list] = { items: [...batches, { skuId: 1, batchNo: 'N9' }], totalCount: 3 }
  await page.tap('保存')
  await vi.waitFor(() => expect(boxes()).toEqual([false, '0', false, '0', true, '5']))
})

test("a new batch expires after the product's shelf life, even if the bill doesn't state it", async () => {
  await open({ validityMgt: undefined, validDays: undefined })
  page.replies['SkuManagement/ScanCode'] = { skuId: 1, validityMgt: true, validDays: 730 }
  await page.tap('新增批次')
  await page.type('批次', 'N9')
  await page.tap('保存')
  page.find('商品已开启有效期管理，请填写生产日期！')
  await page.tap('确定', '今天', '保存')
  const now = new Date()
  const lastDay = new Date(now.getFullYear(), now.getMonth(), now.getDate() + 730)
  expect(page.sent('InvBatchExpirationManagement/Create')).toMatchObject([
    { expirationTime: dateText(lastDay, 'Y/m/d') },
  ])
})

test('a purchase may create a batch without a production date, because its label may lack it', async () => {
  await open({ validityMgt: undefined, validDays: 730 })
  page.replies['SkuManagement/ScanCode'] = { skuId: 1, validityMgt: true, validDays: 730 }
  await page.tap('新增批次')
  await page.type('批次', 'N9')
  await page.tap('保存')
  expect(page.sent('InvBatchExpirationManagement/Create')).toMatchObject([{ productionDate: '', expirationTime: '' }])
})

test('a new batch joins the list with the remaining pieces, and entered quantities stay', async () => {
  await open({ listedOuId: 4, ownLines: { 9: 0 } })
  await page.type('B1', '4')
  await page.tap('新增批次')
  // This page reads it again after a reload.
  expect(storage.get('selectBatch')).toMatchObject({ ownLines: { 9: 0 } })
  await page.type('批次', 'A-01 批')
  await page.tap('保存')
  expect(page.text()).toContain('商品已开启有效期管理，请填写生产日期！')
  await page.tap('确定')
  page.replies[list] = { items: [...batches, { skuId: 1, batchNo: 'A01批' }], totalCount: 3 }
  await page.tap('今天', '保存')
  expect(page.sent('InvBatchExpirationManagement/Create')).toMatchObject([
    { skuId: 1, stockId: 20, ouId: 3, batchNo: 'A01批', productionDate: dateText(new Date(), 'Y-m-d'), status: 1 },
  ])
  expect(page.sent('SkuManagement/ScanCode')).toEqual([])
  expect(page.sent(list)).toMatchObject([{ ouId: 4 }, { ouId: 4 }])
  await vi.waitFor(() => expect(boxes()).toEqual([true, '4', false, '0', true, '1']))
})
