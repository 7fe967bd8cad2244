import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { noConnection, officeUser, openPage, storeUser, type Replies, type Sent } from '#test/openPage'
import { CurrentShop, supplierUser } from '#test/purchaseBill'
import '@/select/SelectPage.vue'
import './orders/OrderInquiry.vue'
import './reconciliation/ReconciliationList.vue'
import './summary/SummarySheet.vue'
import './supplierStock/StockReport.vue'

let page: Awaited<ReturnType<typeof openPage>>
const open = async (route: string, replies: Replies, user = officeUser) =>
  (page = await openPage(`pages/supplyChain/${route}`, {
    user,
    storage: { CurrentShop },
    replies: { 'ModuleManagement/GetButtonPermission': {}, 'BasParaConfig/GetParasByCodes': [], ...replies },
  }))

beforeEach(() => void vi.setSystemTime('2027-01-31T12:00:00Z'))
afterEach(() => {
  page?.close()
  vi.useRealTimers()
})

const local = (year: number, month: number, day: number) => new Date(year, month - 1, day)

const order = {
  id: 7,
  purchaseOuId: 3,
  billCode: 'CD7',
  status: 4,
  statusName: '已生效',
  modifiedTime: '2027-01-30T02:00:00Z',
  checkTime: '3000-12-31T00:00:00',
  supplierName: '华美制衣',
  deliveryDate: '3000-12-31T00:00:00',
  createdBy: '张文',
  deliveryDay: 0,
  qty: 20,
  orgTaxSettlementAmount: 1040,
}
const orders = {
  pagedResultDtoList: { items: [order], totalCount: 1 },
  totalDto: { qty: 20, orgTaxSettlementAmount: 1040 },
}

test('the order inquiry shows a day or a month, and begins with the last seven days for a shop', async () => {
  const query = 'ScmpoManager/QueryDataPaging'
  await open('purchaseOrderInquiry/purchaseOrderInquiryList', { [query]: orders })
  await page.tap('上月')
  expect(page.sent(query)).toMatchObject([
    { billTimeStart: local(2027, 1, 31).toISOString(), purchaseOuId: [3], stockOuId: [3] },
    { billTimeStart: local(2026, 12, 1).toISOString(), skipCount: 0 },
  ])
  expect(page.text()).toContain('¥1,040.00')
  expect(page.text()).not.toContain('3000')
  page.close()
  await open('purchaseOrderInquiry/purchaseOrderInquiryList', { [query]: orders }, storeUser)
  expect(page.sent(query)).toMatchObject([{ billTimeStart: local(2027, 1, 25).toISOString(), stockId: [21] }])
})

test('a user who unticks every stock organisation finds the orders of all branches', async () => {
  const query = 'ScmpoManager/QueryDataPaging'
  await open('purchaseOrderInquiry/purchaseOrderInquiryList', {
    [query]: orders,
    'OuManagement/GetOusByTypePage': { items: [{ id: 3, ouName: '总部' }], totalCount: 1 },
  })
  await page.tap('筛选', '库存组织', '重置', '确定', '确定')
  expect(page.sent(query).at(-1)).toMatchObject({ purchaseOuId: [3], stockOuId: [] })
})

