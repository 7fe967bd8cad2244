import { beforeAll, expect, test } from 'vitest'
import { createServer } from '../app'
import { purchaseOrder } from './bills/purchase/kinds'
import { mustHaveAccess } from './engine/access'
import { billsOf } from './engine/bills'
import { parameters } from './engine/parameters'
import type { Bill } from './engine/kind'
import { service } from './service'
import { createHandover } from './till/handovers'
import { signIn, type Ask } from './testing'
import { order, shipment } from './wholesale/kinds'
import { catalogue } from './world/catalogue'

const names = ['office', 'manager', 'clerk', 'guide', 'customer', 'supplier', 'buyer'] as const
type Name = (typeof names)[number]
const server = createServer({})
const { world } = server.sandbox!
const people = {} as Record<Name, Ask>
beforeAll(async () => {
  await Promise.all(names.map(async (name) => (people[name] = await signIn(server, name))))
})

/** The refusals for a user without access. */
const words = ['您没有该功能的权限', '您没有这家店铺的权限', '单据不存在或已被删除']
/** The users whom a call refuses. */
async function refusedOf(path: string, asked: object, who: readonly Name[] = names) {
  const answers = await Promise.all(who.map(async (name) => [name, await people[name](path, asked)] as const))
  return answers.filter(([, answer]) => words.includes(answer?.refused)).map(([name]) => name)
}

const outsiders: Name[] = ['customer', 'supplier', 'buyer']
const today = new Date().toISOString().slice(0, 10)
const page = { skipCount: 0, maxResultCount: 10 }

test.each<[string, Name[], string[]]>([
  [
    'tills, and the money in them',
    ['guide', ...outsiders],
    [
      'retail:SdPosOrder/AppQueryOnDuty',
      'retail:SdPosShiftHandover/GetAll',
      'retail:SdOndutyShiftPaymentService/GetList',
      'retail:SdPosCacheorder/QuestCacheOrder',
      'retail:SdSoldout/GetList',
      'retail:RemoteReturn/GetAll',
      'pay:PayManagementGather/PayRefund',
      'pay:UnifiedPayment/PayRefund',
      'pay:Alipay/Refund',
      'pay:Wechat/Refund',
      'retail:ZezuRovo/ZezuRovoShoppingGold',
    ],
  ],
  [
    'members',
    ['guide', ...outsiders],
    [
      'crm:MemberManagement/GetMemberInfo',
      'crm:CrmTagManagement/GetCrmMemberTagsByMemberId',
      'crm:CrmMemberRechargeRecordManagement/GetALLRechargeDaybDic',
    ],
  ],
  [
    'goods on their way out of a shop',
    ['supplier', 'buyer'],
    ['sale:SaleDn2/GetDnAppList', 'sale:SaleRto2/GetRtoAppList'],
  ],
  [
    'purchasing',
    ['clerk', 'guide', 'customer', 'buyer'],
    ['scm:ScmPoManager/QueryDataPaging', 'arap:SupplierReconciliation/GetListByApp'],
  ],
  ['the choice of styles', ['manager', 'clerk', 'guide', 'customer', 'supplier'], ['mplan:ProductTask/GetTaskList']],
  [
    'applications of shops',
    ['clerk', 'guide', 'supplier', 'buyer'],
    ['st:StRepairOrder/GetAll', 'st:MaterialReq/GetList'],
  ],
  [
    'master data',
    names.slice(1) as Name[],
    [
      'basicdata:ContactCustomerManagement/GetAllCustomer',
      'basicdata:ContactSupplierManagement/GetAllSupplier',
      'basicdata:Role/GetAll',
    ],
  ],
  [
    'margins',
    names.slice(1) as Name[],
    ['grossmargin:GrossMargin/Query', `mid:dw/data/project/saleCost/saleNew?Sdate=${today}&Edate=${today}`],
  ],
])('only users with the menu entry may work with %s', async (_what, others, paths) => {
  for (const path of paths) expect(await refusedOf(path, page), path).toEqual(others)
})

