import { beforeAll, expect, test } from 'vitest'
import { createServer } from '../../app'
import { branches } from '../world/branches'
import { dayOf } from '../world/clock'
import { signIn, type Ask } from '../testing'

let server: ReturnType<typeof createServer>
let office: Ask
beforeAll(async () => {
  server = createServer({})
  office = await signIn(server, 'office')
})

const service = (name: string) => {
  const path = `basicdata:${name}`
  return {
    get: (id: number) => office(`${path}/Get`, { id }),
    create: (record: object) => office(`${path}/Create`, record),
    update: (record: object) => office(`${path}/Update`, record),
    remove: (id: number) => office(`${path}/BatchDelete`, [{ id, ouId: 3 }]),
  }
}
const [stocks, shops, staff, users, suppliers] = [
  'StockManagement',
  'ShopManagement',
  'EmployeeManagement',
  'User',
  'ContactSupplierManagement',
].map(service)

test('a clerk of a newly created shop can sign in and work there until the user is disabled', async () => {
  const stock = await stocks.create({
    stockCode: '',
    stockName: '西溪店仓',
    ouId: 3,
    status: 1,
    stockAttachments: [{ id: 0, fileName: '合同.pdf', fileUrl: 'files/1/合同.pdf' }],
  })
  const place = await office('basicdata:StockManagement/GetStockDetailsById', { stockId: stock.id })
  expect(place).toMatchObject({ stockCode: `CK${stock.id}`, basStockAttachmentDtos: [{ fileName: '合同.pdf' }] })

  const shop = await shops.create({
    shopCode: 'XX',
    shopName: '西溪店',
    stockId: stock.id,
    opAreaId: 11,
    status: 1,
    operatingStatus: 2,
    shopContacts: [{ id: 0, contactPerson: '许倩' }],
  })
  expect(await shops.get(shop.id)).toMatchObject({
    shopName: '西溪店',
    stockName: '西溪店仓',
    opAreaName: '浙江省',
    shopContacts: [{ contactPerson: '许倩' }],
  })
  expect(await shops.create({ shopCode: 'xx', shopName: '另一家', stockId: stock.id, opAreaId: 11 })).toEqual({
    refused: '店铺编码 xx 已存在',
  })

  const clerk = await staff.create({
    employeeCode: '',
    employeeName: '许倩',
    ouId: 3,
    deptId: 601,
    status: 1,
    enableStatus: 1,
    employeeTypes: [{ employeeTypeid: 3 }],
    employeeShops: [{ shopId: shop.id, employeeTypeId: 3 }],
    employeeStocks: [{ stockId: stock.id }],
  })
  const user = {
    userCode: 'xuqian',
    displayName: '许倩',
    ouId: 3,
    status: 1,
    userType: 1,
    applyscope: [2, 7],
    employeeId: clerk.id,
    roleCodes: ['manager'],
    password: 'demo1234',
    updatePassWord: true,
  }
  const { id } = await users.create(user)
  const asClerk = await signIn(server, 'xuqian')
  expect(await asClerk('basicdata:ShopManagement/GetCurrentUserShop', {})).toMatchObject([{ shopName: '西溪店' }])

  // The role says what is in the menu.
  const findsMargins = async (ask: Ask) =>
    JSON.stringify(await ask('basicdata:ModuleManagement/GetModulesTree', {})).includes('biStoreProfitReport')
  expect([await findsMargins(asClerk), await findsMargins(office)]).toEqual([false, true])

  // The record comes without its password, and an empty one changes nothing.
  const record = await users.get(id)
  expect(JSON.stringify(record)).not.toContain('demo1234')
  await users.update({ ...record, password: '', updatePassWord: false, phoneNumber: '13700000000' })
  expect((await signIn(server, 'xuqian')).token).toBeTruthy()
  await users.update({ ...record, status: 0 })
  expect(await asClerk('basicdata:ShopManagement/GetCurrentUserShop', {})).toEqual({ refused: '未登录' })
  expect((await signIn(server, 'xuqian')).token).toBeUndefined()
})

