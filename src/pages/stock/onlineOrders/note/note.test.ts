import { afterEach, expect, test, vi } from 'vitest'
import { noConnection, openPage, refused, storeUser, type Replies } from '#test/openPage'
import { storage } from '#test/storage'
import type { OmniNote } from '../omniNote'

const folder = 'pages/inv/allChannelsInvoiceReview'
const note = {
  id: 7,
  soId: 7,
  billCode: 'FH/7',
  billTypeId: 204,
  platformId: 0,
  transCode: '',
  dispatchStatus: 2,
  transStatus: 2,
  distributionModeid: 1,
  ouId: 3,
  stockId: 21,
  deliveryOuId: 3,
  deliveryStockId: 21,
  consignee: '江晚晴',
  waybillCode: 'XD1',
  logisticsId: 801,
  soExtDto: { businessStatus: 4 },
  dnOmniDtlBasicDto: [
    { seq: 1, skuId: 1, skuCode: 'T1', barcode: '11', productCode: 'T', productName: '上衣', qty: 1, checkQty: 1 },
  ],
} satisfies Partial<OmniNote>

let page: Awaited<ReturnType<typeof openPage>>
async function open(fields: Partial<OmniNote> = {}, replies: Replies = {}, user = storeUser) {
  page = await openPage(`${folder}/allChannelsInvoiceReviewModify?id=7&ouId=3`, {
    user,
    storage: { CurrentShop: { id: 11, name: '人民路店', code: 'S11', stockId: 21 } },
    replies: {
      'OmsDnOmniManagement/GetDnOmniResultDtl': { ...note, ...fields },
      'OmsDnOmniCheckManagement/GetReviewResult': true,
      'ContactSupplierManagement/GetSupplierPage': { items: [], totalCount: 0 },
      'OmsDnOmniManagement/ChangeOrder': true,
      ...replies,
    },
  })
  await vi.waitFor(() => expect(page.text()).toContain('上衣'))
}
const sent = (method: string) => page.sent(`OmsDnOmniManagement/${method}`)
afterEach(() => page.close())

test('a delivery without an answer is looked up in the order, and not sent again', async () => {
  await open({}, { 'OmsDnOmniManagement/Deliver': noConnection() })
  let looks = 0
  page.replies['OmsDnOmniManagement/GetDnOmniResultDtl'] = () => (looks++ ? noConnection() : note)
  await page.tap('发货')
  expect(page.text()).toContain('没有收到上次操作的结果')
  expect([...document.querySelectorAll('.page-foot .btn')].map((button) => button.textContent)).toEqual(['重新查看'])
  page.replies['OmsDnOmniManagement/GetDnOmniResultDtl'] = { ...note, soExtDto: { businessStatus: 7 } }
  await page.tap('重新查看')
  expect(page.text()).toContain('打印')
  expect(sent('Deliver')).toEqual([{ billCode: 'FH/7', soId: 7, isHandSend: true, selfCode: '', stockId: 21 }])
})

test('an order is marked as shipped, and the lists are told, only if the answer says that it was', async () => {
  await open({ distributionModeid: 3 }, { 'OmsDnOmniManagement/Deliver': { isShipped: false } })
  // Orders from a till have no pickup code.
  await page.tap('提货')
  expect([page.text().includes('没有输入提货码'), sent('Deliver')]).toEqual([true, []])
  await page.tap('提货')
  await page.type('提货码', ' 6688 ')
  await page.tap('提货')
  expect([page.text().includes('还没有发货'), storage.get('refreshStatus')]).toEqual([true, undefined])
  page.replies['OmsDnOmniManagement/Deliver'] = { isShipped: true }
  await page.tap('提货')
  expect([page.find('打印').className, storage.get('refreshStatus')]).toEqual(['btn main', true])
  expect(sent('Deliver').map(({ selfCode }) => selfCode)).toEqual(['', '6688', '6688'])
})

test.each([
  [1, false, '拒单 接单*', 2],
  [2, false, '复核*', 2],
  [2, true, '发货*', 2],
  // A part of the order may have been sent.
  [2, true, '发货*', 6],
  [3, false, '复核', 2],
])('dispatch state %i (reviewed: %s) decides the next step, and 更多 still offers all others', async (...given) => {
  const [dispatchStatus, isReviewed, next, transStatus] = given
  await open({ dispatchStatus, transStatus }, { 'OmsDnOmniCheckManagement/GetReviewResult': isReviewed })
  const foot = [...document.querySelectorAll('.page-foot .btn')]
  expect(
    foot.map(({ textContent, className }) => textContent + (className.includes('main') ? '*' : '')).join(' '),
  ).toBe(next)
  await page.tap('更多')
  for (const step of ['复核', '发货', '接单', '拒单']) page.find(step)
  page.find('运单号')
})