test('a service without an access rule answers only the head office', () => {
  const { access } = service({})
  const askedBy = (name: Name) => {
    const user = world.accounts.find(({ userCode }) => userCode === name)!
    return () => mustHaveAccess({ world, user, input: {}, body: undefined }, access)
  }
  expect(askedBy('office')).not.toThrow()
  for (const name of names.slice(1) as Name[]) expect(askedBy(name), name).toThrow('您没有该功能的权限')
})

test("a shop's shift handovers are shown only to its own staff and the head office", async () => {
  const sent = { classId: 1, billCode: 'JB1', signatureContent: 'x', sdPosShiftHandoverCashierDtos: [] }
  const id = createHandover(world, { ...sent, shopId: 12 })
  createHandover(world, { ...sent, billCode: 'JB2', shopId: 11 })
  expect(await refusedOf('retail:SdPosShiftHandover/Get', { id }, ['office', 'manager', 'clerk'])).toEqual([
    'manager',
    'clerk',
  ])
  const { items } = await people.manager('retail:SdPosShiftHandover/GetAll', page)
  expect(items.map(({ billCode }: Bill) => billCode)).toEqual(['JB2'])
  expect((await people.office('retail:SdPosShiftHandover/GetAll', page)).totalCount).toBe(2)
})

test("a request that names the user's own shop gives no access to another shop's record", async () => {
  const own = { shopId: 11, counterId: 111 }
  const asked: [string, object][] = [
    ['basicdata:SdCounter/UpdateCounterPrintItem', { ...own, id: 1211 }],
    ['retail:SdPosOrder/QueryQrFoodOrderList', { ...own, counterIds: [111, 121] }],
  ]
  for (const [path, named] of asked) expect(await refusedOf(path, named, ['clerk']), path).toEqual(['clerk'])
  const sale = { sdPosOrderInputDto: { billCode: 'XS1', shopID: 11, stockID: 22 } }
  expect(await people.clerk('retail:SdPosOrder/Create', sale)).toEqual({ refused: '您没有该仓库的权限' })
  const closed = { stockIds: [24, 22], maxResultCount: 9 }
  parameters(world).SD0008 = '0'
  expect(await refusedOf('invenhub:InvBatchExpirationManagement/PagingBatch', closed, ['customer', 'office'])).toEqual([
    'customer',
  ])
  parameters(world).SD0008 = '1'
})

test("outside users can't send another's order, and a supplier sees its orders only if they're in effect", async () => {
  const sale = billsOf(world, order).find(({ customerId }) => customerId === 521)!
  const purchase = billsOf(world, purchaseOrder).find(({ supplierId }) => supplierId === 601)!
  Object.assign(sale, { status: 0 })
  Object.assign(purchase, { status: 0 })
  expect(await refusedOf('sale:SaleSo/Send', { ids: [sale.id] }, outsiders)).toEqual(outsiders)
  expect(await refusedOf('scm:ScmPoManager/Get', { id: purchase.id }, outsiders)).toEqual(outsiders)
  purchase.status = 4
  expect(await refusedOf('scm:ScmPoManager/Get', { id: purchase.id }, outsiders)).toEqual(['customer', 'buyer'])
})

test("customers can read their shipments, but can't pick them", async () => {
  const { id: dnId } = billsOf(world, shipment).find(({ customerId, status }) => customerId === 501 && status === 4)!
  expect(await people.customer('sale:SaleDn/Get', { id: dnId })).toMatchObject({ id: dnId })
  expect((await people.customer('sale:SaleDn2/GetDnAppList', page)).pagedResultDtoList.items).toEqual([])
  expect(await refusedOf('sale:SaleDn2/Occupy', { dnId }, ['customer', 'office'])).toEqual(['customer'])
})

test("a supplier can't change a user's password, or delete employees and warehouses", async () => {
  const head = world.accounts.find(({ userCode }) => userCode === 'office')!
  const { password } = head
  const calls: [string, unknown][] = [
    ['User/Update', { id: head.userId, updatePassWord: true, password: 'mine1234', userCode: 'office' }],
    ['EmployeeManagement/BatchDelete', [{ id: 1016 }]],
    ['StockManagement/BatchDelete', [{ id: 25 }]],
  ]
  for (const [call, body] of calls)
    expect(await people.supplier(`basicdata:${call}`, body as object), call).toHaveProperty('refused')
  expect(head.password).toBe(password)
})