test.each([
  ['a warehouse that holds goods', () => stocks.remove(20), '中心仓还有库存，不能删除'],
  ['a supplier with orders', () => suppliers.remove(601), /有采购单据，不能删除$/],
  ['an employee who can sign in', () => staff.remove(1002), '李敏还有登录用户，不能删除'],
  ['oneself', () => users.remove(101), '张文是您自己，不能删除'],
  ['disabling oneself', async () => users.update({ ...(await users.get(101)), status: 0 }), '张文是您自己，不能停用'],
  ['what a colleague has deleted', () => suppliers.update({ id: 999 }), '供应商不存在或已被删除'],
])('master data refuses a forbidden deletion or change (%s)', async (_what, save, reason) => {
  expect((await save()).refused).toMatch(reason)
})

test('saving a remark on a user keeps all customers of that user', async () => {
  await users.update({ ...(await users.get(104)), remark: '两家店' })
  const { userContacts } = server.sandbox!.world.accounts.find(({ userId }) => userId === 104)!
  expect(userContacts.map(({ contactId }) => contactId)).toEqual([501, 502])
})

test('the id of a deleted record never comes again', async () => {
  const [first, second] = ['一号仓', '二号仓'].map((stockName) => ({ stockCode: '', stockName, ouId: 3, status: 1 }))
  const { id } = await stocks.create(first)
  await stocks.remove(id)
  expect((await stocks.create(second)).id).not.toBe(id)
})

test("a user without master data in the menu can't read users or change records", async () => {
  const manager = await signIn(server, 'manager')
  const refusal = { refused: '您没有该功能的权限' }
  expect(await manager('basicdata:User/Get', { id: 101 })).toEqual(refusal)
  expect(await manager('basicdata:User/Update', { id: 101, password: 'mine', updatePassWord: true })).toEqual(refusal)
  expect(await manager('basicdata:ContactSupplierManagement/BatchDelete', [{ id: 604, ouId: 3 }])).toEqual(refusal)
})

test('a record that is saved as it was loaded stays as it was', async () => {
  for (const [{ get, update }, id] of [
    [shops, 11],
    [staff, 1011],
    [users, 103],
    [suppliers, 602],
    [service('ContactCustomerManagement'), 501],
  ] as const) {
    const before = await get(id)
    expect(await update(before)).toEqual({ id })
    expect(await get(id)).toMatchObject(before)
  }
  const detail = await office('basicdata:ContactSupplierManagement/GetContactDetail', { id: 602 })
  expect(detail.contactBanks_ChildTable).toHaveLength(1)
})

test("goods can be disabled, but only goods that aren't in stock can be deleted", async () => {
  const call = (method: string, body: object) => office(`basicdata:ProductManagement/${method}`, body)
  const find = async (searchKey: string) => (await call('GetListByCondition', { searchKey })).items
  const [shirt] = await find('亚麻衬衫')
  await call('UnAuditCheck', [{ id: shirt.id }])
  expect(await find('亚麻衬衫')).toMatchObject([{ status: false }])
  expect(await call('BatchDelete', [{ id: shirt.id }])).toEqual({ refused: '亚麻衬衫还有库存，不能删除' })
  const [service] = await find('改裤脚')
  await call('BatchDelete', [{ id: service.id }])
  expect(await find('改裤脚')).toEqual([])
})