test.each([
  ['that a courier would come for can be cancelled', { billTypeId: 201 }, ['XD1'], true],
  ['of the mall itself is only shown', {}, ['XD1'], false],
  ['that has gone with its parcel is only shown', { billTypeId: 201, transStatus: 6 }, ['XD1'], false],
  ['that was never made takes no place', { billTypeId: 201, waybillCode: '' }, [], false],
])('when the buyer has cancelled an order, a waybill %s', async (_case, fields, shown, mayCancel) => {
  await open({ transStatus: 7, soExtDto: { businessStatus: 3 }, ...fields })
  const inputs = [...document.querySelectorAll('input')]
  expect([inputs.map(({ value }) => value), inputs.every(({ disabled }) => disabled)]).toEqual([shown, true])
  await page.tap('更多')
  expect(page.text().includes('取消物流')).toBe(mayCancel)
})

test.each([
  ['取消物流', '返回', 'OmsWaveManagement/CancelOrder', { Order: 'FH/7', stockId: '21' }],
  ['清空复核数量', '取消', 'OmsDnOmniCheckManagement/EmptyCheckQty', { id: 'FH/7' }],
])('%s affects the order that is open, and only once its user has agreed', async (action, no, service, fields) => {
  await open({ billTypeId: 201 }, { [service]: true })
  await page.tap('更多', action, no)
  expect(page.sent(service)).toEqual([])
  await page.tap('更多', action, action)
  await vi.waitFor(() => expect(page.sent(service)).toEqual([fields]))
})

test('goods without a barcode show the code of their SKU, to be copied', async () => {
  await open({ dnOmniDtlBasicDto: [{ ...note.dnOmniDtlBasicDto[0], barcode: '' }] })
  expect(page.find('复制 T1').textContent).toContain('T1')
  expect(page.text()).toContain('SKU编码')
})

test("a rejection is sent with its reason, and isn't reported to the lists as a shipment", async () => {
  await open(
    { dispatchStatus: 1 },
    {
      'DataDictionary/GetDictItem': [
        { itemName: '超时', itemValue: 1 },
        { itemName: '库存不足', itemValue: 2 },
      ],
      'OmsSoManagement/RefAndAcc': true,
    },
  )
  await page.tap('拒单')
  expect(document.body.textContent).not.toContain('超时')
  await page.tap('库存不足')
  expect(page.sent('OmsSoManagement/RefAndAcc')).toEqual([
    {
      isBatch: false,
      employeeID: 1001,
      soId: [7],
      isRef: false,
      remark: '库存不足',
      isEmpCommonType: false,
      rejectReasonId: 2,
      stockId: 21,
    },
  ])
  expect(storage.get('refreshStatus')).toBeUndefined()
})

test('a certificate for fetching an order of platform 14 is kept until it is saved', async () => {
  const row = {
    id: 5,
    soId: 7,
    certificateType: 4,
    certificateTypeName: '居民身份证',
    certificateCode: 'A1',
    certificateName: '江晚晴',
    certificateMobile: '136',
  }
  await open(
    { platformId: 14, distributionModeid: 3 },
    {
      'OmsDnOmniCheckManagement/GetReviewResult': false,
      'OmsSoManagement/QueryCertificate': [row],
      'OmsSoManagement/CreateOrUpdateCertificate': refused('证件无效'),
    },
  )
  await page.tap('提货证件')
  await vi.waitFor(() => page.find('居民身份证 A1'))
  expect(storage.get('setAllChannelsInvoiceReviewStorage')).toBeUndefined()
  await page.tap('添加提货人证件')
  await page.type('证件号码', 'A1')
  await page.tap('确定')
  expect(page.text()).toContain('证件号码不可以重复')
  for (const [field, text] of [
    ['证件号码', 'B2'],
    ['姓名', '秦悦'],
    ['手机号码', '137'],
  ])
    await page.type(field, text)
  await page.tap('证件类型', '回乡证', '确定', '确定')
  await page.settle()
  await page.tap('保存')
  expect(page.text()).toContain('证件无效')
  page.replies['OmsSoManagement/CreateOrUpdateCertificate'] = true
  await page.tap('保存')
  const saved = page.sent('OmsSoManagement/CreateOrUpdateCertificate')
  expect(saved).toHaveLength(2)
  expect(saved[1]).toMatchObject({
    soId: 7,
    deltedIds: [],
    certificateList: [row, { id: 0, certificateType: 2, certificateCode: 'B2', certificateName: '秦悦' }],
  })
  expect([...document.querySelectorAll('.page-foot .btn')].map((button) => button.textContent)).toEqual(['复核'])
})

