import { afterEach, expect, test, vi } from 'vitest'
import { noConnection, openPage, type Replies } from '#test/openPage'
import './ShopPage.vue'

/** The shop itself names no area, its contact does. */
const contact = { id: 1, contactPerson: '李敏', mobile: '138', adAreaLevel1: '浙江省', adAreaLevel3: '滨江区' }
const stored = {
  id: 11,
  ouId: 3,
  ouName: '示范零售',
  shopCode: 'S11',
  shopName: '人民路店',
  stockId: 21,
  stockName: '人民路店仓',
  opAreaId: 11,
  opAreaName: '浙江省',
  status: 1,
  operatingStatus: 2,
  shopBanks: [{ id: 4 }],
  shopContacts: [contact, { id: 2, contactPerson: '王强' }],
  shopPropertys: [{ id: 70, propertyId: 91, propertyValueCode: 'true', propertyValueName: 'true' }],
  basShopAttachmentDtos: [],
}
const usual: Replies = {
  'PropertyManagement/GetPropertyByType': [
    { id: 91, propertyCode: 'HasWarehouse', propertyName: '有无后仓', controlType: 6, required: false },
    // A required property that nobody has filled in yet doesn't prevent saving.
    { id: 92, propertyCode: 'Circle', propertyName: '商圈等级', controlType: 3, required: true },
  ],
  'BasCodeRuleManagement/IsExistsBasCode': false,
  'DataDictionary/GetDictItem': [{ itemValue: 2, itemName: '营业' }],
  'ShopManagement/Get': stored,
  'ShopManagement/GetAllShops': { items: [] },
  'ShopManagement/Update': { id: 11 },
  'ShopManagement/Create': { id: 11 },
  'StockManagement/GetAllForSelect': { items: [{ id: 21, stockCode: 'CK21', stockName: '人民路店仓' }], totalCount: 1 },
  'OpAreaManagement/GetTreeByOuId': [{ id: 11, areaName: '浙江省' }],
}
let page: Awaited<ReturnType<typeof openPage>>
const open = async (query = '', replies: Replies = {}) =>
  (page = await openPage(`pages/BasicData/BasicMoudle/ShopData/shopDataDetail${query}`, {
    replies: { ...usual, ...replies },
  }))
const sent = (method: string) => page.sent(`ShopManagement/${method}`)
const valueOf = (label: string) => document.querySelector<HTMLInputElement>(`input[aria-label="${label}"]`)!.value
afterEach(() => page.close())

test('saving a shop keeps all that its page never shows, and all its contacts', async () => {
  await open('?id=11')
  await page.type('职务', '店长')
  await page.tap('否', '保存')
  expect(sent('Update')).toMatchObject([
    {
      shopBanks: [{ id: 4 }],
      shopContacts: [{ ...contact, position: '店长' }, { id: 2 }],
      shopPropertys: [
        { id: 70, propertyId: 91, propertyValueCode: false, propertyValueName: false, shopId: 11 },
        { id: 0, propertyId: 92, propertyValueCode: '' },
      ],
    },
  ])
})

test('a shop without an operating status can be saved, though the field is marked as required', async () => {
  await open('?id=11', { 'ShopManagement/Get': { ...stored, operatingStatus: 0 } })
  expect(page.find('营业状态').closest('.cell')!.textContent).toContain('*')
  await page.type('职务', '店长')
  await page.tap('保存')
  expect(sent('Update')).toHaveLength(1)
})

test('saving a phone number keeps unknown properties, and a title never moves to another person', async () => {
  const share = { id: 71, propertyId: 55, propertyValueCode: 'MCH1', propertyValueName: 'MCH1' }
  const shared = { ...stored, shopPropertys: [...stored.shopPropertys, share] }
  await open('?id=11')
  page.replies['ShopManagement/Get'] = shared
  await page.type('店铺电话', '0571')
  await page.tap('保存')
  expect(sent('Update')).toMatchObject([{ phone: '0571', shopPropertys: [{ id: 70 }, { id: 0 }, share] }])

  // A colleague removes 李敏 while a new title for 李敏 is typed.
  await page.type('职务', '店长')
  page.replies['ShopManagement/Get'] = { ...shared, shopContacts: [stored.shopContacts[1]] }
  await page.tap('保存')
  await vi.waitFor(() => expect(page.text()).toContain('姓名：您填写 李敏，现在是 王强'))
  // "Back" chooses neither version, so nothing is saved.
  await page.stack.back()
  expect(sent('Update')).toHaveLength(1)
  await page.tap('保存')
  await page.tap('用我填写的')
  await vi.waitFor(() =>
    expect(sent('Update')[1]).toMatchObject({
      shopContacts: [{ id: 0, contactPerson: '李敏', position: '店长' }, stored.shopContacts[1]],
    }),
  )
})

test.each([
  ['编码', 'A b-1_#店', 'Ab-1_'],
  ['面积（㎡）', '1234567.891', '123456.89'],
  // The point is removed when the field loses the focus.
  ['员工人数', '12.5', '12.'],
])('in the field %s, %j becomes %j', async (label, typed, kept) => {
  await open()
  await page.type(label, typed)
  expect(valueOf(label)).toBe(kept)
})

test.each([
  ['the network goes', noConnection()],
  ['the answer names no shop', null],
])('when %s while a new shop is saved, the typed text stays and no second shop appears', async (_case, answer) => {
  await open()
  await page.tap('保存')
  await page.type('编码', 'XX')
  await page.type('名称', '西溪店')
  await page.type('姓名', '许倩')
  await page.tap('对应仓库', '人民路店仓', '业务地区', '浙江省')
  page.replies['ShopManagement/Create'] = answer
  await page.tap('保存')
  await vi.waitFor(() => expect(page.text()).toContain('资料可能已经保存'))
  expect(sent('Create')).toMatchObject([
    {
      shopCode: 'XX',
      shopFullname: '西溪店',
      stockId: 21,
      opAreaId: 11,
      status: 0,
      operatingStatus: 0,
      sellingAreaSize: 0,
      shopContacts: [{ contactPerson: '许倩', groupId: 1 }],
    },
  ])
  expect(valueOf('名称')).toBe('西溪店')
  page.replies['ShopManagement/GetAllShops'] = { items: [{ id: 11, shopCode: 'XX' }] }
  await page.tap('保存')
  expect(sent('Create')).toHaveLength(1)
  expect(sent('Update')).toMatchObject([{ id: 11 }])
})
