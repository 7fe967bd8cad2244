/*
 * Drives the login page with typed input and faked replies, then checks the requests sent, the
 * page reached and what storage holds. The cases run from password sign-in and its failures
 * through the shop's phone code to remembered users and sign-in above open work. `open` starts at
 * the login page without a user, while tests about open work start at the home page. Each test
 * puts its page into `page`, which is closed afterwards.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settings } from '@/api'
import { storage } from '@/platform'
import { customerUser, noConnection, officeUser, openPage, plain, storeUser, type Replies } from '#test/openPage'

const lookup = 'GloTenantEnvironment/GetEnvironmentConfigurationByLoginDomainName'
const tenant = { loginDomainName: 'https://login.demo', gatewayDomainName: 'https://erp.demo', ossPublicAddress: 'https://p.demo' }
const replies = (): Replies => ({
  [lookup]: [tenant],
  'connect/token': plain({ access_token: 'T1', refresh_token: 'R1', expires_in: 3600 }),
  'OuManagement/GetWithCurrentUser': officeUser,
})
/**
 * Replies are merged by name, so a test gives only those it changes. Storage is replaced as a
 * whole, so a test with its own must bring `isPolicy` again, or submitting would stop at the
 * policy question.
 */
const open = (options: Parameters<typeof openPage>[1] = {}) =>
  openPage('pages/login/login', { user: null, storage: { isPolicy: true }, ...options, replies: { ...replies(), ...options.replies } })

let page: Awaited<ReturnType<typeof openPage>>
const atHome = () => vi.waitFor(() => expect(page.stack.top?.route).toBe('pages/home/home'), 5000)
beforeEach(() => void (settings.chainGateway = 'https://chain.test'))
afterEach(() => page.close())

/**
 * The space at the end of the password shows that it is sent as typed, while a name is trimmed.
 */
async function signIn(username: string, password = 'secret ') {
  await page.type('手机号/授权账号', username)
  await page.type('密码', password)
  page.find('登录').closest('form')!.dispatchEvent(new Event('submit', { cancelable: true }))
  // Leaves the faked replies time to pass through the sign-in; there is no single event to wait
  // for, as some cases end in a message.
  await new Promise((resolve) => setTimeout(resolve, 20))
}

test('an account finds its tenant, gets a token and opens the launcher', async () => {
  page = await open()
  await signIn('li@demo.com')
  // The group `demo` comes from the account itself, as nothing is stored about one.
  expect(page.sent(lookup)).toEqual([{ groupLoginDomainName: 'demo' }])
  expect(page.sent('connect/token')).toEqual([
    { client_id: 'app', grant_type: 'password', isApp: 'true', type: '', username: 'li@demo.com', password: 'secret ' },
  ])
  await atHome()
  expect([storage.get('aliToken'), storage.get('platformType'), storage.get('apiUrl')?.baseIP]).toEqual(['Bearer T1', 1, 'https://erp.demo'])
  // The device keeps no password, in whatever form.
  expect(JSON.stringify({ ...localStorage })).not.toContain('secret')
})

// Each row spoils one reply and names the message it must lead to. The missing token at the end
// proves that no session was begun.
test.each([
  ['an unknown group', { [lookup]: [] }, '请输入正确的账号'],
  ['a refused password', { 'connect/token': plain({ error: 'invalid_grant', error_description: '用户名或密码错误' }, 400) }, '用户名或密码错误'],
  ['a gateway that is down', { [lookup]: noConnection() }, '网络连接异常！'],
  ['a sign-in host that is down', { 'connect/token': noConnection() }, '登录服务器没有应答'],
  ['a user without a record', { 'OuManagement/GetWithCurrentUser': null }, '获取用户信息失败！'],
  ['an insecure sign-in host', { [lookup]: [{ ...tenant, loginDomainName: 'http://login.demo' }] }, '集团登录地址不安全'],
])('%s is named, and what was typed stays', async (_case, changed, message) => {
  page = await open({ replies: changed })
  await signIn('li@demo.com')
  expect(page.text()).toContain(message)
  expect((page.find('手机号/授权账号') as HTMLInputElement).value).toBe('li@demo.com')
  expect(storage.get('token')).toBeUndefined()
})

