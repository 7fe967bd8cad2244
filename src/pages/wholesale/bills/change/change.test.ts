import { afterEach, expect, test, vi } from 'vitest'
import { noConnection, officeUser, openPage, type Replies } from '#test/openPage'
import { storage } from '#test/storage'
import type { SaleHeader } from '../saleHeader'
// Loaded up front, or loading it would count against the first test's timeout.
import './ChangeBill.vue'
import { changedLines, changeOrder, readLine } from './changeOrder'

const ordered = {
  id: 8,
  billCode: 'XD1',
  seq: 2,
  skuId: 100,
  qty: 10,
  surplusQty: 4,
  cancelQty: 1,
  downPayment: 100,
  deliveryDate: '2026-12-30',
  discount: 1,
}
const headerOf = (changeFieldId: number) => ({ changeFieldId }) as unknown as SaleHeader

test('a quantity change begins with all that is left and its down payment, and a date change with the old date', () => {
  const [line] = changedLines([ordered], headerOf(1))
  expect(line).toMatchObject({
    id: 0,
    soDtlId: 8,
    sBillCode: 'XD1',
    sbillSeq: 2,
    orgChangeFieldValue: 1,
    changeFieldValue: 4,
    targetQty: 6,
    cancelDownPayment: 40,
  })
  expect(readLine(line, headerOf(1))).toMatchObject({ cancelQty: 4 })
  expect(changedLines([ordered], headerOf(2))).toMatchObject([
    { orgChangeFieldValue: '2026-12-30', changeFieldValue: '2026-12-30' },
  ])
})

const saved = {
  ...ordered,
  id: 3,
  barCode: '690',
  productCode: 'D1',
  productName: '大衣',
  changeFieldValue: 4,
  orgChangeFieldValue: 1,
  orgSettlementPrice: 1,
  orgTaxSettlementPrice: 1,
  orgSettlementAmount: 1,
  orgTaxSettlementAmount: 1,
}
const header = {
  id: 5,
  billCode: 'XB5',
  status: 0,
  createrId: officeUser.userId,
  saleOuId: 3,
  stockOuId: 3,
  customerId: 501,
  customerName: '晨光',
  changeFieldId: 1,
  changeFieldName: '取消数量',
  hasDtl: true,
}
const replies: Replies = {
  'ModuleManagement/GetButtonPermission': { Create: true, Update: true, Send: true },
  'BasParaConfig/GetParasByCodes': [
    { paraCode: 'Sys0084', paraValue: '0' },
    { paraCode: 'Sale0014', paraValue: '1' },
  ],
  'SaleSoChange/Get': header,
  'SaleSoChange/Update': { id: 5 },
  'SaleSoChange/GetSaleSoChangeDtlList': {
    pagedResultDtoList: { items: [saved], totalCount: 1 },
    totalDto: { cancelQty: 4 },
  },
}
let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page?.close())
const open = async (more: Replies = {}) =>
  (page = await openPage('pages/WholesaleApp/salesChangeOrder/salesChangeOrderDetail?id=5', {
    replies: { ...replies, ...more },
  }))

test("further lines of a change order can be loaded after a reload that hasn't loaded its header", async () => {
  await open()
  expect(await changeOrder({} as never, { searched: () => '' } as never).fetchLines(5, 50)).toMatchObject({
    items: [{ cancelQty: 4 }],
  })
})

test('a new change order uses the settings of the organisation that keeps the books', async () => {
  page = await openPage('pages/WholesaleApp/salesChangeOrder/salesChangeOrderDetail?id=0', {
    replies: { ...replies, 'OuManagement/Get': { basBusiness: { stmOuId: 31, stmOuId_OuName: '华东公司' } } },
  })
  await vi.waitFor(() => expect(page.sent('BasParaConfig/GetParasByCodes').at(-1)).toMatchObject({ ouId: 31 }))
})

test('a change order is saved with the new quantity, but not with a discount above 1', async () => {
  await open()
  await page.tap('减少', '保存')
  await vi.waitFor(() => expect(page.sent('SaleSoChange/Update')).toHaveLength(1))
  expect(page.sent('SaleSoChange/Update')).toMatchObject([
    {
      saleSoChangeDtls: [{ id: 3, cancelQty: 3, changeFieldValue: 3, targetQty: 7, cancelDownPayment: 30 }],
      deleteDtlIds: [],
    },
  ])
  page.close()
  const items = [{ ...saved, discount: 1.2 }]
  await open({
    'SaleSoChange/GetSaleSoChangeDtlList': { pagedResultDtoList: { items, totalCount: 1 }, totalDto: { cancelQty: 4 } },
  })
  await page.tap('减少', '保存')
  expect(page.text()).toContain('明细折扣不能大于1')
  expect(page.sent('SaleSoChange/Update')).toEqual([])
})

