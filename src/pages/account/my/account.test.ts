import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { currentShop } from '@/store'
import { noConnection, openPage, plain, refused, storeUser, type Replies } from '#test/openPage'
import { storage } from '#test/storage'
import './PersonPage.vue'

const user = { ...storeUser, employeeCode: 'E1', phoneNumber: '13800138002' }
const shop = { id: 11, name: '人民路店', code: 'S11', type: 0 }
const member = {
  mobile: '13900001001',
  cardcode: 'V1',
  memberName: '李敏',
  svrEmployeeCode: 'E9',
  svrEmployeeName: '林晓',
  svrShopName: '滨江店',
}
const replies: Replies = {
  'OuManagement/GetWithCurrentUser': user,
  'EmployeeManagement/Get': { mobile: '13900001001' },
  'SdPosConfig/GetMemberServerConfig': { reuestUrl: 'https://members.test/pos' },
  'pos/QueryMemberSvr': plain({ code: 0, data: member }),
  'SdCounter/GetRetailCounters': {
    items: [
      { id: 1, counterName: '1 号' },
      { id: 2, counterName: '2 号' },
    ],
  },
  'SdClassProject/GetSdClasss': {
    items: [
      { classCode: 'A', className: '早班' },
      { classCode: 'B', className: '晚班' },
    ],
  },
  'EmployeeManagement/GetAllListForSelect': [],
  'ModuleManagement/GetButtonPermission': { Attachment: true },
  'ShopManagement/GetShopAttachment': [1, 2, 3, 3].map((attachmentType) => ({ attachmentType })),
}
let page: Awaited<ReturnType<typeof openPage>>
async function open(address: string, more: Replies = {}, kept = {}) {
  page = await openPage(`pages/Buyer/${address}`, {
    user,
    replies: { ...replies, ...more },
    storage: { CurrentShop: shop, CurrentShopID: 11, ...kept },
  })
  await page.settle()
}
beforeEach(() => void (currentShop.value = shop))
afterEach(() => {
  page.close()
  currentShop.value = undefined
})

test('for a chosen shop the user sees the till’s defaults, and can choose another counter', async () => {
  await open('person/person', {}, { posLogin: { shifts: 'B', shiftsName: '晚班' } })
  expect(page.text()).toMatch(/1 号.*晚班.*未上传.*专属导购不是您/)
  await page.tap('1 号', '2 号')
  expect(storage.get('CurrentCashier')).toEqual({ id: 2, counterName: '2 号' })
  await page.tap('收银员')
  expect(page.text()).toContain('没有可用收银员')
  page.close()

  currentShop.value = { ...shop, type: undefined }
  await open('person/person')
  expect([page.sent('SdCounter/GetRetailCounters'), page.sent('ShopManagement/GetShopAttachment')]).toEqual([[], []])
})

test('a new phone number needs codes from the old number and the new one, and faults are shown', async () => {
  const codes = {
    'User/SendValidateCode': null,
    'User/ValidateCode': refused('验证码错误'),
    'User/SendValidateCodeByPhone': null,
    'User/UpdatePhoneNumber': refused('手机号已被使用'),
  }
  await open('person/person', codes)
  await page.tap('手机号码', '获取验证码')
  page.find('60s后重新发送').click()
  await page.type('验证码', '0000')
  await page.tap('下一步')
  expect([page.text().includes('验证码错误'), page.sent('User/SendValidateCode')]).toEqual([true, [{ type: '1' }]])
  page.replies['User/ValidateCode'] = null
  await page.tap('下一步')
  await page.type('新手机号', '12345')
  await page.tap('获取验证码')
  expect([page.text().includes('请输入正确的手机号码'), page.sent('User/SendValidateCodeByPhone')]).toEqual([true, []])
  await page.type('新手机号', '13900139000')
  await page.tap('获取验证码')
  await page.type('验证码', '1234')
  await page.tap('确认修改')
  expect(page.text()).toContain('手机号已被使用')
  // Done, though the answer is lost.
  page.replies['User/UpdatePhoneNumber'] = noConnection()
  page.replies['OuManagement/GetWithCurrentUser'] = { ...user, phoneNumber: '13900139000' }
  await page.tap('确认修改')
  expect(page.sent('User/UpdatePhoneNumber').at(-1)).toEqual({ newPhoneNumber: '13900139000', code: '1234' })
  expect(page.text()).toContain('手机号码 13900139000')
})

