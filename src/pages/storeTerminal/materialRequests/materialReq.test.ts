import { afterEach, expect, test, vi } from 'vitest'
import { noConnection, officeUser, openPage, refused, storeUser, type Replies } from '#test/openPage'
import { storage } from '#test/storage'
import { device } from '@/platform'
import './MaterialList.vue'
import './MaterialPage.vue'
import './SearchPage.vue'

const detail = 'pages/StoreTerminal/PropsAndMaterials/materialReq/materialReqDetail'
const consignee = {
  propMatReqId: 7,
  consignee: '李敏',
  consigneePhone: '0571',
  adAreaLevel1: '浙江省',
  adAreaLevel2: '杭州市',
  adAreaLevel3: '上城区',
  completeAddress: '人民路 1 号',
}
const header = {
  id: 7,
  billCode: 'WL7',
  ouId: 3,
  shopId: 11,
  shopName: '人民路店',
  customerId: 511,
  customerName: '业主',
  materialType: 1,
  status: 0,
  createrId: 102,
  reqConsignee: consignee,
}
const line = (id: number, reqQty: number, more: object = {}) => ({
  id,
  skuId: 100 + id,
  shopId: 11,
  productName: `物料${id}`,
  productCode: `W${id}`,
  retailPrice: 10,
  payPrice: 10,
  payamount: 10 * reqQty,
  reqQty,
  propertyLst: [],
  ...more,
})
const replies: Replies = {
  'ModuleManagement/GetButtonPermission': {
    Update: true,
    Delete: true,
    Send: true,
    AntiSend: true,
    Audit: true,
    AntiAudit: true,
  },
  'MaterialReq/Get': header,
  'MaterialReq/GetReqDtl': { items: [line(1, 2), line(2, 3)], totalCount: 2 },
  'ShopMat/GetShopMatDtlNoPage': [{ skuId: 101, qty: 4 }],
  'PostSaleOrder/GetDtlReqQtyLst': [{ skuId: 101, screenId: 0, skuQty: 1 }],
  'MaterialReq/GetSkuIds': [101, 102],
  'ShopMat/CheckProductRestrict': { status: false },
  'MaterialReq/Send': { succeeded: true },
  'MaterialReq/Audit': { succeeded: true },
  'MaterialReq/AddOrUpdateReqDtl': null,
  'PostSaleOrder/UpdateRejectionReason': null,
  'AuditLog/GetAuditFlowLog': [],
}

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => {
  device.isPad = false
  page?.close()
})
const open = async (more: Replies = {}, user = storeUser) =>
  void (page = await openPage(`${detail}?id=7`, {
    user,
    replies: { ...replies, ...more },
    storage: { CurrentShop: { id: 11, code: 'S11', name: '人民路店' } },
  }))
const calls = (...names: string[]) => page.requests.filter(({ name }) => names.includes(name)).map(({ name }) => name)

async function beginRequest(more: Replies = {}) {
  page = await openPage(detail, {
    user: storeUser,
    storage: { CurrentShop: { id: 11, code: 'S11', name: '人民路店' } },
    replies: {
      ...replies,
      'ShopManagement/GetAllShops': {
        items: [
          {
            manager: '李敏',
            mobile: '138',
            adAreaIdFullName: '浙江省>杭州市',
            shopAddress: '人民路 1 号',
            customerSupplierId: 511,
          },
        ],
      },
      'ContactCustomerManagement/GetContactDetail': { contact_MainTable: { contactName: '业主' } },
      'FinanceClass/GetAll': { items: [{ id: 904, fclassName: '物料账户' }] },
      'BasParaConfig/GetParasByCodes': [
        { paraCode: 'DZ00010', multialedList: [{ paraValue: 'ZH3' }, { paraValue: 'ZH4' }] },
      ],
      'MaterialReq/GetList': { items: [], totalCount: 0 },
      'materialReq/Create': { id: 7 },
      'AdAreaManagement/GetListByAdAreaId': [{ id: 330102, areaName: '上城区' }],
      ...more,
    },
  })
  await page.tap('确定')
}
const valueOf = (field: string) => (page.find(field) as HTMLInputElement).value

