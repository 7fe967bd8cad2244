import { afterEach, expect, test, vi } from 'vitest'
import {
  customerUser,
  noConnection,
  openPage,
  storeUser,
  type Replies,
  type Sent,
} from '../../../../tests/support/openPage'
import { todayOnline } from '@/store'
import { login, shop } from '../../../../tests/support/till'
import './OrderInquiryPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

const bill = {
  id: 1,
  billCode: 'XS1',
  billDate: '2026-12-20T02:00:00Z',
  saleTypeName: '正常销售',
  shopName: '人民路店',
  employeeName: '李敏',
  qty: 3,
  payamount: 300,
  actualPayamount: 300,
  posTage: 0,
}
const sums = { totalCount: 1, payamount: 300, qty: 3, actualPayamount: 300, posTage: 0 }
const shows = (text: string) => vi.waitFor(() => expect(page.text()).toContain(text))
const asked = () => page.sent('SdPosOrder/AppQueryOnDuty').at(-1)!

async function open(replies: Replies = {}, parameters = {}, user = storeUser) {
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user,
    storage: { posLogin: login, ContactDetail: { id: 501, contactName: '晨光' } },
    replies: {
      ...shop,
      'BasParaConfig/GetParaByOuIdAndShopId': {
        ...(shop['BasParaConfig/GetParaByOuIdAndShopId'] as object),
        ...parameters,
      },
      'ModuleManagement/GetButtonPermission': { NormalSales: 1, onDutyInquiry: 1 },
      'SdPosOrder/AppQueryOnDuty': { ...sums, items: [bill] },
      ...replies,
    },
  })
  await shows('扫描商品开始收银')
  await page.tap('更多', '订单查询')
}

test('an inquiry that stood open overnight asks for the sales of the new day', async () => {
  await open()
  await shows('XS1')
  await page.tap('今日')
  await vi.waitFor(() => expect(page.text()).toContain('300'))
  page.replies['SdPosOrder/AppQueryOnDuty'] = { ...sums, payamount: 0, totalCount: 0, items: [] }
  todayOnline.value = 'the morning'
  await vi.waitFor(() => expect(page.text()).not.toContain('XS1'))
})

test("the order inquiry starts with this counter's last week, and sends all of its fields", async () => {
  await open()
  await shows('XS1')
  const { billDateStart, billDateEnd, ...rest } = asked()
  expect([
    new Date(billDateStart as string).getHours(),
    Date.parse(billDateEnd as string) - Date.parse(billDateStart as string),
  ]).toEqual([0, 7 * 86_400_000 - 1])
  expect(rest).toEqual({
    maxResultCount: 30,
    skipCount: 0,
    ouId: [3],
    shopId: [11],
    shopName: '人民路店',
    counterIds: [111],
    counterName: '1 号收银台',
    onlineOrOffline: 0,
    cashierId: 0,
    productCode: '',
    productName: '',
    smailBillCodeOrMobileOrMemberCode: '',
    billCode: '',
    smallTicketNo: '',
    memberCard: '',
    remark: '',
    saleTypeId: [],
    saleTypeName: '',
    employeeIds: [],
    employeeName: '',
    createrIds: [],
    createrIdsName: '',
    status: [],
    statusName: '',
    refundStatus: 0,
    refundStatusName: '',
    billTime: [],
    billTimeStrat: '',
    billTimeEnd: '',
    isShowdetails: 0,
  })
  await page.tap('查看全部收银台')
  expect(asked()).toMatchObject({ counterIds: [], counterName: '' })
})

test("last week's total is hidden while today's is missing, and a search can cover all counters", async () => {
  await open()
  await shows('¥300.00')
  expect(page.text()).not.toContain('查全店近半年')
  page.replies['SdPosOrder/AppQueryOnDuty'] = noConnection()
  await page.tap('今日')
  expect(page.text()).not.toContain('¥300.00')
  page.replies['SdPosOrder/AppQueryOnDuty'] = { ...sums, items: [bill] }
  await page.type('单号或手机号，末四位也可以', '0001')
  await page.tap('搜索')
  await shows('XS1')
  await page.tap('查全店近半年')
  await shows('XS1')
  expect(asked()).toMatchObject({ counterIds: [], smailBillCodeOrMobileOrMemberCode: '0001' })
  expect(page.text()).not.toContain('查全店近半年')
})

