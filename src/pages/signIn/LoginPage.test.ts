import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { events, storage as platformStorage } from '@/platform'
import { call, loadSettings, session, settings } from '@/api'
import {
  customerUser,
  noConnection,
  officeUser,
  openPage,
  plain,
  storeUser,
  type Replies,
  type Sent,
} from '#test/openPage'
import { storage } from '#test/storage'
import '@/start'
import './LoginPage.vue'

const lookup = 'GloTenantEnvironment/GetEnvironmentConfigurationByLoginDomainName'
const tenant = {
  loginDomainName: 'https://login.demo',
  gatewayDomainName: 'https://erp.demo',
  ossPublicAddress: 'https://p.demo',
}
const replies = (): Replies => ({
  [lookup]: [tenant],
  'connect/token': plain({ access_token: 'T1', refresh_token: 'R1', expires_in: 3600 }),
  'OuManagement/GetWithCurrentUser': officeUser,
})
const open = (options: Parameters<typeof openPage>[1] = {}) =>
  openPage('pages/login/login', {
    user: null,
    storage: { isPolicy: true },
    ...options,
    replies: { ...replies(), ...options.replies },
  })

let page: Awaited<ReturnType<typeof openPage>>
/** Waits for the home page. When it opens for the first time, it has to be compiled, on a machine that may be busy. */
const atHome = () => vi.waitFor(() => expect(page.stack.top?.route).toBe('pages/home/home'), 20_000)
beforeEach(() => void (settings.chainGateway = 'https://chain.test'))
afterEach(() => {
  page.close()
  vi.useRealTimers()
})

async function submit(button: string) {
  page
    .find(button)
    .closest('form')!
    .dispatchEvent(new Event('submit', { cancelable: true }))
  await new Promise((resolve) => setTimeout(resolve, 20))
}

async function signIn(username: string, password = 'secret ') {
  await page.type('手机号/授权账号', username)
  await page.type('密码', password)
  await submit('登录')
}

async function chooseGroup(code: string, shown = '集团编码') {
  await page.tap(shown)
  await page.type('集团编码，例如 demo.com', code)
  await submit('确定')
}

test('an account finds its tenant, gets a token and opens the launcher', async () => {
  page = await open()
  await signIn('li@demo.com')
  expect(page.sent(lookup)).toEqual([{ groupLoginDomainName: 'demo' }])
  expect(page.sent('connect/token')).toEqual([
    { client_id: 'app', grant_type: 'password', isApp: 'true', type: '', username: 'li@demo.com', password: 'secret ' },
  ])
  await atHome()
  expect([storage.get('aliToken'), storage.get('platformType'), storage.get('apiUrl')?.baseIP]).toEqual([
    'Bearer T1',
    1,
    'https://erp.demo',
  ])
  // The device keeps no password, in whatever form.
  expect(JSON.stringify({ ...localStorage })).not.toContain('secret')
})

test.each([
  ['an unknown group', { [lookup]: [] }, '请输入正确的账号'],
  [
    'a refused password',
    { 'connect/token': plain({ error: 'invalid_grant', error_description: '用户名或密码错误' }, 400) },
    '用户名或密码错误',
  ],
  [
    'a refusal with a good status',
    { 'connect/token': plain({ error: 'invalid_grant', error_description: '账号已停用' }) },
    '账号已停用',
  ],
  ['a gateway that is down', { [lookup]: noConnection() }, '网络连接异常！'],
  ['a sign-in host that is down', { 'connect/token': noConnection() }, '登录服务器没有应答'],
  ['a user without a record', { 'OuManagement/GetWithCurrentUser': null }, '获取用户信息失败！'],
  [
    'an insecure sign-in host',
    { [lookup]: [{ ...tenant, loginDomainName: 'http://login.demo' }] },
    '集团登录地址不安全',
  ],
])('%s is reported on the sign-in form, which keeps what was typed', async (_case, changed, message) => {
  page = await open({ replies: changed })
  await signIn('li@demo.com')
  const atField = () => document.querySelector('.field-fault')?.textContent
  expect(atField()).toContain(message)
  expect((page.find('手机号/授权账号') as HTMLInputElement).value).toBe('li@demo.com')
  expect(storage.get('token')).toBeUndefined()
  await page.type('密码', 'another')
  expect(atField()).toBeUndefined()
})

