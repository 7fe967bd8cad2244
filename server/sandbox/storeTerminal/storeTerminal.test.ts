import { expect, test, vi } from 'vitest'
import { createServer } from '../../app'
import { signIn } from '../testing'

const server = () => createServer({})
const consignee = { consignee: '李敏', consigneePhone: '0571', adAreaLevel3: '上城区', completeAddress: '人民路 1 号' }
const posters = (reqQty: number, more: object = {}) => [{ id: 0, skuId: 30_001, reqQty, ...more }]

test("a material request has limits, needs head office's audit, and is signed for only once", async () => {
  const app = server()
  const [manager, office, customer] = [
    await signIn(app, 'manager'),
    await signIn(app, 'office'),
    await signIn(app, 'customer'),
  ]
  expect(
    await manager('st:materialReq/Create', { id: 0, ouId: 3, shopId: 12, customerId: 512, reqConsignee: consignee }),
  ).toEqual({ refused: '您不能为其他店铺申请' })
  const { id, billCode } = await manager('st:materialReq/Create', {
    id: 0,
    ouId: 3,
    shopId: 11,
    shopName: '人民路店',
    customerId: 511,
    reqConsignee: consignee,
  })
  expect(await manager('st:MaterialReq/AddOrUpdateReqDtl', { id, reqObjLst: posters(6) })).toMatchObject({
    refused: expect.stringContaining('超出限制 1'),
  })
  await manager('st:MaterialReq/AddOrUpdateReqDtl', { id, reqObjLst: posters(3) })
  expect(
    await manager('st:MaterialReq/AddOrUpdateReqDtl', { id, reqObjLst: posters(3, { screenId: 43 }) }),
  ).toMatchObject({ refused: expect.stringContaining('超出限制 1') })

  // A customer can't open another's request, nor a manager audit it without the right.
  expect(await customer('st:MaterialReq/Get', { id })).toMatchObject({ refused: '单据不存在或已被删除' })
  await manager('st:MaterialReq/Send', { id })
  expect(await manager('st:MaterialReq/Audit', { id, checkResult: 1 })).toMatchObject({ succeeded: false })
  expect(await office('st:MaterialReq/Audit', { id, checkResult: 1 })).toMatchObject({ succeeded: true })

  const { items } = await manager('st:StSignedFeedback/GetWaitSignedList', { maxResultCount: 99 })
  const { invCode } = items.find(({ sBillNo }: { sBillNo: string }) => sBillNo === billCode)
  const feedback = { id: 0, invCode, sbillCode: billCode, signedStatus: 1, feedback: '', attachList: [] }
  const { data } = await manager('st:StSignedFeedback/CreateOrder', feedback)
  expect(await manager('st:StSignedFeedback/CreateOrder', feedback)).toMatchObject({ errorCode: 1 })
  await manager('st:StSignedFeedback/Audit', { id: data.id, auitStatus: 1 })
  expect(await manager('st:MaterialReq/Get', { id })).toMatchObject({ billStatusName: '已签收' })
  expect(await office('st:MaterialReq/AntiAudit', { id })).toMatchObject({
    succeeded: false,
    message: '货物已签收，不能反审核',
  })
})

test("a request for a new store's props needs a questionnaire and an approved design", async () => {
  const app = server()
  const [manager, office] = [await signIn(app, 'manager'), await signIn(app, 'office')]
  const order = (method: string, body: object, who = manager) => who(`st:StoreDecorationReqOrder/${method}`, body)
  const { id } = await order('Create', { id: 0, ouId: 3, shopId: 11, customerId: 511, reqConsignee: consignee })
  expect(await order('Send', { id })).toEqual({ refused: '请先填写问卷' })
  await order('AddOrUpdateReqSubmit', { propMatReqId: id, formContent: '[]' })
  await order('Send', { id })
  await order('ReqContentCheck', { id, checkStatus: 2, checkOpinion: '缺平面图' }, office)
  await order('AntiSend', { id }, office)
  expect(await order('Get', { id })).toMatchObject({ status: 3, checkStatus: 2, checkOpinion: '缺平面图' })
  await order('Send', { id })
  await order('ReqContentCheck', { id, checkStatus: 1, checkOpinion: '' }, office)
  await order('ReqDesingAudit', { propMatReqId: id, version: 1, status: 3, rejectionReason: '太暗' })
  await order('ReqDesingAudit', { propMatReqId: id, version: 2, status: 2 })
  expect((await order('GetReqDtl', { propMatReqId: id })).totalCount).toBe(4)
  // The store has nothing more to send, so head office is next.
  expect(await order('Get', { id })).toMatchObject({ billStatusName: '已送审' })
  expect(await order('Audit', { id }, office)).toEqual({ refused: '请添加期望收货日期和预计开业日期' })
})

