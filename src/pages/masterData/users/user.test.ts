import { afterEach, expect, test } from 'vitest'
import { largeValues } from '@/platform/largeValues'
import { noConnection, openPage, type Replies } from '#test/openPage'
import './UserPage.vue'

const stored = {
  id: 7,
  userCode: 'hejing',
  displayName: '何静',
  password: 'AQAAAAIAAYag',
  ouId: 3,
  ouName: '示范零售',
  status: 1,
  userType: 1,
  applyscope: [2, 7],
  employeeId: 1014,
  employeeCode: 'E1014',
  employeeName: '何静',
  roleCodes: ['manager'],
  phoneNumber: '13900131014',
  moblieAreaCode: '1',
  isMaster: true,
  domainName: 'demo.com',
}
const usual: Replies = {
  'BasCountryCodeList/GetAll': [{ codeValue: '86', countryAndCodeValue: '中国大陆 +86', regexp: '^1[3-9]\\d{9}$' }],
  'Role/GetAll': {
    items: [
      { id: 3, roleCode: 'manager', displayName: '店长' },
      { id: 2, roleCode: 'area', displayName: '区域经理' },
    ],
    totalCount: 2,
  },
  'User/Get': stored,
  'User/GetAll': { items: [] },
  'User/Update': { id: 7 },
  'User/Create': { id: 7 },
  'ContactCustomerManagement/GetCustomerPage': {
    items: [{ id: 501, contactCode: 'KH501', contactName: '晨光服饰商行' }],
    totalCount: 1,
  },
  'EmployeeManagement/GetListForSelect': {
    items: [{ id: 1012, employeeCode: 'E1012', employeeName: '孙悦' }],
    totalCount: 1,
  },
}
let page: Awaited<ReturnType<typeof openPage>>
const open = async (query = '?id=7', replies: Replies = {}) =>
  (page = await openPage(`pages/BasicData/BasicMoudle/UserData/userDataDetail${query}`, {
    replies: { ...usual, ...replies },
  }))
const updated = () => page.sent('User/Update')
const faults = () => [...document.querySelectorAll('.row-fault')].map((fault) => fault.textContent)
afterEach(() => page.close())

test('a stored password is never sent back, and a new one is sent only if it was typed twice', async () => {
  await open()
  expect(page.text()).toContain('店长')
  await page.type('用户名称', '何静静')
  await page.tap('保存')
  await page.type('密码', 'Sommer26')
  await page.type('确认密码', 'Sommer')
  await page.tap('保存')
  expect(faults()).toEqual(['两次输入的密码不一致'])
  await page.type('确认密码', 'Sommer26')
  await page.tap('保存')
  const [plain, withPassword] = updated() as Record<string, unknown>[]
  // A country that is not offered stays as it is.
  expect(plain).toMatchObject({
    displayName: '何静静',
    updatePassWord: false,
    roleCodes: ['manager'],
    applyscope: [2, 7],
    moblieAreaCode: '1',
    isMaster: true,
  })
  expect(JSON.stringify(plain)).not.toMatch(/"(end)?[pP]assword"/)
  expect(withPassword).toMatchObject({ password: 'Sommer26', endPassword: 'Sommer26', updatePassWord: true })
})

test('a role that a colleague has taken from a user stays gone when another role is added', async () => {
  const two = { ...stored, roleCodes: ['manager', 'cashier'] }
  await open('?id=7', { 'User/Get': two })
  await page.tap('关联角色', '区域经理', '保存（3）')
  page.replies['User/Get'] = { ...two, roleCodes: ['manager'] }
  await page.tap('保存')
  expect(updated()).toMatchObject([{ roleCodes: ['manager', 'area'] }])
})

test.each([undefined, null])(
  'a user’s roles stay as they are if the service leaves them out (%s)',
  async (roleCodes) => {
    await open('?id=7', { 'User/Get': { ...stored, roleCodes } })
    expect(page.text()).toContain('未知，重新选择会替换现有角色')
    await page.type('用户名称', '何静静')
    await page.tap('保存', '关联角色', '区域经理', '保存（1）', '保存')
    expect(updated().map((body) => body.roleCodes)).toEqual([undefined, ['area']])
  },
)

test('a user who becomes a customer loses the employee, and each identity asks for the records it needs', async () => {
  await open()
  await page.tap('身份类型', '客户', '保存')
  expect(faults()).toEqual(['身份类型为(客户)时所属客户必选', '身份类型为(客户)时,终端类型(客户)必选'])
  await page.tap('身份类型', '员工+客户', '保存')
  expect(faults()).toEqual(['身份类型为(员工+客户)时,员工必选', '身份类型为(员工+客户)时所属客户必选'])
  await page.tap('身份类型', '员工', '保存')
  expect(faults()).toEqual(['终端类型为(店铺,APP)时,员工资料不能为空'])
  // With a third terminal, the user needs no employee.
  await page.tap('BI', '保存')
  expect(updated()).toMatchObject([{ userType: 1, applyscope: [2, 7, 8], employeeId: '', contactId: 0 }])
})

test.each([
  ['员工', { employeeId: 1014, contactId: 0 }],
  ['客户', { employeeId: '', contactId: 501 }],
])('a user who was employee and customer, and becomes only %s, keeps that record', async (identity, left) => {
  await open('?id=7', {
    'User/Get': { ...stored, userType: 5, applyscope: [6, 7], contactId: 501, contact_name: '晨光' },
  })
  await page.tap('身份类型', identity, '保存')
  expect(updated()).toMatchObject([{ employeeCode: identity === '员工' ? 'E1014' : '', ...left }])
})

test('the device never stores a password, even if nobody knows whether its user was created', async () => {
  await open('', { 'User/Create': noConnection() })
  for (const field of ['用户编码', '用户名称']) await page.type(field, 'chenguang')
  for (const field of ['密码', '确认密码']) await page.type(field, 'Sommer26')
  await page.tap('保存')
  expect(page.sent('User/Create')).toMatchObject([{ password: 'Sommer26' }])
  expect(page.text()).toContain('资料可能已经保存')
  window.dispatchEvent(new Event('pagehide'))
  const kept = largeValues.keys().map((name) => largeValues.getItem(name))
  expect(kept.join()).toContain('chenguang')
  expect(kept.join()).not.toContain('Sommer26')
})

test('a new user gets the identity’s terminal and five years, and is in the title once saved', async () => {
  await open('')
  for (const [field, value] of [
    ['用户编码', 'chenguang'],
    ['用户名称', '晨光'],
    ['密码', 'Sommer26'],
    ['确认密码', 'Sommer26'],
  ])
    await page.type(field, value)
  await page.tap('身份类型', '客户')
  await page.tap('客户请选择', '晨光服饰商行')
  expect(page.sent('ContactCustomerManagement/GetCustomerPage')).toMatchObject([{ contactWorkPropertyId: -1 }])
  await page.tap('关联角色', '区域经理', '保存（1）')
  expect(page.text()).not.toContain('用户资料 ·')
  await page.tap('保存')
  const [user] = page.sent('User/Create') as { effectiveEnd: string }[]
  expect(user).toMatchObject({
    id: 0,
    ouId: 3,
    userType: 2,
    contactId: 501,
    contact_code: 'KH501',
    contact_name: '晨光服饰商行',
    applyscope: [6],
    roleCodes: ['area'],
    updatePassWord: true,
  })
  expect(new Date(user.effectiveEnd)).toEqual(new Date(new Date().getFullYear() + 5, 11, 31))
  // The title keeps the saved name while another one is typed.
  await page.type('用户名称', '王芳')
  page.find('用户资料 · 何静')
})
