import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { session } from '@/api'
import { missingIn, missingShopIn } from '@/lists'
import { events, hasPage, hideToast, registerPages, routeOfModule, watchForNewVersion } from '@/platform'
import { currentShop, updateToday, useScope, type Shop } from '@/store'
import {
  customerUser,
  noConnection,
  officeUser,
  openPage,
  plain,
  refused,
  storeUser,
  type Replies,
} from '#test/openPage'
import { storage } from '#test/storage'

const load = async () => ({ default: { render: () => null } })
/** Pages that the other sub-apps bring; some may be there already. */
beforeAll(() => {
  const routes = ['pages/inv/index/index', 'pages/workTask/agency/agency'].filter((route) => !hasPage(route))
  registerPages(routes.map((route) => ({ route, style: {}, load })))
  const codes = ['receipt', 'cash', 'transferReceiptForShopTools'].filter((code) => !routeOfModule(code))
  registerPages(codes.map((moduleCode) => ({ route: `pages/homeTest/${moduleCode}`, style: {}, load, moduleCode })))
})

const module = (id: number, systemId: number, moduleCode: string, moduleName: string, ...childNodes: unknown[]) => ({
  id,
  systemId,
  moduleCode,
  moduleName,
  childNodes,
})
const tree = [
  module(1, 23, 'MPOS', 'POS', module(2, 23, 'sale', '收银组', module(3, 23, 'cash', '现金收银'))),
  module(
    4,
    22,
    'ShopTools',
    '店务',
    module(5, 22, 'in', '入库组', module(6, 22, 'receipt', '到货验收'), module(7, 22, 'noPageYet', '还没有')),
  ),
]
const shop = (id: number, shopName: string, type = 0): Shop => ({
  id,
  shopName,
  shopCode: `S${id}`,
  stockId: id + 10,
  stockName: `${shopName}仓`,
  type,
  memberOuId: 3,
  memberOuName: '会员中心',
})
const replies = (more: Replies = {}): Replies => ({
  'ModuleManagement/GetModulesTree': plain(tree),
  'SysSystemManagement/GetAppUserConfig': [
    { systemId: 35, seq: 1 },
    { systemId: 23, seq: 2 },
    { systemId: 22, seq: 3 },
  ],
  'HomeManagement/GetCommonFunctions': { basHomePluginDtos: [] },
  'ModuleManagement/QueryBrowse': [3476],
  'MsgBillconfig/GetBillMsgPageList': ({ fields }: { fields: Record<string, unknown> }) => ({
    unreadCount: fields.billTypeId === '3' ? 42 : 7,
    warningCount: 0,
    noticeCount: 0,
  }),
  'ShopManagement/GetCurrentUserShop': [shop(11, '人民路店')],
  ...more,
})

let page: Awaited<ReturnType<typeof openPage>>
const open = async (options: Parameters<typeof openPage>[1] = {}) => {
  storage.clear()
  hideToast()
  currentShop.value = options?.storage?.CurrentShop as typeof currentShop.value
  page = await openPage('pages/home/home', { replies: replies(), ...options })
  await page.settle()
  return page
}
afterEach(() => page.close())

test('unlocking the phone updates the number of to-dos that wait', async () => {
  await open()
  page.replies['MsgBillconfig/GetBillMsgPageList'] = { unreadCount: 57, warningCount: 0, noticeCount: 0 }
  document.dispatchEvent(new Event('visibilitychange'))
  await page.settle()
  expect(page.text()).toContain('57 待办事项')
})

test('the launcher shows only functions that have a page, and opens them', async () => {
  await open({ user: { ...officeUser, applyScopeIds: [1, 8] } })
  expect(page.text()).toMatch(/示范零售.*42 待办事项.*调拨入库单.*店务.*现金收银/)
  expect(page.text()).not.toContain('POS收银')
  expect(page.sent('ShopManagement/GetCurrentUserShop')).toEqual([])

  await page.tap('店务')
  expect(page.text()).not.toContain('还没有')
  await page.tap('到货验收')
  expect(page.stack.top?.route).toBe('pages/homeTest/receipt')
  expect(storage.get('moduleId')).toBe(6)
})