test("a sign-in sets the back end's language, and switching the form clears the error of the other", async () => {
  const languages = {
    items: [
      { name: 'zh-Hans', displayName: '简体中文' },
      { name: 'en', displayName: 'English' },
    ],
    defaultLanguageName: 'en',
  }
  page = await open({ replies: { 'Language/GetLanguages': languages, 'Language/SetDefaultLanguage': null } })
  await signIn('')
  expect(document.querySelector('.field-fault')).not.toBeNull()
  await page.tap('验证码登录')
  expect(document.querySelector('.field-fault')).toBeNull()
  await page.tap('账号登录')
  await signIn('li@demo.com')
  await atHome()
  await vi.waitFor(() => expect(page.sent('Language/SetDefaultLanguage')).toEqual([{ name: 'zh-Hans' }]))
  languages.defaultLanguageName = 'zh-Hans'
  await page.stack.relaunch('pages/login/login')
  await signIn('li@demo.com')
  await atHome()
  await page.settle()
  expect(page.sent('Language/SetDefaultLanguage')).toHaveLength(1)
})

test('a shop that requires a phone code lets nobody sign in without it', async () => {
  page = await open({
    replies: {
      'OuManagement/GetWithCurrentUser': storeUser,
      'ShopLoginConfig/CheckShopLogin': { allowLogin: false, mobile: '13800138002' },
      'ShopLoginConfig/ValidateCodeByKey': true,
    },
  })
  await signIn('li@demo.com')
  expect(storage.get('token')).toBeUndefined()
  await page.type('验证码', '1234')
  page
    .find('确定')
    .closest('form')!
    .dispatchEvent(new Event('submit', { cancelable: true }))
  await atHome()
  expect(page.sent('ShopLoginConfig/ValidateCodeByKey')).toEqual([{ phoneNum: '13800138002', code: '1234' }])
  expect(storage.get('token')).toBe('T1')
})

test('a sign-in by text message works on its own, and keeps its group and account for the next one', async () => {
  page = await open({ storage: { isPolicy: false, userCode: 'li@other.com' } })
  await chooseGroup('demo.com')
  await page.tap('验证码登录')
  await page.type('手机号', '13800138002')
  await page.type('验证码', '1234')
  await submit('登录')
  await page.tap('同意并登录')
  await atHome()
  expect(page.sent('connect/token')).toMatchObject([{ type: '3', username: '13800138002@demo.com', password: '1234' }])
  expect([storage.get('groupCodeInfo'), storage.get('userCode')]).toEqual(['demo.com', '13800138002@demo.com'])
})

test('a device that began without its settings asks for them again at the next attempt', async () => {
  settings.chainGateway = ''
  page = await open({ replies: { '/settings.json': noConnection() } })
  await loadSettings()
  await signIn('li@demo.com')
  expect(page.text()).toContain('还没有配置网关地址')
  page.replies['/settings.json'] = plain({ chainGateway: 'https://chain.test' })
  await submit('登录')
  await atHome()
})

const remembered = {
  isPolicy: true,
  ssh: true,
  userTokenInfo: { username: 'li@demo.com' },
  Token_FRESH_FLAG: 'R0',
  token: 'T0',
  USER_LOGOUT: false,
}
const daysAgo = (days: number) =>
  new Date(Date.now() - days * 86_400_000).toLocaleDateString('zh-CN', {
    year: 'numeric',
    month: '2-digit',
    day: '2-digit',
  })

