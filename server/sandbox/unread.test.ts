import { beforeAll, expect, test } from 'vitest'
import { createServer } from '../app'
import { anyCase, type Request } from './service'
import { signIn, type Ask } from './testing'
import { orders } from './till/orders'
import { noted, noteVerb, unreadFields } from './unread'
import { createWorld } from './world'

let office: Ask
let server: ReturnType<typeof createServer>
beforeAll(async () => {
  server = createServer({ sandbox: { pastSales: true } })
  office = await signIn(server, 'office')
})

test('a filled request field that is never read is noted, unless it is a name or means nothing here', () => {
  const world = createWorld()
  const asked = {
    ShopId: 11,
    shopName: '人民路店',
    status: 1,
    brandIds: [2],
    remark: '',
    debounce: true,
    dates: [],
    more: {},
  }
  const { request, check } = noted(
    { world, input: anyCase(asked), body: asked } as unknown as Request,
    '/basicdata/api/services/app/Shop/Find',
  )
  expect([request.input.shopID, (request.body as typeof asked).status]).toEqual([11, 1])
  check({ items: [] })
  expect(unreadFields(world)).toEqual([])
  check({ items: [1] })
  expect(unreadFields(world)).toContain('Shop/Find: brandids, more')
})

test('a field that was sent twice is noted, unless it is empty, and so is a wrong HTTP method', () => {
  const world = createWorld()
  const asked = { Status: 1, status: -1, sorting: '', Sorting: '' }
  noted({ world, input: anyCase(asked), body: asked } as unknown as Request, '/x/Shop/Find').check([])
  noteVerb(world, 'Shop/Find', 'GET')
  expect(unreadFields(world)).toEqual(['Shop/Find: status twice, made by GET'])
})

const rowsOf = (answer: Awaited<ReturnType<Ask>>): object[] =>
  Array.isArray(answer) ? answer : (answer.items ?? answer.data ?? rowsOf(answer.pagedResultDtoList))
const long = { from: '2020-01-01', until: '2099-01-01' }
const ofWeek = {
  shopId: 11,
  billDateStart: new Date(Date.now() - 7 * 86_400_000).toISOString(),
  billDateEnd: new Date().toISOString(),
}
const ofTill = { ouId: [3], shopEmployeeType: { shopId: [11], typeId: 3 } }