test('favourites that come as codes alone get their names and pages from the menu', async () => {
  const byAddress = { ...module(8, 22, 'SW8', '验收'), router: '/pages/homeTest/receipt' }
  const favourites = [{ pluginCode: 'cash' }, { pluginCode: 'SW8', pluginName: null, finerptUrl: null }]
  await open({
    replies: replies({
      'ModuleManagement/GetModulesTree': plain([...tree, module(9, 22, 'more', '其它', byAddress)]),
      'HomeManagement/GetCommonFunctions': { basHomePluginDtos: favourites },
    }),
  })
  expect(page.text()).toMatch(/常用 现 现金收银 验 验收 应用/)
  await page.tap('验收')
  expect(page.stack.top?.route).toBe('pages/homeTest/receipt')
})

test('a store user gets their only shop, keeps the last one of several, or is asked to choose', async () => {
  await open({ user: storeUser })
  expect(page.text()).toContain('人民路店')
  expect(storage.get('CurrentShop')).not.toHaveProperty('type')
  expect(storage.get('CurrentShopOuMember')).toBe(3)
  page.close()

  const several = replies({ 'ShopManagement/GetCurrentUserShop': [shop(11, '人民路店'), shop(12, '中心', 1)] })
  await open({ user: storeUser, replies: several, storage: { CurrentShop: { id: 11, name: '人民路店', code: 'S11' } } })
  expect(page.text()).not.toContain('选择店铺')
  await page.tap('切换', '中心仓')
  expect(page.text()).toMatch(/^中心仓/)
  expect(storage.get('CurrentShop')).toMatchObject({ id: 12, stockId: 22, type: 1 })
  page.close()

  // A shop that the user no longer has must not stay.
  await open({ user: storeUser, replies: several, storage: { CurrentShop: { id: 99, name: '旧店', code: 'S99' } } })
  expect(page.text()).toContain('选择店铺')
  page.close()

  // Users without any shop can't be sent to choose one, and don't go on with the one that they had.
  const before = { CurrentShop: { id: 11, name: '人民路店', code: 'S11' } }
  await open({
    user: storeUser,
    replies: replies({ 'ShopManagement/GetCurrentUserShop': [] }),
    storage: before,
  })
  expect(page.text()).not.toContain('人民路店')
  expect(missingIn(useScope())?.[1]).toBe('当前用户没有店铺')
})

test('a shop and a warehouse with one number are told apart, and a shop’s warehouse is updated', async () => {
  const shops = [{ ...shop(11, '人民路店'), stockId: 77 }, shop(11, '中心', 1)]
  await open({
    user: storeUser,
    replies: replies({ 'ShopManagement/GetCurrentUserShop': shops }),
    storage: { CurrentShop: { id: 11, name: '人民路店', code: 'S11', type: 0, stockId: 21 } },
  })
  expect(storage.get('CurrentShop')).toMatchObject({ type: 0, stockId: 77 })
  await page.tap('切换', '中心仓')
  expect(storage.get('CurrentShop')).toMatchObject({ id: 11, type: 1 })
  expect(page.text()).toMatch(/^中心仓/)
})

const employee = { ...storeUser, userType: 5, userContacts: [{ contactId: 501, contactName: '晨光' }] }
test.each([
  ['shop', storeUser],
  ['shop and a customer', employee],
])(
  'a user with a %s who moves to another shop works there the next morning, without a restart',
  async (_what, user) => {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(2027, 0, 20, 18) })
    updateToday()
    const question = 'ShopManagement/GetCurrentUserShop'
    const customer = { contact_MainTable: { id: 501, contactCode: 'K1', contactName: '晨光' } }
    await open({ user, replies: replies({ 'ContactCustomerManagement/GetContactDetail': customer }) })
    const unlock = async () => {
      document.dispatchEvent(new Event('visibilitychange'))
      await page.settle()
    }
    page.replies[question] = [shop(13, '滨江店')]
    await unlock()
    expect([page.sent(question).length, currentShop.value?.id]).toEqual([1, 11])

    vi.setSystemTime(new Date(2027, 0, 21, 9))
    updateToday()
    // The phone is awake before its network.
    page.replies[question] = noConnection()
    await unlock()
    expect(page.text()).toMatch(/^人民路店/)
    page.replies[question] = [shop(13, '滨江店')]
    await unlock()
    await unlock()
    vi.useRealTimers()
    expect([page.sent(question).length, currentShop.value?.id]).toEqual([3, 13])
    expect(page.text()).toMatch(/^滨江店/)
  },
)