test("certificates that don't load don't block the other details, and aren't saved as none", async () => {
  await open(
    { platformId: 14, distributionModeid: 3 },
    {
      'OmsDnOmniCheckManagement/GetReviewResult': false,
      'OmsSoManagement/QueryCertificate': () => new Promise(() => {}),
    },
  )
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await page.tap('提货证件')
  await vi.advanceTimersByTimeAsync(6000)
  vi.useRealTimers()
  await page.tap('不再等待', '确定')
  await page.settle()
  expect(storage.get('setallChannelsInvoiceMainDataBack')?.certificateList).toBeUndefined()
  expect(page.text()).not.toContain('加载中')
})

test('a new sender survives a reload, and is saved with the waybill that a colleague has fetched', async () => {
  const before = { ...note, waybillCode: '', deliverer: '王强' }
  await open(before)
  await page.stack.open(`${folder}/allChannelsInvoiceReviewMore`)
  storage.set('setallChannelsInvoiceMainDataBack', { deliverer: '李敏', logisticsId: 801, logisticsName: '' })
  await page.stack.back()
  await page.settle()
  const [left, { replies }] = [storage.left(), page]
  page.close()

  page = await openPage(`${folder}/allChannelsInvoiceReviewModify?id=7&ouId=3`, { storage: left, replies })
  await vi.waitFor(() => expect(page.text()).toContain('上衣'))
  page.replies['OmsDnOmniManagement/GetDnOmniResultDtl'] = { ...before, waybillCode: 'XD9' }
  await page.tap('保存')
  expect(sent('ChangeOrder')).toMatchObject([{ waybillCode: 'XD9', deliverer: '李敏' }])
})

test("a waybill that a colleague has already fetched isn't bought again", async () => {
  const replies = { 'OmsDnOmniManagement/GetCourierNumber': 'XD2', 'OmsDnOmniCheckManagement/GetReviewResult': false }
  await open({ waybillCode: '' }, replies)
  page.replies['OmsDnOmniManagement/GetDnOmniResultDtl'] = note
  await page.tap('获取面单')
  expect((page.find('运单号') as HTMLInputElement).value).toBe('XD1')
  expect(sent('GetCourierNumber')).toEqual([])
})

test('a reload of the details leads back to the order', async () => {
  await open()
  await page.stack.open(`${folder}/allChannelsInvoiceReviewMore`)
  await vi.waitFor(() => expect(page.stack.top?.route).toBe(`${folder}/allChannelsInvoiceReviewModify`))
})

test("printing an order that nobody has accepted doesn't accept it", async () => {
  const printers = { 'SdPosConfig/getInfo': { items: [{ id: 1, printerType: 2 }] } }
  await open({ dispatchStatus: 1, deliveryShopName: '人民路店' }, printers, { ...storeUser, employeeName: '李敏' })
  await page.tap('更多', '打印')
  await vi.waitFor(() => page.find('单据只能由电脑打印：打印设置选“C-lodop打印”，小票也会改由它打印'))
  expect(sent('ChangeOrder')).toEqual([])
})

test('printing first saves the waybill that was just typed, with a carrier from the reloaded list', async () => {
  const companies = { items: [{ id: 801, contactName: '顺丰' }], totalCount: 1 }
  await open(
    { waybillCode: '', logisticsId: undefined, distributionModeid: 2 },
    {
      'ContactSupplierManagement/GetSupplierPage': noConnection(),
      'OmsDnOmniCheckManagement/GetReviewResult': false,
    },
  )
  await page.type('运单号', 'SF9')
  page.replies['ContactSupplierManagement/GetSupplierPage'] = companies
  await page.tap('物流公司', '物流公司', '顺丰')
  expect(page.sent('ContactSupplierManagement/GetSupplierPage').at(-1)).toMatchObject({ OuId: [3] })
  await page.tap('更多', '打印')
  expect(sent('ChangeOrder')).toMatchObject([{ waybillCode: 'SF9', logisticsId: 801 }])
})