test("debts load once a supplier is chosen, show a number per status, and can't be ticked when paid", async () => {
  const query = 'SupplierReconciliation/GetListByApp'
  const bill = {
    billCode: 'CR1',
    billType: 2,
    supplierId: 601,
    supplierName: '华美制衣',
    poBillCode: 'CD1,CD2,CD3',
    businessStatus: 4,
    stockName: '中心仓',
    qty: 5,
    checkTime: '2027-01-30T02:00:00Z',
    orgPayAmount: 260,
    orgPaidAmount: 0,
    arrears: 260,
  }
  const answer = {
    items: [
      { ...bill, payStatus: 1 },
      { ...bill, billCode: 'CR2', payStatus: 3, poBillCode: 'CD4,CD5' },
    ],
    totalCount: 12,
    unPayCount: 4,
    partPayCount: 1,
    payCount: 7,
  }
  await open('supplierReconciliationAndPay/supplierReconciliationAndPayList', { [query]: answer })
  expect(page.text()).toContain('请选择供应商')
  expect(page.sent(query)).toEqual([])
  page.close()
  await open('supplierReconciliationAndPay/supplierReconciliationAndPayList', { [query]: answer }, supplierUser)
  expect(page.sent(query)).toMatchObject([{ supplierId: 601, payStatus: 1, purchaseOuId: 3 }])
  expect(document.body.textContent).toMatch(/未付款\D*4\D*部分付款\D*1\D*已付款\D*7\D*全部\D*12/)
  expect(page.text()).toContain('已生效')
  expect(page.text()).toContain('CD4 CD5')
  expect(page.text()).not.toContain('CD2')
  await page.tap('…+2')
  page.find('CD2')
  await page.tap('关闭', '已付款')
  expect(document.querySelector('.card .tag')).toBeNull()
  // If there is nothing to show, the answer contains no list.
  page.replies[query] = { unPayCount: 0, partPayCount: 0, payCount: 0 }
  await page.tap('已付款')
  expect(page.text()).not.toContain('加载失败')
  page.replies[query] = answer
  await page.tap('未付款')
  await page.tap('勾选')
  await page.tap('核对欠款（1）')
  await vi.waitFor(() => expect(document.body.textContent).toContain('欠款合计 ¥260.00'))
})

test.each([
  ['has open ones, too', 1, 22],
  ['has only paid ones', 3, 20],
])(
  '全选 ticks every unpaid bill of a supplier, also where the rest of a long list %s',
  async (_case, payStatus, owed) => {
    const query = 'SupplierReconciliation/GetListByApp'
    const bills = Array.from({ length: 22 }, (_, at) => ({
      billCode: `CR${at}`,
      payStatus: at < 20 ? 1 : payStatus,
      businessStatus: 4,
      arrears: 10,
    }))
    const answer = ({ fields }: Sent) => ({
      items: bills.slice(Number(fields.skipCount)).slice(0, Number(fields.maxResultCount)),
      unPayCount: 22,
    })
    await open('supplierReconciliationAndPay/supplierReconciliationAndPayList', { [query]: answer }, supplierUser)
    page.replies[query] = noConnection()
    await page.tap('全选')
    expect(page.text()).not.toContain('核对欠款')
    page.replies[query] = answer
    await page.tap('全选')
    page.find(`核对欠款（${owed}）`)
    await page.tap('取消全选')
    expect(page.text()).not.toContain('核对欠款')
  },
)

test('a supplier’s user looks at the orders of any organisation, but never at another supplier’s', async () => {
  const query = 'ScmpoManager/QueryDataPaging'
  await open(
    'purchaseOrderInquiry/purchaseOrderInquiryList',
    {
      [query]: orders,
      'OuManagement/GetOusByTypePage': { items: [{ id: 31, ouName: '华东公司' }], totalCount: 1 },
    },
    supplierUser,
  )
  await page.tap('筛选', '采购组织', '示范零售', '华东公司', '确定', '确定')
  expect(page.sent(query).at(-1)).toMatchObject({ purchaseOuId: [31], supplierId: [601] })
})

test.each([
  'purchaseOrderInquiry/purchaseOrderInquiryList',
  'supplierReconciliationAndPay/supplierReconciliationAndPayList',
  'procurementInvSummarySheet/procurementInvSummarySheetList',
  'supplierInventoryInquiryReport/supplierInventoryInquiryReportList',
])("%s shows no figures to a supplier's user for whom no supplier was chosen", async (route) => {
  const nobody = { ...supplierUser, contactId: 0 }
  await open(route, { 'PropertyManagement/GetAllBasPropertyByCurrent': [] }, nobody)
  expect(page.text()).toContain('当前用户没有供应商')
  expect(page.requests.filter(({ name }) => /Query|Reconciliation|RptApi/.test(name))).toEqual([])
})