test.each<[what: string, call: string, finds: object, findsNot: object]>([
  [
    'customers by name',
    'basicdata:ContactCustomerManagement/GetCustomerPage',
    { SerachKey: '晨光' },
    { SerachKey: '无' },
  ],
  [
    'suppliers by name',
    'basicdata:ContactSupplierManagement/GetSupplierPage',
    { SearchKey: '华美' },
    { SearchKeyConfig: '无' },
  ],
  [
    'cashiers by name',
    'basicdata:EmployeeManagement/GetAllListForSelect',
    { ...ofTill, searchKey: '李敏' },
    { ...ofTill, searchKey: '无' },
  ],
  [
    'salespeople of all shops',
    'basicdata:EmployeeManagement/GetAllListForSelect',
    { ouId: [3], typeId: [8] },
    { ouId: [3], typeId: [99] },
  ],
  [
    'counters by name',
    'basicdata:SdCounter/GetRetailCounters',
    { shopID: 11, searchKey: '1' },
    { shopID: 11, searchKey: '无' },
  ],
  [
    'shops by organisation',
    'basicdata:ShopManagement/GetAllForSelect',
    { routeName: 'MPOS', ouId: 3 },
    { routeName: 'MPOS', ouId: 32 },
  ],
  [
    'other receipts by goods',
    'invenhub:InvOtherInManagement/QueryOtherInDataPage',
    { ProdectMessge: '上衣' },
    { ProdectMessge: '无' },
  ],
  [
    'other receipts by the day of their review',
    'invenhub:InvOtherInManagement/QueryOtherInDataPage',
    { CheckDateStart: long.from },
    { CheckDateStart: long.until },
  ],
  [
    'other receipts by customer',
    'invenhub:InvOtherInManagement/QueryOtherInDataPage',
    { CustomersupplierId: 511 },
    { CustomersupplierId: 501 },
  ],
  ['statements by goods', 'invreport:InvInReportManagement/QueryByBill', { productCode: 'QH' }, { productCode: '无' }],
  [
    'online orders by the day they left',
    'oms:OmsDnOmniManagement/DnOmniResult',
    { doDateStart: long.from },
    { doDateStart: long.until },
  ],
  [
    'online orders by member',
    'oms:OmsDnOmniManagement/DnOmniResult',
    { memberCode: 'VIP00001' },
    { memberCode: 'VIP9' },
  ],
  [
    'purchase orders by their delivery',
    'scm:ScmPoManager/QueryDataPaging',
    { deliveryTimeStart: long.from },
    { deliveryTimeStart: long.until },
  ],
  [
    'repairs by the day of their review',
    'st:StRepairOrder/GetAll',
    { checkStartTime: long.from },
    { checkStartTime: long.until },
  ],
  ['arrivals by their day', 'st:StSignedFeedback/GetSignedList', { endTime: long.until }, { endTime: long.from }],
  ['arrivals by warehouse', 'st:StSignedFeedback/GetSignedList', { stockIds: [21] }, { stockIds: [20] }],
  [
    'sales by their channel',
    'retailreport:RetailPosOrder/QueryOnDuty',
    { ...ofWeek, onlineOrOffline: 2 },
    { ...ofWeek, onlineOrOffline: 1 },
  ],
  ['batches by organisation', 'invreport:BatchInventoryReportManagement/GetAll', { ouId: [3] }, { ouId: [32] }],
])('the sandbox can filter %s', async (_what, call, finds, findsNot) => {
  const count = async (question: object) => rowsOf(await office(call, { maxResultCount: 99, ...question })).length
  expect(await count(finds)).toBeGreaterThan(0)
  expect(await count(findsNot)).toBe(0)
})

test("a supplier's stock report counts only the organisations that were asked for", async () => {
  const asked = { queryType: 0, startTime: ofWeek.billDateStart, emdTime: ofWeek.billDateEnd }
  const count = async (ouIds: number[]) => {
    const { invQty, saleQty } = await office('invreport:InvSaleManagement/InvSaleQuery', { ...asked, ouIds })
    return [invQty > 0, saleQty > 0]
  }
  expect([await count([3]), await count([311]), await count([32])]).toEqual([
    [true, true],
    [true, true],
    [false, false],
  ])
})

test('a sale that another shop has refunded is no longer listed among the returns to be made', async () => {
  const waiting = async (): Promise<{ sourceBillNo: string }[]> =>
    rowsOf(await office('retail:RemoteReturn/GetAll', { shopIds: [11], isReferenced: true })) as never
  const [first, ...others] = await waiting()
  const { world } = server.sandbox!
  const source = orders(world).find(({ billCode }) => billCode === first.sourceBillNo)!
  const detailList = source.detailList.map((line) => ({ ...line, qty: -line.qty, sourceBillNo: source.billCode }))
  orders(world).push({ ...source, billCode: 'XSBACK', detailList })
  expect(await waiting()).toEqual(others)
})

test('a single value is refused where a list is expected, and room staff are offered only houses', async () => {
  expect(await office('basicdata:EmployeeManagement/GetAllListForSelect', { ...ofTill, ouId: 3 })).toEqual({
    refused: '参数 ouId 应为列表',
  })
  const places = async (ask: Ask) =>
    (await ask('basicdata:OuManagement/GetOusByTypePage', { OuType: '2', maxResultCount: '99' })).items.length
  expect([await places(office), await places(await signIn(server, 'rooms'))]).toEqual([9, 2])
})