test('a user of one warehouse alone isn’t taken for a user of the shop with the same number', async () => {
  await open({ user: storeUser, replies: replies({ 'ShopManagement/GetCurrentUserShop': [shop(11, '中心', 1)] }) })
  expect(storage.get('CurrentShop')).toMatchObject({ id: 11, type: 1 })
  expect(missingShopIn(useScope())?.[1]).toContain('仓库没有这项功能')
})

test('the chosen shop stays if the service doesn’t tell shops and warehouses apart', async () => {
  const shops = [shop(11, '人民路店'), shop(12, '南山店')].map((one) => ({ ...one, type: undefined }))
  await open({
    user: storeUser,
    replies: replies({ 'ShopManagement/GetCurrentUserShop': shops }),
    storage: { CurrentShop: { id: 12, name: '南山店', code: 'S12', type: null } },
  })
  expect(page.text()).not.toContain('选择店铺')
  expect(storage.get('CurrentShop')).toMatchObject({ id: 12 })
})

test('a user who no longer acts for a customer can choose another one while the launcher is open', async () => {
  const contact = (contactId: number) => ({ contactId, contactName: `客户${contactId}` })
  const detail = ({ fields }: { fields: Record<string, unknown> }) => ({
    contact_MainTable: { id: Number(fields.Id), contactName: `客户${fields.Id}` },
  })
  const user = { ...customerUser, userContacts: [contact(501), contact(502)] }
  await open({
    user,
    replies: replies({ 'ContactCustomerManagement/GetContactDetail': detail }),
    storage: { ContactDetail: { id: 501, contactCode: 'K1', contactName: '客户501' } },
  })
  expect(page.text()).toMatch(/^客户501/)
  session.user.value = { ...user, userContacts: [contact(502), contact(503)] }
  await page.stack.open('pages/workTask/agency/agency')
  await page.stack.back()
  await page.settle()
  await page.tap('客户503', '确定')
  expect(page.text()).toMatch(/^客户503/)
})

test('a customer’s user acts for their only customer, or is asked for which one of several', async () => {
  const contacts = [501, 502].map((contactId) => ({ contactId }))
  const detail = ({ fields }: { fields: Record<string, unknown> }) =>
    fields.Id === '502'
      ? refused('没有权限')
      : { contact_MainTable: { id: 501, contactCode: 'K1', contactName: '晨光', more: 1 } }
  const answers = replies({ 'ContactCustomerManagement/GetContactDetail': detail })

  await open({ user: { ...customerUser, userContacts: contacts.slice(0, 1) }, replies: answers })
  expect(storage.get('ContactDetail')).toEqual({ id: 501, contactCode: 'K1', contactName: '晨光' })
  page.close()

  await open({ user: { ...customerUser, userContacts: contacts }, replies: answers })
  await page.tap('确定')
  expect(page.text()).toContain('请选择客户')
  await page.tap('502', '确定')
  expect(page.text()).toContain('客户信息获取失败')
  expect(storage.get('ContactDetail')).toBeUndefined()
  await page.tap('切换', '晨光', '确定')
  expect(page.text()).toMatch(/^晨光/)
})

test.each([
  ['a shop', storeUser, 'ShopManagement/GetCurrentUserShop', [shop(11, '人民路店')], '人民路店'],
  [
    'a customer',
    { ...customerUser, userContacts: [{ contactId: 501 }] },
    'ContactCustomerManagement/GetContactDetail',
    { contact_MainTable: { id: 501, contactName: '晨光' } },
    '晨光',
  ],
])(
  '%s that could not be loaded is requested whenever the launcher is shown, until it is known',
  async (_case, user, question, answer, name) => {
    vi.spyOn(console, 'error').mockReturnValue()
    await open({ user, replies: replies({ [question]: noConnection() }) })
    expect(page.text()).toMatch(/^请选择/)
    let tell = () => {}
    page.replies[question] = () => new Promise((resolve) => (tell = () => resolve(answer)))
    for (const _visit of [1, 2]) {
      await page.stack.open('pages/workTask/agency/agency')
      await page.stack.back()
      await page.settle()
      expect(page.text()).not.toMatch(/请选择|切换/)
      tell()
      await page.settle()
      expect(page.text()).toMatch(new RegExp(`^${name}`))
    }
    expect(page.sent(question)).toHaveLength(2)
  },
)