test('a remembered user comes in without typing, for less than seven days', async () => {
  page = await open({ storage: { ...remembered, sshInfo: { username: 'li@demo.com', valid: daysAgo(6) } } })
  await atHome()
  expect(page.sent('connect/token')).toMatchObject([
    { grant_type: 'refresh_token', refresh_token: 'R0', username: 'li@demo.com' },
  ])
  page.close()

  page = await open({ storage: { ...remembered, sshInfo: { username: 'li@demo.com', valid: daysAgo(7) } } })
  expect(page.sent('connect/token')).toEqual([])
  expect(storage.get('ssh')).toBe(false)
})

const silence = () => new Promise(() => {})
const slowly = () => new Promise((answer) => setTimeout(answer, 20_000, replies()['connect/token']))
test.each([
  [
    'a relay without its gateway',
    { 'connect/token': plain({ success: false, error: { message: '网关没有应答' } }, 502) },
    'R0',
  ],
  ['a slow sign-in host', { 'connect/token': slowly }, 'R1'],
  ['a silent gateway', { 'OuManagement/GetWithCurrentUser': silence }, 'R1'],
  [
    'a silent shop check',
    { 'OuManagement/GetWithCurrentUser': storeUser, 'ShopLoginConfig/CheckShopLogin': silence },
    'R1',
  ],
])(
  'a remembered user soon reaches the home page despite %s, and stays remembered',
  async (_case, changed, refreshToken) => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    page = await open({
      user: officeUser,
      replies: changed,
      storage: { ...remembered, sshInfo: { username: 'li@demo.com', valid: daysAgo(0) } },
    })
    await vi.advanceTimersByTimeAsync(9000)
    await atHome()
    expect(page.sent(Object.keys(changed).at(-1)!)).not.toEqual([])
    expect(page.text()).not.toContain('[object')
    // A late response is still used.
    Object.assign(page.replies, replies())
    await vi.advanceTimersByTimeAsync(20_000)
    expect(storage.get('Token_FRESH_FLAG')).toBe(refreshToken)
  },
)

test.each([
  ['declined, since work is open', async () => signIn('chen@other.com')],
  [
    'waiting for the shop’s code',
    async () => {
      page.replies['OuManagement/GetWithCurrentUser'] = storeUser
      await signIn('chen@other.com')
      expect(page.text()).toContain('13800138002')
    },
  ],
  ['no further than the choice of another group', () => chooseGroup('other.com', 'demo.com')],
])('open work keeps its own tenant and token while a sign-in is %s', async (_case, begin) => {
  page = await openPage('pages/home/home', {
    storage: { isPolicy: true, groupCodeInfo: 'demo.com' },
    replies: {
      ...replies(),
      'OuManagement/GetWithCurrentUser': customerUser,
      'ShopLoginConfig/CheckShopLogin': { allowLogin: false, mobile: '13800138002' },
    },
  })
  page.stack.top!.leaveGuards.add(() => false)
  await page.stack.open('pages/login/login')
  await begin()
  expect(page.sent(lookup)).toHaveLength(1)
  await call.get('basicPort', 'Bill/Get').catch(() => {})
  const { url, headers } = page.requests.at(-1)!
  expect([url.origin, headers.Authorization, storage.get('groupCodeInfo')]).toEqual([
    'https://erp.test',
    'Bearer T',
    'demo.com',
  ])
  const entering = page.requests.filter(({ name }) => name === 'OuManagement/GetWithCurrentUser')
  for (const sent of entering)
    expect([sent.url.origin, sent.headers.Authorization]).toEqual(['https://erp.demo', 'Bearer T1'])
})

test('another user’s sign-in discards the first one’s unsaved work only after a confirmation', async () => {
  page = await openPage('pages/home/home', {
    storage: { isPolicy: true },
    replies: { ...replies(), 'OuManagement/GetWithCurrentUser': customerUser },
  })
  const work = page.stack.top!
  let leaves = false
  work.leaveGuards.add(() => leaves)
  await page.stack.open('pages/login/login')
  await signIn('chen@demo.com')
  expect(page.stack.pages[0]).toBe(work)
  expect([storage.get('token'), storage.get('userId')]).toEqual(['T', officeUser.userId])
  leaves = true
  await signIn('chen@demo.com')
  await vi.waitFor(() => expect(storage.get('userId')).toBe(customerUser.userId))
})