test("a brand is offered for goods once it is enabled, and can't be deleted while goods have it", async () => {
  const brands = (method: string, body: object) => office(`basicdata:BrandManagement/${method}`, body)
  const save = (brand: object, list = 'createList') =>
    brands('CUDAggregate', { createList: [], updateList: [], deleteList: [], [list]: [brand] })
  const offered = async () =>
    (await brands('GetAllForSelectPost', { SearchKey: '远山', SkipCount: 0, MaxResultCount: 20 })).items
  await save({ id: 0, brandCode: 'YS', brandName: '远山', status: 0 })
  expect(await offered()).toEqual([])
  const { items } = await office('basicdata:BrandManagement/GetListByCondition', { searchKey: '远山' })
  await save({ ...items[0], status: 1 }, 'updateList')
  expect(await offered()).toHaveLength(1)
  expect(await save({ id: 0, brandCode: 'ys', brandName: '另一个', status: 1 })).toEqual({
    refused: '品牌编码 ys 已存在',
  })
  expect(await brands('BatchDelete', { ids: [items[0].id, 1] })).toEqual({ refused: '青禾正在使用，不能删除' })
  await brands('BatchDelete', { ids: [items[0].id] })
  expect(await offered()).toEqual([])
  const category = { id: 1, categoryCode: 'TOP', categoryName: '上衣', categoryParentid: 1 }
  expect(await office('basicdata:CategoryManagement/Update', category)).toEqual({
    refused: '上级类目不能是它自己或它的下级',
  })
  // 0 means the values of all specifications.
  const [all, colours, sizes] = await Promise.all(
    [0, 1, 2].map(async (SpecId) => (await office('basicdata:SpecValueManagement/GetSpecId', { SpecId })).totalCount),
  )
  expect([all, colours > 0, sizes > 0]).toEqual([colours + sizes, true, true])
})

test('a shop can be chosen for repairs from its creation to its deletion, under its present name', async () => {
  const namesFor = async (routeName: string) =>
    (await office('basicdata:ShopManagement/GetAllShops', { routeName, skipCount: 0, maxResultCount: 99 })).items.map(
      ({ shopName }: { shopName: string }) => shopName,
    )
  const record = { shopCode: 'QJ', shopName: '钱江店', stockId: 20, opAreaId: 12, status: 1, operatingStatus: 2 }
  const { id } = await shops.create(record)
  expect(await namesFor('RepairBill')).toContain('钱江店')
  await shops.update({ ...record, id, shopName: '钱江新城店' })
  const offered = await namesFor('RepairBill')
  expect([offered.includes('钱江店'), offered.includes('钱江新城店')]).toEqual([false, true])
  await shops.remove(id)
  expect(await namesFor('RepairBill')).not.toContain('钱江新城店')
})

test('a new shop counts as opened today, even before any report is read, so it has no sales in earlier years', async () => {
  const fresh = createServer({})
  const ask = await signIn(fresh, 'office')
  const record = { shopCode: 'QJ', shopName: '钱江店', stockId: 20, opAreaId: 12, status: 1, operatingStatus: 2 }
  const { id } = await ask('basicdata:ShopManagement/Create', record)
  const opened = branches(fresh.sandbox!.world).find((branch) => branch.id === id)?.opened
  expect(opened).toBe(dayOf(Date.now()))
})

test('printed labels are in the log of their day, and goods are listed in the requested order', async () => {
  await office('basicdata:PrintTemplateManagement/SaveBarcodePrintLog', [{ type: 1, barcode: '6901', printQty: 2 }])
  const log = (from: string, until: string) =>
    office('basicdata:PrintTemplateManagement/GetBarcodePrintLog', { CreateStartTime: from, CreateEndTime: until })
  expect((await log('2020/1/1 00:00:00', '2099/1/1 00:00:00')).items).toMatchObject([{ barcode: '6901' }])
  expect((await log('2020/1/1 00:00:00', '2020/1/2 00:00:00')).items).toEqual([])

  const first = async (sorting: string) =>
    (await office('basicdata:SkuManagement/GetProductDetail', { sorting, skipCount: 0, maxResultCount: 5 })).items[0]
  expect((await first('ProductCode DESC')).productCode).not.toBe((await first('ProductCode ASC')).productCode)
})