test('choice lists show only names and codes, and show a customer no other customers', async () => {
  const { items } = await people.supplier('basicdata:EmployeeManagement/GetAll', { ...page, searchKey: '孙悦' })
  expect(items).toEqual([{ id: 1012, employeeCode: 'E1012', employeeName: '孙悦' }])
  const users = await people.manager('basicdata:User/GetAll', { ...page, searchKey: 'clerk' })
  expect(users.items.map(Object.keys)).toEqual([['id', 'displayName', 'userCode']])
  const customers = await people.customer('basicdata:ContactCustomerManagement/GetCustomerPage', page)
  expect(customers.items.map(({ id }: { id: number }) => id)).toEqual([501, 502])
})

test('suppliers see no retail prices when they choose goods, and nobody sees cost prices there', async () => {
  const [sku] = catalogue(world).skus
  Object.assign(sku, { saved: { costPrice: 51 } })
  const asked = { productCode: sku.productCode, skuCode: sku.barcode, ...page }
  const chosenBy = async (name: Name) => {
    const [products, skus, scanned, prices] = await Promise.all([
      people[name]('basicdata:ProductManagement/GetListByCondition', asked),
      people[name]('basicdata:SkuManagement/GetProductDetail', { ...asked, skuCode: '' }),
      people[name]('basicdata:SkuManagement/ScanCode', { skuCode: sku.barcode }),
      people[name]('market:Price/GetRetailPrice', { newestPriceProductDto: [{ id: sku.skuId }] }),
    ])
    return [products.items[0], skus.items[0], scanned, prices[0]]
  }
  const priceOf = ({ retailPrice }: { retailPrice?: number }) => retailPrice
  expect((await chosenBy('clerk')).map(priceOf)).toEqual([129, 129, 129, 129])
  const shown = await chosenBy('supplier')
  expect(shown.map(priceOf)).toEqual([undefined, undefined, undefined, undefined])
  expect(JSON.stringify([shown, await chosenBy('office')])).not.toContain('costPrice')
  delete sku.saved
})

test("a supplier's stock report shows no prices and no amounts", async () => {
  const asked = { queryType: 0, ...page }
  const worth = async (name: Name) => {
    const { saleLits, ...sums } = await people[name]('invreport:InvSaleManagement/InvSaleQuery', asked)
    return [sums, saleLits.items[0]].flatMap((row) => ['invAmount', 'price'].filter((field) => field in row))
  }
  expect([await worth('office'), await worth('supplier')]).toEqual([['invAmount', 'invAmount', 'price'], []])
})

test('customers find the members of their shops, and no others', async () => {
  const found = async (name: Name, asked: object) => {
    const reply = await server.app.request('/memberSystem/pos/VarnelMemberList', {
      method: 'POST',
      headers: { Authorization: `Bearer ${people[name].token}`, 'Content-Type': 'application/json' },
      body: JSON.stringify({ ouId: 3, maxResultCount: 1, ...asked }),
    })
    return (await reply.json()).totalCount ?? 0
  }
  expect(await found('customer', { customerId: 501 })).toBeGreaterThan(0)
  expect(await found('customer', { customerId: 513 })).toBe(0)
  expect(await found('supplier', {})).toBe(0)
})

test("a buyer's tasks are styles, not stock bills, and the buyer has no rights on transfers", async () => {
  const tasks = { billTypeId: 3, status: 1, ...page }
  const { items, unreadCount } = await people.buyer('msg:MsgBillconfig/GetBillMsgPageList', tasks)
  expect(items).toMatchObject([{ billName: '智能传款', billCode: '短外套' }])
  expect(unreadCount).toBe(1)
  const rights = await people.buyer('basicdata:ModuleManagement/GetButtonPermission', { url: 'transferOutOfStock' })
  expect(Object.values(rights).some(Boolean)).toBe(false)
})