test.each([
  ['a success', plain({ code: 0 }), '绑定成功'],
  ['a refusal', plain({ code: 1, msg: '会员已注销' }), '绑定失败：会员已注销'],
  ['an empty answer', plain(''), '没有收到结果'],
])('binding the user’s member record shows its result: %s', async (_case, reply, words) => {
  await open('bindingMember/bindingMember', { 'pos/ChangeMemberSvr': reply }, { vipInfo: { mobile: '13900009999' } })
  await page.tap('更改绑定')
  const sent = page.requests.find(({ name }) => name === 'pos/ChangeMemberSvr')!
  expect([sent.url.search, sent.body]).toEqual([
    '?GroupId=1',
    { ouId: 3, groupId: 1, mobile: '13900001001', svrEmployeeCode: 'E1', svrShopCode: 'S11' },
  ])
  expect(page.text()).toContain(words)
  currentShop.value = undefined
  await page.settle()
  expect(page.text()).toMatch(/请先在首页选择店铺.*去首页/)
  expect(page.text()).not.toContain('更改绑定')
})

test('an employee without a mobile number reads at once that no member was found', async () => {
  await open('bindingMember/bindingMember', { 'EmployeeManagement/Get': {} })
  expect(page.text()).toContain('未找到与您手机号码相同的会员')
})

test.each([
  ['saved', null, '修改成功'],
  ['refused', refused('名称已存在'), '名称已存在'],
  ['sent without an answer', noConnection(), '网络连接异常！'],
])('a new user name that is %s shows the right message', async (_case, reply, words) => {
  await open('changeUsername/changeUsername', { 'User/UpdateUserName': reply })
  await page.type('用户名称', '  ')
  await page.tap('确定')
  expect([page.text().includes('请输入用户名称'), page.sent('User/UpdateUserName')]).toEqual([true, []])
  await page.type('用户名称', ' 李敏敏 ')
  await page.tap('确定')
  expect([page.text().includes(words), page.sent('User/UpdateUserName')]).toEqual([true, [{ newUserName: '李敏敏' }]])
})

test.each([
  [['a', 'b', 'c'], '两次输入的新密码不一致', 0],
  [['a', 'a', 'a'], '新密码不能与原密码相同', 0],
  [['a', '', ''], '请输入新密码', 0],
  [['a', 'b', 'b'], '原密码错误', 1],
])('the passwords %j (old, new, repeated) lead to the message "%s"', async ([old, next, again], words, sent) => {
  await open('modifyPass/modifyPass', { 'User/ChangePassword': refused('原密码错误') })
  for (const [field, text] of [
    ['原密码', old],
    ['新密码', next],
    ['再次输入', again],
  ])
    await page.type(field, text)
  page
    .find('原密码')
    .closest('form')!
    .dispatchEvent(new Event('submit', { cancelable: true }))
  await vi.waitFor(() => expect(page.text()).toContain(words))
  expect(page.sent('User/ChangePassword')).toHaveLength(sent)
})

test.each([
  ['23800138002', '请输入有效的手机号', 0],
  ['1380013800', '请输入有效的手机号', 0],
  ['', '填写项不能为空！', 0],
  ['13800138009', '手机号已被使用', 1],
])(
  'the new phone number "%s" leads to the right message, and is sent only if it is valid',
  async (phone, words, sent) => {
    await open('modifyPass/modifyPhone', { 'User/UpdateUserEmployeePhoneNumber': refused('手机号已被使用') })
    await page.type('新手机号', phone)
    await page.tap('确认修改')
    expect([page.text().includes(words), page.sent('User/UpdateUserEmployeePhoneNumber').length]).toEqual([true, sent])
  },
)