test('a new request takes its customer and delivery details from the chosen shop', async () => {
  await beginRequest()
  expect(page.sent('FinanceClass/GetAll')).toMatchObject([{ FclassCode: 'ZH4' }])
  await vi.waitFor(() =>
    expect([valueOf('客户'), valueOf('联系人'), valueOf('联系人电话')]).toEqual(['业主', '李敏', '138']),
  )
  // The shop's area has no district.
  await page.tap('保存，去添加明细')
  expect(page.text()).toContain('地址必填')
  expect(page.sent('materialReq/Create')).toEqual([])
})

test('a user who may see neither customers nor settings begins a request all the same', async () => {
  const noRight = refused('没有权限', 403)
  const shop = {
    manager: '李敏',
    mobile: '138',
    adAreaIdFullName: '浙江省>杭州市>上城区',
    shopAddress: '人民路 1 号',
    customerSupplierId: 511,
    customerSupplierName: '业主',
  }
  await beginRequest({
    'ShopManagement/GetAllShops': { items: [shop] },
    'ContactCustomerManagement/GetContactDetail': noRight,
    'BasParaConfig/GetParasByCodes': noRight,
  })
  await vi.waitFor(() => expect(valueOf('客户')).toBe('业主'))
  await page.tap('保存，去添加明细')
  // A request whose answer was lost would be in this list.
  expect(page.sent('MaterialReq/GetList')).toMatchObject([{ shopIds: [11], createdIds: [], stageStatusIds: [] }])
  expect(page.sent('materialReq/Create')).toMatchObject([{ shopId: 11, customerId: 511 }])
})

test("the limits are those of the header's shop, even if the lines were added for another one", async () => {
  await open({ 'MaterialReq/Get': { ...header, shopId: 12 } })
  await vi.waitFor(() => expect(page.sent('ShopMat/GetShopMatDtlNoPage')).toMatchObject([{ ShopId: 12 }]))
})

test("a typed quantity must be within the shop's allowance, and saved before the request is sent", async () => {
  await open()
  await page.type('物料1', '5')
  await page.tap('送审')
  expect(calls('MaterialReq/Send')).toEqual([])
  await page.tap('保存')
  expect(document.body.textContent).toContain('超出数量 2')
  await page.tap('知道了')
  await page.type('物料1', '3')
  await page.tap('保存')
  expect(page.sent('MaterialReq/AddOrUpdateReqDtl')).toMatchObject([
    { id: 7, reqObjLst: [{ id: 1, skuId: 101, reqQty: 3, payamount: 30 }] },
  ])
  expect(page.sent('MaterialReq/AddOrUpdateReqDtl')[0].reqObjLst).toHaveLength(1)
  await page.tap('送审')
  expect(page.sent('ShopMat/CheckProductRestrict')).toMatchObject([
    { shopId: 11, type: 2, propOptionsId: 1, productIds: [101, 102] },
  ])
  expect(page.sent('MaterialReq/Send')).toMatchObject([
    {
      ouId: 3,
      id: 7,
      moduleUrl: 'materialReq',
      checkResult: 0,
      checkNote: '',
      createdBy: 102,
      checkTime: expect.stringMatching(/^\d{4}\/\d\d\/\d\dT.+Z$/),
    },
  ])
})

test('a line can be deleted whatever its quantity, and what was typed into other lines stays', async () => {
  const lines = [line(1, 2), line(2, 3)]
  await open({
    'MaterialReq/GetReqDtl': () => ({ items: [...lines], totalCount: lines.length }),
    'materialReq/DeleteReqDtl': () => void lines.shift(),
  })
  await page.type('物料1', '5')
  await page.type('物料2', '4')
  await page.tap('删除 物料1', '删除')
  expect(page.sent('materialReq/DeleteReqDtl')).toMatchObject([{ id: 7, objIds: [1] }])
  expect(page.sent('MaterialReq/AddOrUpdateReqDtl')).toEqual([])
  await page.tap('保存')
  expect(page.sent('MaterialReq/AddOrUpdateReqDtl')).toMatchObject([{ reqObjLst: [{ id: 2, reqQty: 4 }] }])
})

