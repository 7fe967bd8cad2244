import { afterEach, expect, test, vi } from 'vitest'
import type { ScanRow } from '@/bills/questions'
import { events, shownToast } from '@/platform'
import { noConnection, openPage, refused, storeUser, type Replies } from '#test/openPage'
import { coat, header, linesOf, replies, saved, shirt } from '#test/saleBill'
import { storage } from '#test/storage'
// Loaded up front, or loading it would count against the first test's timeout.
import './SaleBill.vue'
import { customerModifyResult, selectSourceResult } from './kept'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page?.close())

const outbound = { ...header, id: 60, billCode: 'XC60', sbillNo: 'XH1', remark: '' }
const outboundApi = 'InvDoManagement'
const addedLines = () => page.sent(`${outboundApi}/AddDoDtlByDnDtl`)
/** Chooses lines of its source on the page above the bill. */
async function chooseLines(bill: unknown, remark?: string, more: Replies = {}) {
  page = await openPage('pages/WholesaleApp/salesDeliveryOrder/salesDeliveryOrderModify?id=60', {
    replies: {
      ...replies,
      [`${outboundApi}/Get`]: bill,
      [`${outboundApi}/GetSaleDnDtlList`]: linesOf({ ...saved, outQty: 5 }),
      [`${outboundApi}/Update`]: { id: 60 },
      [`${outboundApi}/AddDoDtlByDnDtl`]: null,
      ...more,
    },
  })
  await page.stack.open('pages/scanTest/scanTest')
  if (remark) customerModifyResult.set({ remark } as never)
  selectSourceResult.set({ selection: [{ ...shirt, id: 8, billCode: 'XH1', seq: 2, canDeliveryQty: 1 }] } as never)
  await page.stack.back()
}

test('a prefilled outbound bill is set to 0 before a scan if the user chooses to count anew', async () => {
  const codes = [1, 2, 3, 4, 5].map((id) => ({ id, productUniqueCode: `U${id}` }))
  const lines = (outQty: number) => ({
    ...linesOf({ ...saved, outQty, canDeliveryQty: 5, uniqueMgt: true, invDoUniques: codes }),
    totalDto: { outQty },
  })
  page = await openPage('pages/WholesaleApp/salesDeliveryOrder/salesDeliveryOrderModify?id=60', {
    replies: {
      ...replies,
      [`${outboundApi}/Get`]: outbound,
      [`${outboundApi}/GetSaleDnDtlList`]: lines(5),
      [`${outboundApi}/Update`]: () => {
        page.replies[`${outboundApi}/GetSaleDnDtlList`] = lines(0)
        return { id: 60 }
      },
    },
  })
  await vi.waitFor(() => page.find('扫描'))
  await page.tap('扫描', '清除并清点')
  await vi.waitFor(() => expect(page.stack.top?.route).toBe('pages/inv/offlineScan/offlineScan'))
  expect(page.sent(`${outboundApi}/Update`)).toMatchObject([
    { invDoDtls: [{ outQty: 0 }], deleteInvDoUniqueIds: [1, 2, 3, 4, 5] },
  ])
})

/** Opens an outbound bill with lines of rings, each with its quantity and its number of unique codes. */
async function openRings(...lines: [outQty: number, codes: number][]) {
  const rings = lines.map(([outQty, count], index) => ({
    ...saved,
    ...{ id: index + 1, outQty, canDeliveryQty: 5, sbillNo: `XH${index}`, uniqueMgt: true },
    invDoUniques: Array.from({ length: count }, (_, at) => ({ id: at + 1, productUniqueCode: `U${at + 1}` })),
  }))
  page = await openPage('pages/WholesaleApp/salesDeliveryOrder/salesDeliveryOrderModify?id=60', {
    replies: {
      ...replies,
      'BasParaConfig/GetParasByCodes': ['Sys0025', 'Sys0026'].map((paraCode) => ({ paraCode, paraValue: '1' })),
      [`${outboundApi}/Get`]: outbound,
      [`${outboundApi}/GetSaleDnDtlList`]: linesOf(...rings),
      [`${outboundApi}/Update`]: { id: 60 },
    },
  })
}

test("a line can't have fewer pieces than unique codes, because only the user knows which piece stays", async () => {
  await openRings([5, 0], [5, 5])
  await page.tap('修改')
  await page.type('数量 6900001', '3')
  await page.tap('保存')
  expect(page.text()).toContain('请先在 SN 中删除多出的唯一码')
  expect(page.sent(`${outboundApi}/Update`)).toEqual([])
})

test('a SKU in two lines, each of which lists the codes of both, can be edited', async () => {
  await openRings([2, 3], [1, 3])
  await page.tap('修改', '保存')
  expect(page.sent(`${outboundApi}/Update`)).toHaveLength(1)
})