test('the purchase summary sends its filters as texts, and asks for rows and totals separately', async () => {
  const row = {
    bill_code: 'CR1',
    contact_name: '华美制衣',
    stock_name: '中心仓',
    bill_date: '3000-12-31T00:00:00',
    qty: 5,
    amount: 260,
  }
  await open('procurementInvSummarySheet/procurementInvSummarySheetList', {
    'RptApi/GetAll': { data: [row] },
    'RptApi/sum': { qty: 5, amount: 260, number: 1 },
  })
  await page.tap('按商品汇总')
  const condition = {
    sheet: '0',
    tax_computation_mode_id: '2',
    bill_type: '0',
    business_status: '0',
    purchase_ou_id: '3',
    bill_date_start: '2027-01-25',
    bill_date_end: '2027-01-31',
    check_time_start: '',
  }
  expect(page.sent('RptApi/GetAll')).toMatchObject([
    {
      apiCode: 'procurementInvSummarySheet',
      skipCount: 0,
      maxResultCount: 25,
      queryCondition: { ...condition, p_fh_type: '1' },
    },
    { queryCondition: { ...condition, sheet: '1' } },
  ])
  expect(page.sent('RptApi/sum')).toMatchObject([
    { queryCondition: { ...condition, p_fh_type: '2' } },
    { queryCondition: { sheet: '1' } },
  ])
  expect(page.text()).not.toContain('3000')
})

test('the purchase summary loads the next page even if its rows have no id', async () => {
  const rows = Array.from({ length: 30 }, (_, at) => ({ bill_code: `CR${at}`, qty: 5, amount: 260 }))
  await open('procurementInvSummarySheet/procurementInvSummarySheetList', {
    'RptApi/GetAll': ({ body }: { body: { skipCount: number } }) => ({
      data: rows.slice(body.skipCount, 25 + body.skipCount),
    }),
    'RptApi/sum': { qty: 150, amount: 7800, number: 30 },
  })
  document.querySelector('.app-table')!.dispatchEvent(new Event('scroll'))
  await vi.waitFor(() => expect(page.text()).toContain('CR29'))
})

test("the supplier's stock report waits for its property and decimals, and then loads only once", async () => {
  const figures = { invQty: 10, invAmount: 1290, saleQty: 2, saleAmount: 258 }
  const query = 'InvSaleManagement/InvSaleQuery'
  const replies = {
    'BasParaConfig/GetParasByCodes': [
      ['Sys0001', '0'],
      ['Sys0006', '2'],
      ['Sys0009', '1'],
    ].map(([paraCode, paraValue]) => ({ paraCode, paraValue })),
    'PropertyManagement/GetAllBasPropertyByCurrent': [
      { id: 1, propertyCode: 'Season' },
      { id: 2, propertyCode: 'Item' },
    ],
    [query]: {
      ...figures,
      saleLits: { items: [{ ...figures, name: '通勤', turnoverRate: 0.1234, invSaleRate: 5 }], totalCount: 1 },
    },
  }
  await open('supplierInventoryInquiryReport/supplierInventoryInquiryReportList', replies)
  expect(page.sent(query)).toMatchObject([{ queryType: 2, propertyValueId: 2, customerSupplierIds: [], ouids: [3] }])
  expect(page.text()).toContain('12.3%')
  await page.tap('筛选', '品牌', '确定')
  await vi.waitFor(() => expect(page.sent(query)).toHaveLength(2))
  expect(page.sent(query)[1]).toMatchObject({
    queryType: 0,
    propertyValueId: 0,
    startTime: local(2027, 1, 31).toISOString(),
  })
  page.close()
  // Without properties, goods are grouped by their brands.
  const without = { ...replies, 'PropertyManagement/GetAllBasPropertyByCurrent': null }
  await open('supplierInventoryInquiryReport/supplierInventoryInquiryReportList', without)
  expect(page.sent(query)).toMatchObject([{ queryType: 0, propertyValueId: 0 }])
})