test.each([
  ['passed with a comment', { status: 4, checkOpinion: '下周到货' }, '审核意见：下周到货 王芳'],
  ['passed without a comment', { status: 4, checkOpinion: '' }, '审核人 王芳'],
  ['refused', { status: 3, checkOpinion: '放不下' }, '驳回意见：放不下 王芳'],
  ['sent again after a refusal', { status: 1, checkOpinion: '放不下' }, ''],
])('the requester sees who decided on a request that was %s', async (_case, review, text) => {
  await open({ 'MaterialReq/Get': { ...header, ...review, checker: '王芳', checkTime: '2026-12-31T06:05:00Z' } })
  if (text) expect(page.text()).toContain(text)
  else expect(page.text()).not.toMatch(/王芳|放不下/)
})

test('a request under review can’t be taken back', async () => {
  await open({ 'MaterialReq/Get': { ...header, status: 2 } })
  expect(page.text()).not.toContain('取回')
})

test("goods added by the user aren't reported as changes when sending, but a colleague's are", async () => {
  await open()
  const goOnWith = async (...added: ReturnType<typeof line>[]) => {
    storage.set('storeChangedRequest', { id: 7, lines: [line(9, 4)] })
    page.replies['MaterialReq/GetReqDtl'] = { items: [line(1, 2), line(2, 3), ...added], totalCount: 2 + added.length }
    await page.stack.open(`${detail.replace('materialReq/materialReqDetail', 'Base/webview')}?url=`)
    await page.stack.back()
    await page.settle()
    await page.tap('送审')
  }
  await goOnWith(line(9, 4))
  expect(calls('MaterialReq/Send')).toHaveLength(1)
  page.close()
  await open()
  await goOnWith(line(9, 4), line(8, 6))
  expect(page.text()).toContain('总数量 5 → 15')
})

test("a request that has goods can't change its material type", async () => {
  await open()
  await page.tap('人民路店')
  await vi.waitFor(() => expect(page.stack.top?.route).toContain('newStoreMs'))
  await vi.waitFor(() => expect(page.text()).toContain('物料类型'))
  expect(page.text()).not.toContain('非标准物料')
})

test("a request isn't sent if it has goods that are not allowed for the shop", async () => {
  await open({ 'ShopMat/CheckProductRestrict': { status: true, message: '不适用', productCodes: ['W1', 'W2'] } })
  await page.tap('送审')
  expect(page.text()).toMatch(/不适用[^]*W1 W2/)
  expect(calls('MaterialReq/Send')).toEqual([])
})

test('an unanswered automatic audit is not undone, and the request is reloaded', async () => {
  await open({
    'BasParaConfig/GetParasByCodes': [{ paraCode: 'DZ00011', paraValue: '1' }],
    'MaterialReq/Audit': noConnection(),
  })
  const before = calls('MaterialReq/Get').length
  await page.tap('送审')
  expect(calls('MaterialReq/Send', 'MaterialReq/Audit', 'MaterialReq/AntiSend')).toEqual([
    'MaterialReq/Send',
    'MaterialReq/Audit',
  ])
  expect(calls('MaterialReq/Get').length).toBeGreaterThan(before)
})

test('a request is rejected only with a reason, which stays if the rejection is refused', async () => {
  await open(
    { 'MaterialReq/Get': { ...header, status: 1 }, 'MaterialReq/Audit': { succeeded: false, message: '单据已被审核' } },
    officeUser,
  )
  // A request can be rejected whatever has changed in it meanwhile.
  page.replies['MaterialReq/Get'] = { ...header, status: 1, reamrk: '加急' }
  await page.tap('审核', '不通过')
  expect(page.text()).toContain('请输入不通过的原因')
  await page.type('审核意见', '放不下')
  await page.tap('不通过')
  expect(page.sent('MaterialReq/Audit')).toMatchObject([{ checkResult: 0, checkNote: '放不下' }])
  expect(page.text()).toContain('单据已被审核')
  expect(calls('PostSaleOrder/UpdateRejectionReason')).toEqual([])
  page.replies['MaterialReq/Audit'] = { succeeded: true }
  await page.tap('知道了', '审核', '不通过')
  expect(page.sent('PostSaleOrder/UpdateRejectionReason')).toEqual([{ id: 7, rejectionReason: '放不下' }])
})