test('a device that wakes up with an expired token gets a new one before any other request', async () => {
  page = await openPage('pages/home/home', {
    storage: { ...remembered, TOKEN_FRESHTIME: Date.now() - 1000 },
    replies: replies(),
  })
  await vi.waitFor(() => expect(page.sent('ModuleManagement/GetModulesTree')).toHaveLength(1))
  const tokens = page.requests
    .filter(({ name }) => name !== 'connect/token')
    .map(({ headers }) => headers.Authorization)
  expect(new Set(tokens)).toEqual(new Set(['Bearer T1']))
  expect(page.sent('connect/token')).toHaveLength(1)
})

const menu = 'ModuleManagement/GetModulesTree'
test.each<[string, Replies, string, string]>([
  ['goes on with the next one', {}, 'pages/home/home', 'Bearer T1'],
  [
    'needs a new sign-in when there is none',
    { 'connect/token': plain({ error: 'invalid_grant' }, 400) },
    'pages/login/login',
    'Bearer T',
  ],
])('a page whose token is refused before it expires %s', async (_case, changed, route, token) => {
  page = await openPage('pages/home/home', {
    storage: { ...remembered, token: 'T', TOKEN_FRESHTIME: Date.now() + 3600_000 },
    replies: {
      ...replies(),
      [menu]: ({ headers }: Sent) => headers.Authorization === 'Bearer T1' || plain('', 401),
      ...changed,
    },
  })
  const lastToken = () => page.requests.findLast(({ name }) => name === menu)?.headers.Authorization
  await vi.waitFor(() => expect([page.stack.top?.route, lastToken()]).toEqual([route, token]))
})

test("a request for rights that is refused with every token isn't repeated endlessly", async () => {
  let tokens = 0
  page = await openPage('pages/home/home', {
    storage: { ...remembered, token: 'T', TOKEN_FRESHTIME: Date.now() + 3600_000 },
    replies: {
      ...replies(),
      'connect/token': () => plain({ access_token: `T${++tokens}`, refresh_token: `R${tokens}`, expires_in: 3600 }),
      // The last answer ends the requests if the test fails.
      'ModuleManagement/GetButtonPermission': () => (tokens < 9 ? plain('', 401) : {}),
    },
  })
  await page.stack.open('pages/inv/stocktakingOrder/stocktakingOrderList')
  await vi.waitFor(() => expect(tokens).toBe(1))
  await new Promise((resolve) => setTimeout(resolve, 300))
  expect(tokens).toBe(1)
})

test.each([
  ['the sign-in leads back to it', async () => {}],
  ['the user has already gone back to it', async () => void (await page.stack.back())],
])('after a 401 the same user finds the open work as it was: %s', async (_case, meanwhile) => {
  page = await openPage('pages/home/home', { storage: remembered, replies: replies() })
  await page.stack.open('pages/index/help/help')
  const work = page.stack.top
  await page.stack.open('pages/login/login')
  await meanwhile()
  await vi.waitFor(() => expect(storage.get('token')).toBe('T1'))
  await page.settle()
  expect(page.stack.top).toBe(work)
})

test.each([lookup, 'OuManagement/GetWithCurrentUser'])(
  "the sign-in form soon reports a timeout when %s doesn't answer",
  async (name) => {
    page = await open({ replies: { [name]: silence } })
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
    await signIn('li@demo.com')
    await vi.advanceTimersByTimeAsync(30_000)
    expect(page.text()).toContain('请求超时')
  },
)

test.each([
  ['a slow sign-in host leads back to the work', slowly, 'pages/index/help/help'],
  ['one that is down doesn’t, since that would lead to the next 401', plain('', 502), 'pages/login/login'],
])('after a 401 the sign-in host decides whether the user returns to the work: %s', async (_case, reply, route) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  page = await openPage('pages/home/home', { storage: remembered, replies: { ...replies(), 'connect/token': reply } })
  await page.stack.open('pages/index/help/help')
  await page.stack.open('pages/login/login')
  await vi.advanceTimersByTimeAsync(21_000)
  expect([page.stack.top?.route, page.sent('connect/token').length]).toEqual([route, 1])
  expect(storage.get('token')).toBe(route === 'pages/login/login' ? 'T0' : 'T1')
})