test('no chosen line is added to a change order if one of them has no pieces', async () => {
  await open()
  await page.tap('添加订单商品')
  expect(storage.get('selectSourceConfig')?.params).toMatchObject({ CustomerId: [501], SaleOuId: [3] })
  storage.set('selectSourceResult', { selection: [ordered, { ...ordered, qty: 0 }], isFromBill: false })
  await page.stack.back()
  await vi.waitFor(() => expect(page.text()).toContain('所选数据明细包含销售数量为0的数据！'))
  expect(page.sent('SaleSoChange/Update')).toEqual([])
})

test.each([
  ['the change order', 'SaleSoChange/Get', noConnection()],
  [
    'its other lines',
    'SaleSoChange/GetSaleSoChangeDtlList',
    { pagedResultDtoList: { items: [saved], totalCount: 2 }, totalDto: { cancelQty: 4 } },
  ],
])("chosen lines are kept while %s can't be loaded", async (_what, path, firstReply) => {
  await open({ [path]: firstReply })
  await page.stack.open('pages/scanTest/scanTest')
  page.replies[path] = noConnection()
  storage.set('selectSourceResult', { selection: [{ ...ordered, id: 9 }], isFromBill: false })
  await page.stack.back()
  await vi.waitFor(() => page.find('刚才录入的商品没有保存，是否再试一次？'))
  page.replies[path] = replies[path]
  await page.tap('重试')
  await vi.waitFor(() =>
    expect(page.sent('SaleSoChange/Update')).toMatchObject([{ saleSoChangeDtls: [{ soDtlId: 9 }] }]),
  )
})

test("goods that the user adds to a change order don't count as a change by a colleague", async () => {
  const found = (...items: object[]) => ({
    pagedResultDtoList: { items, totalCount: items.length },
    totalDto: { cancelQty: items.length > 1 ? 10 : 4 },
  })
  await open({ 'SaleSoChange/Send': true })
  await page.tap('添加订单商品')
  const chosen = { ...ordered, id: 9, skuId: 101, barCode: '691', surplusQty: 6 }
  storage.set('selectSourceResult', { selection: [chosen], isFromBill: false })
  page.replies['SaleSoChange/GetSaleSoChangeDtlList'] = found(saved, { ...saved, ...chosen, changeFieldValue: 6 })
  await page.stack.back()
  await vi.waitFor(() => expect(page.sent('SaleSoChange/Update')).toHaveLength(1))
  await vi.waitFor(() => expect(page.text()).toContain('691'))
  await page.tap('送审')
  await vi.waitFor(() => expect(page.sent('SaleSoChange/Send')).toHaveLength(1))
})

test('one quantity for all sizes of a change order is cut to what is left of each', async () => {
  const items = [saved, { ...saved, id: 4, skuId: 101, barCode: '691', surplusQty: 2, changeFieldValue: 0 }]
  await open({
    'SaleSoChange/GetSaleSoChangeDtlList': { pagedResultDtoList: { items, totalCount: 2 }, totalDto: { cancelQty: 4 } },
  })
  await page.type('每个规格数量 D1', '3')
  expect(page.text()).toContain('剩余数量 2 → 0')
  expect(page.text()).toContain('1 个规格的剩余数量不足 3')
  await page.tap('保存')
  await vi.waitFor(() =>
    expect(page.sent('SaleSoChange/Update')).toMatchObject([
      {
        saleSoChangeDtls: [
          { id: 3, cancelQty: 3 },
          { id: 4, cancelQty: 2 },
        ],
      },
    ]),
  )
})

test('a change order shows no earlier delivery date for a line that had none', async () => {
  const line = { ...saved, changeFieldValue: '2026-12-30', orgChangeFieldValue: undefined }
  await open({
    'SaleSoChange/Get': { ...header, changeFieldId: 2, changeFieldName: '交货日期' },
    'SaleSoChange/GetSaleSoChangeDtlList': { pagedResultDtoList: { items: [line], totalCount: 1 }, totalDto: {} },
  })
  expect(page.text()).toContain('原交货日期 -')
})