const stand = {
  skuId: 109,
  productId: 9,
  unitId: 1,
  productName: '立牌',
  productCode: 'W9',
  retailPrice: 12.5,
  basProductPropertyRpcDtos: [{ propertyId_PropertyCode: 'GGMS', propertyValueName: '高 160 cm' }],
}
async function findStand(more: Replies) {
  const asked = {
    type: 'materialReq',
    id: 7,
    ouId: 3,
    shopId: 11,
    materialType: 2,
    categoryId: 61,
    WlcategoryId: 9601,
    WlattributeId: 9602,
    excludeSkuIds: [102],
  }
  page = await openPage(
    `pages/StoreTerminal/PropsAndMaterials/materialReq/searchGoods?data=${encodeURIComponent(JSON.stringify(asked))}`,
    {
      replies: {
        ...replies,
        'PropertyValueManagement/GetPropertyValueList': ({ fields }: { fields: { propertyId: string } }) =>
          fields.propertyId === '9601'
            ? [
                { propertyValueName: '是', propertyValueCode: '1' },
                { propertyValueName: '否', propertyValueCode: '2' },
              ]
            : [],
        'SkuManagement/GetProductDetail': { items: [stand] },
        'Price/GetPropWholePrice': [{ skuId: 109, wholePrice: 7.5 }],
        ...more,
      },
    },
  )
  const input = page.find('物料名称，回车添加') as HTMLInputElement
  input.value = '立牌'
  // An impatient user presses Enter twice.
  for (let press = 0; press < 2; press++) input.form!.dispatchEvent(new Event('submit'))
  await vi.waitFor(() => page.find('立牌'))
}

test.each([
  ['has none for this customer', [], {}, 12.5],
  ['refuses to tell', refused('没有权限', 403), { payPrice: 9 }, 9],
  ['breaks down', refused('', 500), {}, 12.5],
])('a material keeps its own price where the service %s', async (_case, prices, own, payPrice) => {
  await findStand({
    'Price/GetPropWholePrice': prices,
    'SkuManagement/GetProductDetail': { items: [{ ...stand, ...own }] },
  })
  await page.tap('加入申请（1）')
  expect(page.sent('MaterialReq/AddOrUpdateReqDtl')).toMatchObject([{ reqObjLst: [{ payPrice, payamount: payPrice }] }])
  // The list will show the new number of pieces.
  expect(storage.get('refreshStatus')).toBe(true)
})

test("a user who may not see customers still gets prices, in the organisation's currency", async () => {
  await open({
    'CategoryManagement/SearchTree': [],
    'PropertyManagement/SearchTree': [],
    'CurrencyManagement/GetCurrencyByOu': { id: 1 },
    'ContactCustomerManagement/GetContactDetail': refused('没有权限', 403),
    'SkuManagement/GetProductDetail': { items: [stand] },
    'Price/GetPropWholePrice': [{ skuId: 109, wholePrice: 7.5 }],
  })
  await page.tap('添加物料')
  await page.type('物料名称，回车添加', '立牌')
  document.querySelector('form')!.dispatchEvent(new Event('submit'))
  await vi.waitFor(() =>
    expect(page.sent('Price/GetPropWholePrice')).toMatchObject([{ contactId: 511, currencyId: 1 }]),
  )
})

test('materials that were added without an answer are not added again', async () => {
  await findStand({ 'MaterialReq/AddOrUpdateReqDtl': noConnection() })
  expect(page.sent('SkuManagement/GetProductDetail')).toMatchObject([
    {
      SearchKey: '立牌',
      categoryId: [61],
      excludeSkuIds: [102],
      propertyIdGroup: [{ propertyId: 9601, propertyValueCode: ['2'] }],
    },
  ])
  await page.tap('加入申请（1）')
  expect(document.body.textContent).toContain('立牌')
  page.replies['MaterialReq/GetReqDtl'] = { items: [line(9, 1)], totalCount: 1 }
  await page.tap('加入申请（1）')
  expect(calls('MaterialReq/AddOrUpdateReqDtl')).toHaveLength(1)
  expect(page.sent('MaterialReq/AddOrUpdateReqDtl')).toMatchObject([
    { reqObjLst: [{ shopId: 11, payPrice: 7.5, specValue: '高 160 cm' }] },
  ])
  expect(page.text()).toContain('保存成功')
})