test('after a 401 the user returns to the work as soon as the session itself has a new token', async () => {
  let answer = (_grant: unknown) => {}
  const changed = {
    'connect/token': () => new Promise((resolve) => (answer = resolve)),
    'OuManagement/GetWithCurrentUser': silence,
  }
  page = await openPage('pages/home/home', {
    storage: { ...remembered, TOKEN_FRESHTIME: Date.now() - 1000 },
    replies: { ...replies(), ...changed },
  })
  await page.stack.open('pages/login/login')
  Object.assign(page.replies, { 'connect/token': replies()['connect/token'] })
  answer(replies()['connect/token'])
  await vi.waitFor(() => expect([page.stack.top?.route, storage.get('token')]).toEqual(['pages/home/home', 'T1']))
})

test('a user who signs out during an automatic sign-in stays signed out', async () => {
  let answer = (_record: unknown) => {}
  page = await openPage('pages/home/home', { storage: remembered, replies: replies() })
  page.replies['OuManagement/GetWithCurrentUser'] = () => new Promise((resolve) => (answer = resolve))
  await page.stack.open('pages/login/login')
  await vi.waitFor(() => expect(page.sent('OuManagement/GetWithCurrentUser')).toHaveLength(1))
  await page.stack.back()
  session.end()
  answer(officeUser)
  await page.settle()
  expect(storage.get('token')).toBeUndefined()
})

test("without a network a remembered user is let in as soon as the device's storage can be read", async () => {
  let read = () => {}
  vi.spyOn(platformStorage, 'ready').mockReturnValue(new Promise((done) => (read = done)))
  page = await open({
    user: officeUser,
    replies: { 'connect/token': noConnection() },
    storage: { ...remembered, sshInfo: { username: 'li@demo.com', valid: daysAgo(0) } },
  })
  await new Promise((resolve) => setTimeout(resolve, 30))
  expect(page.stack.top?.route).toBe('pages/login/login')
  read()
  await atHome()
})

test.each([
  ['closes once the session has its next token by itself', '', 'pages/home/home'],
  ['stays while somebody types a password', 'secret', 'pages/login/login'],
])('a sign-in page that opens above another page %s', async (_case, typed, route) => {
  page = await openPage('pages/home/home', {
    storage: remembered,
    replies: { ...replies(), 'connect/token': plain('', 502) },
  })
  void session.signInNeeded()
  await vi.waitFor(() => expect(page.stack.top?.route).toBe('pages/login/login'))
  await vi.waitFor(() => expect(page.sent('connect/token')).toHaveLength(1))
  await page.settle()
  if (typed) await page.type('密码', typed)
  events.emit('TOKEN_UPDATED', { token: 'T1', aliToken: 'Bearer T1', refresh: true })
  await page.settle()
  expect(page.stack.top?.route).toBe(route)
})

test("a user who isn't remembered must sign in, even if the address asks to resume", async () => {
  page = await openPage('pages/login/login?resume=1', {
    user: null,
    storage: { ...remembered, ssh: false },
    replies: replies(),
  })
  expect(page.sent('connect/token')).toEqual([])
  await signIn('li@demo.com')
  await atHome()
})

test('the sign-in page opens only once when it is needed twice, even below other pages', async () => {
  page = await openPage('pages/home/home', { storage: { isPolicy: true }, replies: replies() })
  for (const next of ['pages/userYinsi/userYinsi', 'pages/userXieyi/userXieyi']) {
    void session.signInNeeded()
    await vi.waitFor(() => expect(page.stack.pages.some(({ route }) => route === 'pages/login/login')).toBe(true))
    await page.stack.open(next)
  }
  expect(page.stack.pages.filter(({ route }) => route === 'pages/login/login')).toHaveLength(1)
})