test('only the damaged one of two deliveries is passed on to head office', async () => {
  const manager = await signIn(server(), 'manager')
  const { items } = await manager('st:StSignedFeedback/GetWaitSignedList', { maxResultCount: 99 })
  const parts = items
    .filter(
      ({ sBillNo }: { sBillNo: string }) =>
        items.filter((one: { sBillNo: string }) => one.sBillNo === sBillNo).length > 1,
    )
    .reverse()
  for (const [index, { billNo: invCode }] of parts.entries())
    await manager('st:StSignedFeedback/CreateOrder', {
      id: 0,
      invCode,
      signedStatus: index + 1,
      attachList: index ? [{ fileName: 'a', fileUrl: 'a.jpg' }] : [],
    })
  await manager(`st:StSignedFeedback/UpdateStatus?sbillCode=${parts[0].sBillNo}`, {})
  const signed = (await manager('st:StSignedFeedback/GetSignedList', { billNo: parts[0].sBillNo, maxResultCount: 9 }))
    .items
  expect(
    parts.map(
      ({ billNo }: { billNo: string }) => signed.find((one: { billNo: string }) => one.billNo === billNo).checkStatus,
    ),
  ).toEqual([0, 3])
})

test.each([
  ['manager', 11],
  ['customer', 106],
])('a repair that a %s reports is listed under its shop and day', async (account, shopId) => {
  const ask = await signIn(server(), account)
  const { data } = await ask('st:StRepairOrder/CreateOrder', {
    id: 0,
    ouId: 3,
    shopId,
    customerId: '',
    createdTime: '',
    billCode: '',
    employeePhone: '0571',
    repairDate: '2026-12-24',
    problemDescription: '灯不亮',
    attachList: [{ fileName: 'a', fileUrl: 'a.jpg' }],
  })
  const today = {
    startTime: new Date(Date.now() - 60_000).toISOString(),
    endTime: new Date(Date.now() + 60_000).toISOString(),
  }
  expect(
    (await ask('st:StRepairOrder/GetAll', { ouIds: [3], shopIds: [shopId], ...today, maxResultCount: 9 })).items,
  ).toMatchObject([{ id: data.id, billCode: expect.stringMatching(/^WX/) }])
})

test('customers can apply to close the shops that they run', async () => {
  const customer = await signIn(server(), 'customer')
  const [{ id }] = (
    await customer('basicdata:ShopManagement/GetAllShops', {
      ouIds: [3],
      shopIds: [106, 11],
      RouteName: 'cancellingApplyPage',
    })
  ).items
  const { ouId } = await customer('basicdata:ShopManagement/Get', { id })
  await customer('st:CloseShopReqManager/Create', {
    id: 0,
    ouId,
    shopId: id,
    planCloseShopDate: '2027-03-01',
    brandTime: '2027-03-02',
    closeShopReason: '租约到期',
    closeShopReqAtts: [],
  })
  expect(
    (await customer('st:CloseShopReqManager/GetAll', { ouIds: [3], shopIds: [id], status: [0] })).items,
  ).toMatchObject([{ shopId: 106, closeShopReason: '租约到期' }])
})

test("a shop's manager can't see or apply for the termination of a customer", async () => {
  const manager = await signIn(server(), 'manager')
  expect(await manager('st:CustTerminateReqManager/GetAll', { status: [], ouIds: [3] })).toMatchObject({
    totalCount: 0,
  })
  expect(
    await manager('st:CustTerminateReqManager/Create', {
      id: 0,
      ouId: 3,
      customerId: 502,
      terminateReason: 'x',
      custTerminateReqAtts: [],
    }),
  ).toEqual({ refused: '您不能为其他客户申请' })
})

