import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settings } from '@/api'
import { noConnection, openPage, plain, refused, type Replies } from '#test/openPage'
import { inOrder, type Account } from './accounts'
// Loaded before the first test's time limit starts.
import './CustomerPage.vue'

const account = (contactCode: string, status = 1) =>
  ({ customerId: 501, contactCode, contactName: `客户${contactCode}`, phone: '13600136501', status }) as Account
const found = (data: unknown, message = '') => plain({ code: 200, message, data })
const address = {
  id: 7,
  contactPerson: '陈晨',
  phone: '13600136501',
  completeAddress: '中山东路 88 号',
  defaultAddress: false,
}
const replies: Replies = {
  'find/userContacts': found({
    userCustomerDtos: [
      { ...account('A'), addressesOfCustomer: [address], defaultCustomer: true },
      account('C', 0),
      account('B'),
    ],
  }),
  'ModuleManagement/GetButtonPermission': { Edit: true, Delete: true },
  'phone/code': found(null, '发送成功'),
  'receive/address': found(null, '已设为默认'),
}
let page: Awaited<ReturnType<typeof openPage>>
const open = async (more: Replies = {}) => {
  page = await openPage('pages/Buyer/wholesaleAccount/wholesaleAccount', { replies: { ...replies, ...more } })
  await page.tap('客户A')
}
beforeEach(() => void (settings.chainGateway = 'https://chain.test'))
afterEach(() => page?.close())

test('accounts in use come first', () => {
  expect(inOrder([account('A'), account('C', 0), account('B')]).map(({ contactCode }) => contactCode)).toEqual([
    'B',
    'A',
    'C',
  ])
})

test('a change to a wholesale account is sent only with the code that the customer has received', async () => {
  await open()
  await page.tap('设为默认地址', '下一步')
  expect(page.text()).toContain('请输入验证码')
  await page.tap('发送验证码')
  const [asked] = page.requests.filter(({ name }) => name === 'phone/code')
  expect(asked).toMatchObject({
    fields: { phone: '13600136501', verifyInterface: 'DEFAULT_REC', customerIds: [501] },
    headers: { customerId: '501' },
  })
  expect(asked.url.href).toContain('https://chain.test/uat/extend/basicdata/')
  expect(page.text()).toContain('60秒后重试')
  await page.type('验证码', '1111')
  page.replies['phone/code'] = plain({ code: 400, message: '验证码错误' })
  await page.tap('下一步')
  expect(page.text()).toContain('验证码错误')
  expect(page.sent('receive/address')).toEqual([])

  page.replies['phone/code'] = found(null)
  await page.type('验证码', '1234')
  await page.tap('下一步')
  await vi.waitFor(() => expect(page.sent('receive/address')).toHaveLength(1))
  expect(page.requests.find(({ name }) => name === 'receive/address')).toMatchObject({
    fields: {
      contactId: 501,
      id: 7,
      defaultAddress: true,
      messagecode: '1234',
      customerIds: [501],
      verifyInterface: 'DEFAULT_REC',
    },
    headers: { messagecode: '1234' },
  })
})

test('after a change without an answer the account is loaded again, and nothing is sent twice', async () => {
  await open({ 'receive/address': noConnection() })
  await page.tap('设为默认地址')
  await page.type('验证码', '1234')
  const before = page.sent('find/userContacts').length
  await page.tap('下一步')
  await vi.waitFor(() => page.find('没有收到结果，修改可能已经完成。现在显示的是最新资料，请核对后再操作。'))
  expect([page.sent('find/userContacts').length, page.sent('receive/address').length]).toEqual([before + 1, 1])
  await page.tap('确定')
})

test('the default customer can’t be switched off, and a refusal is shown in the gateway’s words', async () => {
  await open()
  await page.tap('默认客户')
  expect(page.text()).toContain('该客户目前为系统默认客户')
  expect(document.querySelector<HTMLInputElement>('[role=switch]')?.checked).toBe(true)
  page.close()
  await open({
    'myself/userContacts': refused('', 400),
    'receive/address': plain({ code: 200, data: { isError: true, message: '客户已停用' } }),
  })
  await page.tap('设为默认地址')
  await page.type('验证码', '1234')
  await page.tap('下一步')
  await vi.waitFor(() => expect(page.text()).toContain('客户已停用'))
})