test("a customer's user can filter orders only by the customer's own shops", async () => {
  await open({ 'ShopManagement/GetAllForSelect': { items: [], totalCount: 0 } }, {}, customerUser)
  await shows('XS1')
  await page.tap('筛选', '人民路店')
  const listed = () => page.sent('ShopManagement/GetAllForSelect').at(-1)
  await vi.waitFor(() => expect(listed()).toMatchObject({ routeName: 'MPOS', customerSupplierId: 501 }))
  // The shops aren't limited by kind: some are franchises, others agencies.
  expect(listed()).not.toHaveProperty('workPropertyId')
})

test('chosen filters are sent with their names, and a reset clears them', async () => {
  const clerks = [
    { id: 8, employeeCode: 'E8', employeeName: '林晓' },
    { id: 9, employeeCode: 'E9', employeeName: '孙悦' },
  ]
  await open({ 'EmployeeManagement/GetAllListForSelect': clerks }, { SD0176: { paraValue: '1', tempPara: '' } })
  await shows('XS1')
  await page.tap('筛选', '部分退货', '未审核', '已审核', '营业员')
  await shows('孙悦')
  await page.tap('孙悦')
  await page.type('商品名称', '上衣')
  await page.tap('确定')
  expect(asked()).toMatchObject({
    refundStatus: 2,
    refundStatusName: '部分退货',
    status: [0, 4],
    statusName: '未审核,已审核',
    employeeIds: [9],
    employeeName: '孙悦',
    productName: '上衣',
    counterIds: [111],
  })
  await page.tap('筛选', '重置', '确定')
  expect(asked()).toMatchObject({ refundStatus: 0, status: [], employeeIds: [], productName: '' })
})

test('orders can be filtered by the clerk who made them, even without return applications', async () => {
  const clerks = [{ id: 9, employeeCode: 'E9', employeeName: '孙悦' }]
  await open({ 'EmployeeManagement/GetAllListForSelect': clerks }, { SD0176: { paraValue: '0', tempPara: '' } })
  await shows('XS1')
  await page.tap('筛选', '职员')
  await shows('孙悦')
  await page.tap('孙悦', '确定')
  await page.tap('确定')
  expect(asked()).toMatchObject({ createrIds: [9], createrIdsName: '孙悦' })
})

test('an empty list of sold goods can be widened to half a year at all counters', async () => {
  const goods = { ...bill, productName: '上衣', specValue: '白 / M', productCode: 'A1' }
  await open({
    'SdPosOrder/AppQueryOnDutyDtls': ({ fields }: Sent) =>
      (fields.counterIds as number[]).length ? { ...sums, totalCount: 0, items: null } : { ...sums, items: [goods] },
  })
  await shows('XS1')
  await page.tap('按商品')
  await shows('没有订单')
  await page.tap('查全店近半年')
  await shows('白 / M')
  const { isShowdetails, billDateStart } = page.sent('SdPosOrder/AppQueryOnDutyDtls').at(-1)!
  expect([isShowdetails, Math.round((Date.now() - Date.parse(billDateStart as string)) / 86_400_000) >= 180]).toEqual([
    1,
    true,
  ])
})

test('an order of another shop opens by its full number, but not one from an earlier search', async () => {
  const answers = new Map<unknown, (order: unknown) => void>()
  await open({
    'SdPosOrder/AppQueryOnDuty': { ...sums, totalCount: 0, items: [] },
    'SdPosOrder/GetAppQueryOnDutyInfo': ({ fields }: Sent) =>
      new Promise((resolve) => answers.set(fields.billNo, resolve)),
  })
  const search = async (code: string) => {
    await page.type('单号或手机号，末四位也可以', code)
    await page.tap('搜索')
    await vi.waitFor(() => expect(answers.has(code)).toBe(true))
  }
  await search('XS77')
  await search('xs78')
  answers.get('XS77')!({ billCode: 'XS77' })
  await page.settle()
  expect(page.text()).not.toContain('打开这张订单')
  answers.get('xs78')!({ billCode: 'XS78' })
  await shows('打开这张订单')
  expect(page.text()).not.toContain('没有找到')
  await page.tap('打开这张订单')
  await vi.waitFor(() => expect(answers.has('XS78')).toBe(true))
})