test('a shop that wants a phone code lets nobody in before it has one', async () => {
  page = await open({
    replies: {
      'OuManagement/GetWithCurrentUser': storeUser,
      'ShopLoginConfig/CheckShopLogin': { allowLogin: false, mobile: '13800138002' },
      'ShopLoginConfig/ValidateCodeByKey': true,
    },
  })
  await signIn('li@demo.com')
  // The token has been granted by now, but it is stored only when the session begins, after the
  // code is accepted.
  expect(storage.get('token')).toBeUndefined()
  await page.type('验证码', '1234')
  page.find('确定').closest('form')!.dispatchEvent(new Event('submit', { cancelable: true }))
  await atHome()
  expect(page.sent('ShopLoginConfig/ValidateCodeByKey')).toEqual([{ phoneNum: '13800138002', code: '1234' }])
  expect(storage.get('token')).toBe('T1')
})

/**
 * A device with an old token T0 and the refresh token R0; the faked token reply answers with T1,
 * so a test can tell which one is in use.
 */
const remembered = { isPolicy: true, ssh: true, userTokenInfo: { username: 'li@demo.com' }, Token_FRESH_FLAG: 'R0', token: 'T0', USER_LOGOUT: false }
/**
 * Gives the day so many times 24 hours ago as year, month and day, with two digits for the last
 * two.
 */
const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toLocaleDateString('zh-CN', { year: 'numeric', month: '2-digit', day: '2-digit' })

test('a remembered user comes in without typing, for less than seven days', async () => {
  // Six days is still within the limit and seven is past it, so the two halves stand on either
  // side of the boundary.
  page = await open({ storage: { ...remembered, sshInfo: { username: 'li@demo.com', valid: daysAgo(6) } } })
  await atHome()
  expect(page.sent('connect/token')).toMatchObject([{ grant_type: 'refresh_token', refresh_token: 'R0', username: 'li@demo.com' }])
  // Closed by hand, since `afterEach` closes only the page opened last.
  page.close()

  page = await open({ storage: { ...remembered, sshInfo: { username: 'li@demo.com', valid: daysAgo(7) } } })
  expect(page.sent('connect/token')).toEqual([])
  expect(storage.get('ssh')).toBe(false)
})

test('another user ends the first one’s unsaved work only when told to', async () => {
  page = await openPage('pages/home/home', { storage: { isPolicy: true }, replies: { ...replies(), 'OuManagement/GetWithCurrentUser': customerUser } })
  const work = page.stack.top!
  let leaves = false
  // The guard reads `leaves` when it is asked, so the same page can refuse the first sign-in and
  // agree to the second.
  work.leaveGuards.add(() => leaves)
  await page.stack.open('pages/login/login?resume=1')
  await signIn('chen@demo.com')
  expect(page.stack.pages[0]).toBe(work)
  // T is the token of the session that was open from the start: a refused sign-in must leave both
  // user and token alone.
  expect([storage.get('token'), storage.get('userId')]).toEqual(['T', officeUser.userId])
  leaves = true
  await signIn('chen@demo.com')
  await vi.waitFor(() => expect(storage.get('userId')).toBe(customerUser.userId))
})

test('a device that wakes up asks nothing with the token that has run out', async () => {
  // The token ran out one second ago, so it has to be renewed before the first request of the home
  // page.
  page = await openPage('pages/home/home', { storage: { ...remembered, TOKEN_FRESHTIME: Date.now() - 1000 }, replies: replies() })
  await vi.waitFor(() => expect(page.sent('ModuleManagement/GetModulesTree')).toHaveLength(1))
  // The token request itself is left out. The set folds equal headers into one, so a single
  // request with T0 would show up as a second member.
  const tokens = page.requests.filter(({ name }) => name !== 'connect/token').map(({ headers }) => headers.Authorization)
  expect(new Set(tokens)).toEqual(new Set(['Bearer T1']))
  // One renewal has to serve all the requests that were waiting for it.
  expect(page.sent('connect/token')).toHaveLength(1)
})

test('after a 401 the same user is back at the work as it was', async () => {
  page = await openPage('pages/home/home', { storage: remembered, replies: replies() })
  const work = page.stack.top
  await page.stack.open('pages/login/login?resume=1')
  // Nothing is typed: with `resume=1` the login page uses the stored refresh token and closes
  // itself.
  await new Promise((resolve) => setTimeout(resolve, 30))
  // `toBe` compares identity, so a home page opened anew would fail even if it looked the same.
  expect(page.stack.top).toBe(work)
  expect(storage.get('token')).toBe('T1')
})
