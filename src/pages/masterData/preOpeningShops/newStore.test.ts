import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settings } from '@/api'
import { device } from '@/platform'
import { openPage, plain, type Replies, type Sent } from '#test/openPage'
// Imported here, outside the first test's time limit.
import './StoreList.vue'
import './StorePage.vue'

const yes = (data: unknown = null) => plain({ code: 200, message: '', data })
const store = {
  id: 7,
  billCode: 'YK7',
  status: 0,
  ouId: 3,
  ouName: '示范零售',
  preShopName: '文三路店',
  preShopFullName: '示范零售文三路店',
  preShopWorkPropertyId: 0,
  preShopWorkPropertyName: '自营',
  adAreaId: 330106,
  adAreaName: '浙江省杭州市西湖区',
  preShopAddress: '文三路 259 号',
  sellingAreaSize: 160,
  preOpeningDate: '2027-03-01T00:00:00.000Z',
  manager: '王强',
  mobile: '13800138003',
  opAreaId: 11,
  opAreaName: '浙江省',
  customerSupplierId: 61,
  customer: null,
}
const contract = { id: 1, fileName: '合同.pdf', fileUrl: 'files/1/合同.pdf', attachmentType: 1, remark: '' }
const replies: Replies = {
  'ModuleManagement/GetButtonPermission': { Create: true, Update: true, Delete: true, Send: true },
  'shop/getDetail': yes({
    preShopInfoVo: store,
    properties: [
      { propertyValueCode: 'FoodBusinessLicensenumber', propertyValueName: 'JY1' },
      { propertyValueCode: 'Parking', propertyValueName: '12' },
    ],
    attachments: [contract, { ...contract, id: 2, fileName: '平面图.png', fileUrl: 'files/2/a.png' }],
  }),
  'modify/7': yes({ id: 7 }),
  'aud/delete': yes(),
  'aud/send': yes(),
  'shop/query': yes({ data: [] }),
  'ContactCustomerManagement/GetCustomerPage': ({ fields }: Sent) => ({
    items:
      String(fields.ouId) === '3' && fields.contactWorkPropertyId === -1 ? [{ id: 61, contactName: '晨光商行' }] : [],
  }),
  'OuManagement/GetTreeWithOuType': [{ id: 4, ouName: '华东' }],
  'ShopManagement/GetAllForSelect': { items: [{ shopName: '滨江店' }, { shopName: '滨江店' }] },
}
const folder = 'pages/BasicData/BasicMoudle/goodsData/preOpeningStore'
let page: Awaited<ReturnType<typeof openPage>>
const open = async (address: string) => (page = await openPage(`${folder}/${address}`, { replies }))
beforeEach(() => {
  settings.chainGateway = 'https://chain.test'
  device.isPad = false
})
afterEach(() => page.close())

test('a new store’s papers are edited like other fields, and the rest is saved unchanged', async () => {
  await open('editStore?id=7')
  await page.tap('平面图.png', '删除')
  await page.tap('删除')
  expect(page.sent('modify/7')).toEqual([])
  await page.type('法人身份证号', '33010619800230123x')
  await page.type('营业面积', '180')
  await page.tap('保存')
  await vi.waitFor(() => expect(page.sent('modify/7')).toHaveLength(1))
  expect(page.sent('modify/7')[0]).toMatchObject({
    PreOpeningShopAddHeader: true,
    attachments: [contract],
    preShopInfoVo: {
      preShopName: '文三路店',
      preShopWorkPropertyId: 0,
      sellingAreaSize: 180,
      customer: '晨光商行',
      preOpeningDate: '2027-03-01T00:00:00.000Z',
    },
    properties: [
      { propertyValueCode: 'LegalpersonIDnumber', propertyValueName: '33010619800230123x' },
      { propertyValueCode: 'FoodBusinessLicensenumber', propertyValueName: 'JY1' },
      { propertyValueCode: 'Parking', propertyValueName: '12' },
    ],
  })
  expect(page.sent('modify/7')[0].preShopInfoVo).not.toHaveProperty('Parking')
})

test('choosing another organisation for a new store clears the customer', async () => {
  await open('editStore?id=7')
  expect(page.text()).toContain('晨光商行')
  await page.tap('组织', '华东')
  expect(page.text()).not.toContain('晨光商行')
})

test.each([
  ['营业面积', '12.5', '请输入正整数'],
  ['营业面积', '', '请填写店铺营业面积'],
  ['法人手机号', '12800138000', '请输入正确的手机号'],
  ['法人身份证号', '330106210102301234', '请输入正确的身份证号'],
])('the field %s with the value "%s" shows its fault, and nothing is sent', async (field, value, fault) => {
  await open('editStore?id=7')
  await page.type(field, value)
  await page.tap('保存')
  expect(page.text()).toContain(fault)
  expect(page.sent('modify/7')).toEqual([])
})

test('sending a new store for review asks first if a colleague has changed it meanwhile', async () => {
  await open('editStore?id=7')
  page.replies['shop/getDetail'] = yes({
    preShopInfoVo: { ...store, preShopAddress: '文二路 3 号' },
    properties: [{ propertyValueCode: 'FoodBusinessLicensenumber', propertyValueName: 'JY1' }],
    attachments: [contract],
  })
  await page.type('负责人', '李敏')
  await page.tap('送审')
  await vi.waitFor(() => expect(page.text()).toContain('店铺地址 文三路 259 号 → 文二路 3 号'))
  expect([page.text().includes('申请附件 已修改'), page.text().includes('负责人 王强')]).toEqual([true, false])
  await page.tap('先看一看')
  expect(page.sent('aud/send')).toEqual([])
  await page.tap('送审')
  await vi.waitFor(() => expect(page.sent('aud/send')).toHaveLength(1))
})

test('a name that another store has is reported, and doesn’t change the new store’s full name', async () => {
  await open('editStore?id=7')
  await page.type('店铺名称', '滨江店')
  await vi.waitFor(() => expect(page.text()).toContain('店铺名称重复'))
  expect(document.querySelector<HTMLInputElement>('[aria-label="店铺全称"]')?.value).toBe('示范零售文三路店')
})

test('the list of new stores sends its whole query, and a read-only store has no buttons', async () => {
  await open('index')
  expect(page.sent('shop/query')[0]).toEqual({
    ouIds: [3],
    startTime: expect.any(String),
    endTime: expect.any(String),
    adAreaIds: [],
    opAreaIds: [],
    basShopIds: [],
    preShopIds: [],
    statuses: [],
    creatorIds: [],
    checkIds: [],
    businessStatuses: [0],
    pageRequest: { page: 1, size: 10 },
    PreOpeningShopAddHeader: true,
  })
  page.close()
  await open('reviewStore?id=7')
  expect(page.text()).not.toMatch(/保存|更多|请上传附件/)
})

test.each([
  ['can be corrected while it is with the shop', 0, true],
  ['is only read once it was sent', 1, false],
])('a store whose row has no status %s', async (_case, status, isOpen) => {
  page = await openPage(`${folder}/index`, {
    replies: {
      ...replies,
      'shop/query': yes({ data: [{ id: 7, preShopName: '文三路店', preShopCode: 'YK7' }] }),
      'shop/getDetail': yes({ preShopInfoVo: { ...store, status } }),
    },
  })
  await page.tap('文三路店')
  await vi.waitFor(() => expect(page.text()).toContain('YK7 '))
  expect(page.text().includes('保存')).toBe(isOpen)
})