test('material types that failed to load are requested again by the next search', async () => {
  const asked = { id: 7, ouId: 3, shopId: 11, materialType: 1, categoryId: 61, WlcategoryId: 9601, excludeSkuIds: [] }
  page = await openPage(
    `pages/StoreTerminal/PropsAndMaterials/materialReq/searchGoods?data=${encodeURIComponent(JSON.stringify(asked))}`,
    { replies: { ...replies, 'PropertyValueManagement/GetPropertyValueList': noConnection() } },
  )
  Object.assign(page.replies, {
    'PropertyValueManagement/GetPropertyValueList': [{ propertyValueName: '是', propertyValueCode: '1' }],
    'SkuManagement/GetProductDetail': { items: [] },
  })
  await page.type('物料名称，回车添加', '立牌')
  const input = page.find('物料名称，回车添加') as HTMLInputElement
  input.form!.dispatchEvent(new Event('submit'))
  await vi.waitFor(() => expect(page.sent('SkuManagement/GetProductDetail')).not.toEqual([]))
  expect(page.sent('SkuManagement/GetProductDetail')[0]).toMatchObject({
    propertyIdGroup: [{ propertyId: 9601, propertyValueCode: ['1'] }],
  })
})

test.each([
  ['materialReq/searchGoods', '物料名称，回车添加', { WlcategoryId: 9601, WlattributeId: 9602 }],
  ['Base/searchGoods', '道具名称，回车添加', { DJcategoryId: 9602, DJcategoryCode: 'DJFL' }],
])(
  '%s finds goods by class alone, clears without a search, and says that all results are added',
  async (address, hint, classes) => {
    const asked = { id: 7, ouId: 3, shopId: 11, materialType: 2, categoryId: 61, excludeSkuIds: [], ...classes }
    page = await openPage(
      `pages/StoreTerminal/PropsAndMaterials/${address}?data=${encodeURIComponent(JSON.stringify(asked))}`,
      {
        replies: {
          ...replies,
          'PropertyValueManagement/GetPropertyValueList': [{ propertyValueName: '灯具', propertyValueCode: 'DJ' }],
          'SkuManagement/GetProductDetail': { items: [] },
        },
      },
    )
    const input = page.find(hint) as HTMLInputElement
    const search = () => input.form!.dispatchEvent(new Event('submit'))
    search()
    await page.tap('灯具')
    await page.type(hint, '射灯')
    await page.tap('清空')
    expect(page.sent('SkuManagement/GetProductDetail')).toEqual([])
    search()
    await vi.waitFor(() => expect(page.sent('SkuManagement/GetProductDetail')).toMatchObject([{ SearchKey: '' }]))
    expect(JSON.stringify(page.sent('SkuManagement/GetProductDetail')[0].propertyIdGroup)).toContain('"DJ"')
    const found = (skuId: number) => ({
      skuId,
      productId: skuId,
      productName: `射灯 ${skuId}`,
      retailPrice: 9,
      propertyLst: [],
    })
    Object.assign(page.replies, {
      'SkuManagement/GetProductDetail': { items: [found(101), found(102)] },
      'Price/GetPropWholePrice': [],
    })
    search()
    await vi.waitFor(() => page.find('下面 2 种都会加入申请，不要的请点 ×'))
    await page.tap('删除 射灯 102')
    expect(page.text()).not.toContain('都会加入申请')
  },
)

test("an empty list on a tablet doesn't open a new request that asks for its shop", async () => {
  device.isPad = true
  page = await openPage('pages/StoreTerminal/PropsAndMaterials/materialReq/materialReqList', {
    user: storeUser,
    storage: { CurrentShop: { id: 11, code: 'S11', name: '人民路店' } },
    replies: { ...replies, 'MaterialReq/GetList': { items: [], totalCount: 0 } },
  })
  await vi.waitFor(() => expect(page.text()).toContain('暂无数据'))
  expect(document.body.textContent).not.toContain('选择店铺')
})