const pen = { ...saved, outQty: 100, canDeliveryQty: 100 }
const glue = { ...saved, id: 2, skuId: 101, barcode: '6900002', lotMgt: true, outQty: 5, canDeliveryQty: 5 }
const ring = { ...pen, uniqueMgt: true }
const returned = { qty: 5, surplusQty: 5, canDeliveryQty: 5, lotMgt: true }
const outboundPage = 'salesDeliveryOrder/salesDeliveryOrderModify'
const inboundPage = 'returnSalesInStockOrder/returnSalesInStockOrderDetail'
test.each([
  ['outbound bill, one article in batches', outboundPage, [pen, glue], '继续扫描'],
  ['outbound bill, half counted', outboundPage, [{ ...pen, outQty: 9 }, glue], ''],
  ['outbound bill, all in batches', outboundPage, [glue], ''],
  ['outbound bill, whose pieces wait for their codes', outboundPage, [ring], ''],
  ['outbound bill, all in batches without labels', outboundPage, [glue], '取消', ''],
  ['return inbound, all in batches without labels', inboundPage, [{ ...saved, ...returned }], '取消', ''],
  ['return, all in batches', 'salesOrderReturn/salesOrderReturnDetail', [{ ...saved, ...returned }], '取消'],
])('whether a scan first asks to count the goods anew: %s', async (_case, path, lines, other, Sys0036 = '21') => {
  page = await openPage(`pages/WholesaleApp/${path}?id=60`, {
    replies: {
      ...replies,
      'BasParaConfig/GetParasByCodes': Object.entries({
        Sys_batchmanagement: '1',
        Sys0025: '1',
        Sys0026: '1',
        Sys0036,
      }).map(([paraCode, paraValue]) => ({ paraCode, paraValue })),
      [`${outboundApi}/Get`]: outbound,
      [`${outboundApi}/GetSaleDnDtlList`]: { ...linesOf(...lines), totalDto: { outQty: 105 } },
      'InvRtoInboundManagement/Get': outbound,
      'InvRtoInboundManagement/GetSaleDnDtlList': linesOf(...lines),
      'SaleRto/Get': { ...outbound, returnType: 1 },
      'SaleRto/GetSaleRtoDtlList': linesOf(...lines),
    },
  })
  await vi.waitFor(() => page.find('扫描'))
  await page.tap('扫描')
  const buttons = [...document.querySelectorAll('.dialog-mask button')].map((button) => button.textContent.trim())
  expect(buttons).toEqual(other ? [other, '清除并清点'] : [])
})

test('other batches that a new count finds go out for the same order, at its price', async () => {
  const agreed = { discount: 0.8, orgTaxSettlementPrice: 90.4, orgSettlementPrice: 80, sbillNo: 'XH1', sbillSeq: 1 }
  // A line may also name that of its shipment, as it was sent.
  const line = { ...saved, ...agreed, dtlId: 8, outQty: 0, canDeliveryQty: 5, lotMgt: true, batchNo: 'B1' }
  page = await openPage('pages/WholesaleApp/salesDeliveryOrder/salesDeliveryOrderModify?id=60', {
    replies: {
      ...replies,
      [`${outboundApi}/Get`]: outbound,
      [`${outboundApi}/GetSaleDnDtlList`]: linesOf(line),
      [`${outboundApi}/GetInvDoDtlListBySkuIds`]: [line],
      [`${outboundApi}/Update`]: { id: 60 },
    },
  })
  const batches = [
    { batchNo: 'B2', qty: 3 },
    { batchNo: 'B3', qty: 2 },
  ]
  events.emit('fastSave', batches.map((batch) => ({ ...coat, ...batch })) as ScanRow[], '')
  await vi.waitFor(() => expect(page.sent(`${outboundApi}/Update`)).toHaveLength(1))
  expect(page.sent(`${outboundApi}/Update`)).toMatchObject([
    {
      invDoDtls: [
        { ...agreed, id: 0, batchNo: 'B2', outQty: 3, orgTaxSettlementAmount: 271.2 },
        { ...agreed, id: 0, batchNo: 'B3', outQty: 2, orgTaxSettlementAmount: 180.8 },
      ],
    },
  ])
})

test('a bill that no longer exists says so, even if the service just answers nothing', async () => {
  page = await openPage('pages/WholesaleApp/salesDeliveryOrder/salesDeliveryOrderModify?id=60', {
    replies: { ...replies, [`${outboundApi}/Get`]: null, [`${outboundApi}/GetSaleDnDtlList`]: linesOf() },
  })
  await vi.waitFor(() => page.find('记录不存在或已被删除'))
})

test('an outbound bill keeps its new remark when lines of its source are added', async () => {
  await chooseLines(outbound, '易碎')
  await vi.waitFor(() => expect(addedLines()).toMatchObject([{ id: 60, dnDtlIds: [8] }]))
  expect(page.sent(`${outboundApi}/Update`)).toMatchObject([{ remark: '易碎' }])
})

