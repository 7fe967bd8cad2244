import { afterEach, expect, test } from 'vitest'
import { nextTick } from 'vue'
import { openPage, refused, type Replies } from '#test/openPage'
import './StaffPage.vue'

const types = [
  { id: 31, employeeId: 7, employeeTypeid: 3, employeeTypeidTValue: '收银员' },
  { id: 32, employeeId: 7, employeeTypeid: 8, employeeTypeidTValue: '营业员' },
]
const stored = {
  id: 7,
  employeeCode: 'E7',
  employeeName: '何静',
  ouId: 3,
  ouName: '示范零售',
  deptId: 601,
  deptName: '运营部',
  mobile: '',
  moblieAreaCode: '',
  birthday: '3000-12-31T00:00:00Z',
  status: 1,
  enableStatus: 1,
  empNo: 'kept',
  employeeTypes: types,
  employeeShops: [
    { id: 41, employeeId: 7, employeeTypeId: 3, ouId: 3, shopId: 12, shopId_ShopName: '解放路店', isDefault: false },
  ],
  employeeStocks: [
    { id: 51, employeeId: 7, ouId: 3, stockId: 22, stockId_StockName: '解放路店仓', isDefault: true },
    { id: 52, employeeId: 7, ouId: 3, stockId: 20, stockId_StockName: '中心仓', isDefault: false },
  ],
}
const usual: Replies = {
  'BasCountryCodeList/GetAll': [
    { codeValue: '86', countryAndCodeValue: '中国大陆 +86', regexp: '^1[3-9]\\d{9}$' },
    { codeValue: '44', countryAndCodeValue: '英国 +44', regexp: '' },
  ],
  'BasCodeRuleManagement/IsExistsBasCode': false,
  'EmployeeManagement/Get': stored,
  'EmployeeManagement/Update': { id: 7 },
  'DataDictionary/GetDictItem': [
    { itemValue: 3, itemName: '收银员' },
    { itemValue: 8, itemName: '营业员' },
    { itemValue: 1, itemName: '店长' },
  ],
  'ShopManagement/GetAllForSelect': { items: [{ id: 12, shopName: '解放路店', shopCode: 'S12' }], totalCount: 1 },
  'StockManagement/GetAllForSelect': {
    items: [
      { id: 20, stockName: '中心仓' },
      { id: 21, stockName: '湖滨店仓' },
      { id: 22, stockName: '解放路店仓' },
    ],
    totalCount: 3,
  },
}
let page: Awaited<ReturnType<typeof openPage>>
const open = async (query = '?id=7', replies: Replies = {}) =>
  (page = await openPage(`pages/BasicData/BasicMoudle/StaffData/staffDataDetail${query}`, {
    replies: { ...usual, ...replies },
  }))
const updated = () => page.sent('EmployeeManagement/Update')
const faults = () => [...document.querySelectorAll('.row-fault')].map((fault) => fault.textContent)
afterEach(() => page.close())

test('an employee can be cashier and sales clerk in one shop, and needs at least one type there', async () => {
  await open()
  const [cashier, clerk] = document.querySelectorAll<HTMLElement>('.place-work button')
  cashier.click()
  await nextTick()
  await page.tap('保存')
  expect(faults()).toEqual(['所属店铺请选择职员类型'])
  cashier.click()
  await nextTick()
  clerk.click()
  await nextTick()
  await page.tap('保存')
  expect(updated()).toMatchObject([
    {
      empNo: 'kept',
      employeeShops: [
        { id: 41, employeeTypeId: 3 },
        { id: 0, shopId: 12, employeeTypeId: 8, ouId: 3, employeeId: 7 },
      ],
    },
  ])
})

test('employee types keep their ids, and a type that is in use at a shop can’t be removed', async () => {
  await open()
  await page.tap('收银员,营业员', '收银员', '营业员', '店长', '保存（1）')
  expect(page.text()).toContain('收银员正用于所属店铺，请先在那里改')
  await page.tap('保存')
  const [{ employeeTypes }] = updated() as [typeof stored]
  expect(employeeTypes.map(({ id, employeeTypeid }) => [id, employeeTypeid])).toEqual([
    [31, 3],
    [0, 1],
  ])
})

test.each([
  [
    'the usual one stays',
    ['湖滨店仓', '保存（3）'],
    [
      [52, 20, false],
      [0, 21, false],
      [51, 22, true],
    ],
  ],
  ['without it there is none', ['解放路店仓', '保存（1）'], [[52, 20, false]]],
])('a new choice of warehouses has the right default one: %s', async (_what, taps, expected) => {
  await open()
  await page.tap('新增 所属仓库', ...taps, '保存')
  const [{ employeeStocks }] = updated() as [typeof stored]
  expect(
    employeeStocks
      .map(({ id, stockId, isDefault }) => [id, stockId, isDefault])
      .sort(([, one], [, other]) => Number(one) - Number(other)),
  ).toEqual(expected)
})

test('a phone number must fit its country, unless nobody knows the country’s format', async () => {
  await open()
  await page.type('手机号', '07911')
  await page.tap('保存')
  expect(faults()).toEqual(['请输入合法的手机号码'])
  await page.tap('国家/地区', '英国 +44', '保存')
  expect(updated()).toMatchObject([{ mobile: '07911', moblieAreaCode: '44', birthday: '' }])
})

test('an employee needs no code if a rule creates it, but does if the rule can’t be loaded', async () => {
  await open('', { 'BasCodeRuleManagement/IsExistsBasCode': refused('服务忙') })
  await page.type('名称', '许倩')
  await page.tap('保存')
  expect(faults()).toEqual(['职员编码必填！', '业务组织必填！', '部门必填！', '职员类型必选！'])
  page.close()
  await open('', { 'BasCodeRuleManagement/IsExistsBasCode': true })
  await page.type('名称', '许倩')
  await page.tap('保存')
  expect(faults()).toHaveLength(3)
})