test("a saved application can't be changed into one of another shop or customer", async () => {
  const app = server()
  const [manager, customer] = [await signIn(app, 'manager'), await signIn(app, 'customer')]
  const request = { ouId: 3, shopId: 11, customerId: 511, reqConsignee: consignee }
  const { id } = await manager('st:materialReq/Create', { ...request, id: 0 })
  expect(await manager('st:materialReq/Update', { ...request, id, shopId: 12 })).toEqual({
    refused: '您不能为别人开单',
  })
  const closing = await customer('st:CloseShopReqManager/Create', {
    id: 0,
    ouId: 3,
    shopId: 106,
    planCloseShopDate: '2027-03-01',
    brandTime: '2027-03-02',
    closeShopReason: '租约到期',
    closeShopReqAtts: [],
  })
  expect(await customer('st:CloseShopReqManager/Update', { ...closing, shopId: 11 })).toEqual({
    refused: '您不能为其他店铺申请',
  })
  expect(await customer('st:CloseShopReqManager/Update', { ...closing, closeShopReason: '转让' })).toMatchObject({
    shopId: 106,
    closeShopReason: '转让',
  })
  const termination = { id: 0, ouId: 3, customerId: 501, terminateReason: '到期', custTerminateReqAtts: [] }
  const ending = await customer('st:CustTerminateReqManager/Create', termination)
  expect(await customer('st:CustTerminateReqManager/Create', termination)).toEqual({
    refused: `已有未完成的申请${ending.billCode}，不能重复申请`,
  })
  expect(await customer('st:CustTerminateReqManager/Update', { ...ending, customerId: 511 })).toEqual({
    refused: '您不能为其他客户申请',
  })
})

test('approved applications add a customer, remove another, and close a shop on its planned day', async () => {
  const app = server()
  const office = await signIn(app, 'office')
  const sent = async (service: string, application: object) => {
    const { id } = await office(`st:${service}/Create`, { id: 0, ouId: 3, ...application })
    expect(await office(`st:${service}/Send`, { id })).toMatchObject({ succeeded: true })
  }
  await sent('CustReqMagager', {
    customerName: '江南布衣行',
    customerClassid: 2,
    opAreaId: 11,
    adAreaId: 330106,
    currencyId: 1,
    custReqAtts: [],
  })
  await sent('CustTerminateReqManager', { customerId: 524, terminateReason: '到期', custTerminateReqAtts: [] })
  const inDays = (days: number) => new Date(Date.now() + days * 86_400_000).toISOString()
  const closing = { closeShopReason: '租约到期', brandTime: inDays(9), closeShopReqAtts: [] }
  await sent('CloseShopReqManager', { ...closing, shopId: 13, planCloseShopDate: inDays(0) })
  await sent('CloseShopReqManager', { ...closing, shopId: 11, planCloseShopDate: inDays(5) })
  const state = async (ask = office) => {
    const [customers, shops] = await Promise.all([
      ask('basicdata:ContactCustomerManagement/GetCustomerPage', { status: 1, maxResultCount: 99 }),
      ask('basicdata:ShopManagement/GetAllForSelect', { maxResultCount: 99 }),
    ])
    const has = ({ items }: { items: object[] }, field: string, value: unknown) =>
      items.some((row) => (row as Record<string, unknown>)[field] === value)
    return [
      has(customers, 'contactName', '江南布衣行'),
      has(customers, 'id', 524),
      has(shops, 'id', 13),
      has(shops, 'id', 11),
    ]
  }
  const now = Date.now()
  expect(await state()).toEqual([false, true, true, true])
  vi.setSystemTime(now + 121_000)
  expect(await state()).toEqual([true, false, false, true])
  vi.setSystemTime(now + 5 * 86_400_000 + 121_000)
  expect((await state(await signIn(app, 'office')))[3]).toBe(false)
  vi.useRealTimers()
})