test("chosen lines are kept while their bill can't be loaded, and can be added with a retry", async () => {
  await chooseLines(noConnection())
  await vi.waitFor(() => page.find('刚才录入的商品没有保存，是否再试一次？'))
  page.replies[`${outboundApi}/Get`] = outbound
  await page.tap('重试')
  await vi.waitFor(() => expect(addedLines()).toMatchObject([{ dnDtlIds: [8] }]))
})

test('chosen lines are kept if the remark that is saved before them gets no answer', async () => {
  await chooseLines(outbound, '易碎', { [`${outboundApi}/Update`]: noConnection() })
  await vi.waitFor(() => page.find('刚才录入的商品没有保存，是否再试一次？'))
  page.replies[`${outboundApi}/Update`] = { id: 60 }
  await page.tap('重试')
  await vi.waitFor(() => expect(addedLines()).toMatchObject([{ dnDtlIds: [8] }]))
})

test('chosen lines are given up without a question if a colleague has sent their bill', async () => {
  await chooseLines(outbound, '易碎', {
    [`${outboundApi}/Update`]() {
      page.replies[`${outboundApi}/Get`] = { ...outbound, status: 1 }
      return refused('单据已送审')
    },
  })
  await vi.waitFor(() => page.find('已送审'))
  await page.settle()
  expect(page.text()).not.toContain('是否再试一次')
})

test.each([
  ['soldShipMentOrder/soldShipMentOrderDetails', 'SaleDn', 'GetSaleDnDtlList', true],
  ['salesDeliveryOrder/salesDeliveryOrderModify', 'InvDoManagement', 'GetSaleDnDtlList', false],
  ['salesOrderReturn/salesOrderReturnDetail', 'SaleRto', 'GetSaleRtoDtlList', false],
  ['returnSalesInStockOrder/returnSalesInStockOrderDetail', 'InvRtoInboundManagement', 'GetSaleDnDtlList', false],
])(
  '%s: a shipment can be sent without a warehouse, but an outbound bill or a return asks for one',
  async (at, api, lines, isFree) => {
    page = await openPage(`pages/WholesaleApp/${at}?id=60`, {
      replies: {
        ...replies,
        [`${api}/Get`]: { ...header, id: 60, sbillNo: 'XD1', stockId: 0, stockName: '' },
        [`${api}/${lines}`]: linesOf({ ...saved, outQty: 5, deliveryQty: 5 }),
        [`${api}/Send`]: [],
        'DataDictionary/GetDictDataItemsByKeys': {},
      },
    })
    await page.tap('送审')
    await vi.waitFor(() => expect(page.sent(`${api}/Send`)).toHaveLength(isFree ? 1 : 0))
    expect(shownToast.now?.text === '请选择仓库名称！').toBe(!isFree)
    if (!isFree) await vi.waitFor(() => expect(page.stack.top?.route).toMatch(/customerModify$/))
  },
)

test("assigning a batch to pieces leaves another order's line of the same batch unchanged", async () => {
  const ofOrder = (id: number, outQty: number, batchNo: string) => ({
    ...saved,
    id,
    outQty,
    batchNo,
    sbillNo: `XH${id}`,
  })
  const lines = [ofOrder(1, 6, 'B1'), ofOrder(2, 5, '')]
  page = await openPage('pages/WholesaleApp/salesDeliveryOrder/salesDeliveryOrderModify?id=60', {
    replies: {
      ...replies,
      [`${outboundApi}/Get`]: outbound,
      [`${outboundApi}/GetSaleDnDtlList`]: linesOf(...lines),
      [`${outboundApi}/GetInvDoDtlListBySkuIds`]: lines,
      [`${outboundApi}/Update`]: { id: 60 },
    },
  })
  await page.stack.open('pages/scanTest/scanTest')
  storage.set('selectBatchResult', { data: [{ batchNo: 'B1', nowQty: 5, billId: 1 }], modifyItem: lines[1] })
  await page.stack.back()
  await vi.waitFor(() =>
    expect(page.sent(`${outboundApi}/Update`)).toMatchObject([
      { invDoDtls: [{ id: 0, outQty: 5, batchNo: 'B1', sbillNo: 'XH2' }], deleteDtlIds: [2] },
    ]),
  )
})

test("a shop's list of linked outbound bills includes those of other warehouses", async () => {
  page = await openPage('pages/WholesaleApp/salesDeliveryOrder/salesDeliveryOrderList?ids=57,58', {
    user: storeUser,
    storage: { CurrentShop: { id: 11, stockId: 21 } },
    replies: { ...replies, 'InvDoManagement/GetList': { pagedResultDtoList: { items: [], totalCount: 0 } } },
  })
  expect(page.sent('InvDoManagement/GetList')).toMatchObject([{ Ids: ['57', '58'], StockId: [] }])
})