test('a function that is tapped before the shop is known opens once it is', async () => {
  let answer = () => {}
  const late = () => new Promise((resolve) => (answer = () => resolve([shop(11, '人民路店')])))
  await open({ user: storeUser, replies: replies({ 'ShopManagement/GetCurrentUserShop': late }) })
  await page.tap('店务', '到货验收')
  expect(page.stack.top?.route).toBe('pages/home/home')
  answer()
  await vi.waitFor(() => expect(page.stack.top?.route).toBe('pages/homeTest/receipt'))
})

test.each([
  ['saved', null, '排序更新成功', ['店务', 'POS']],
  ['refused', refused('不允许排序'), '不允许排序', ['POS', '店务']],
  ['without an answer', noConnection(), '网络连接异常！', ['POS', '店务']],
])('a new order of the sub-apps, %s, changes their tabs only if it was saved', async (_case, reply, message, order) => {
  await open({ replies: replies({ 'SysSystemManagement/SaveAppUserConfig': reply }) })
  await page.tap('排序', '店务上移', '保存')
  expect(page.requests.at(-1)?.body).toEqual([
    { systemId: 22, seq: 1 },
    { systemId: 23, seq: 2 },
  ])
  expect(page.text()).toContain(message)
  expect(page.text().includes('排序更新成功')).toBe(reply === null)
  expect([...document.querySelectorAll('[role=tab]')].map((tab) => tab.textContent?.trim())).toEqual(order)
})

test('a new sign-in is announced once; a menu that could not be loaded can be requested again', async () => {
  const announced = vi.fn()
  const stop = events.on('signedIn', announced)
  await open({ storage: { loginFlag: true }, replies: replies({ 'ModuleManagement/GetModulesTree': noConnection() }) })
  page.replies['ModuleManagement/GetModulesTree'] = plain(tree)
  await page.tap('重试')
  expect(page.text()).toContain('现金收银')
  await page.stack.relaunch('pages/home/home')
  await page.settle()
  expect(announced).toHaveBeenCalledOnce()
  stop()
})

test('the sub-apps can be opened before their order is known', async () => {
  await open({ replies: replies({ 'SysSystemManagement/GetAppUserConfig': noConnection() }) })
  expect(page.text()).toMatch(/应用.*店务.*重试/)
})

test('sub-apps request the whole menu, and without a network use the one that was loaded before', async () => {
  await open()
  const { loadModuleTree } = await import('@/components/moduleTree')
  await loadModuleTree()
  page.replies['ModuleManagement/GetModulesTree'] = noConnection()
  expect(await loadModuleTree()).toEqual(tree)
  expect(page.sent('ModuleManagement/GetModulesTree')).toEqual([
    { IsApp: '2', IsMapCommonFunction: 'true' },
    { IsApp: '2' },
    { IsApp: '2' },
  ])
})

test('a window stops when another one has changed the customer', async () => {
  await open({
    user: { ...customerUser, userContacts: [{ contactId: 501 }, { contactId: 502 }] },
    storage: { ContactDetail: { id: 502, contactCode: 'K2', contactName: '晨光二店' } },
  })
  window.dispatchEvent(new StorageEvent('storage', { key: 'ContactDetail', storageArea: localStorage }))
  await page.settle()
  expect(page.text()).toContain('此窗口已停用')
})

test('when a new version reloads the page, the work after a sign-in is left to the next window', async () => {
  vi.spyOn(location, 'reload').mockReturnValue()
  watchForNewVersion(({ onNeedReload }) => (onNeedReload!(), async () => {}))
  await open({ storage: { loginFlag: true } })
  expect(storage.get('loginFlag')).toBe(true)
})
