import { afterEach, expect, test, vi } from 'vitest'
import { noConnection, officeUser, openPage, storeUser, type Replies } from '../../../../tests/support/openPage'
import { storage } from '#test/storage'
import { login, shop } from '../../../../tests/support/till'
import { events } from '@/platform'
import { leaveShift, signInTill } from '@/pos/shift'
import { kept as onDevice, setCurrentShop, state } from '@/store'
import './TillSignInPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

const sale = { posLogin: login, sale: { commodityCollectionData: [{ seq: 1 }] }, payments: [], trades: [] }
const trade = { id: 1, payTypeid: 2, paymentId: 906, paymentName: '支付宝', amount: 500, out_Trade_No: '' }
const topUp = { job: {}, stage: 'sent', payments: [], trades: [], posLogin: login }

const counters = [{ id: 112, counterName: '2 号收银台' }]
const open = (kept: object, tills = counters, user = storeUser, replies: Replies = {}) =>
  openPage('/pages/mobilePOS/login/login', {
    user,
    storage: {
      platformType: 2,
      ouId: 3,
      CurrentShop: { id: 11 },
      CurrentShopID: 11,
      CurrentShopName: '人民路店',
      ...kept,
    },
    replies: {
      ...shop,
      'ShopManagement/GetAllForSelect': { items: [{ id: 11, shopName: '人民路店', stockId: 21 }] },
      'SdPosConfig/getInfo': { items: [] },
      'OuManagement/GetTreeWithOuType': [{ id: 1, children: [{ id: 3, ouCode: 'DEMO', ouName: '示范零售' }] }],
      'SdClassProject/GetSdClasss': { items: [{ id: 1, classCode: 'A', className: '早班' }] },
      'SdCounter/GetRetailCounters': { items: tills },
      ...replies,
    },
  })

test.each([
  ['their counter', 113, '3 号收银台'],
  ['one of another shop', 999, '请选择'],
])(
  "the till's sign-in offers the last counter only if this shop has it: the user chose %s",
  async (_what, id, shown) => {
    page = await open(
      { CurrentCashier: { id, counterName: '' }, CurrentClass: { classCode: 'B', className: '晚班' } },
      [...counters, { id: 113, counterName: '3 号收银台' }],
    )
    // The shift is chosen by the time of day.
    await vi.waitFor(() => expect(page.text()).toMatch(new RegExp(`早班 收银台 \\* ${shown}`)))
  },
)

const dayBefore = () => new Date().setHours(0, 0, 0, 0) - 1
const [own, colleague] = [storeUser.employeeId, 8].map((employeeTypeID) => ({ ...login, employeeTypeID }))
const handedOver = (day: number) => ({ lastHandover: `11:1:${new Date(day).toDateString()}` })
test.each<[string, object | undefined, string, object?]>([
  ['the cashier of before', colleague, '王洋'],
  ['the user, where that one has signed out of the app', undefined, '李敏'],
  ['nobody, where that one has handed over', own, '请选择', handedOver(Date.now())],
  ['nobody, where that one has handed over on the day before', colleague, '请选择', handedOver(dayBefore())],
  ['the user, who has done so with the same account', own, '李敏', handedOver(dayBefore())],
  ['the cashier of 我的, also then', login, '王洋', { ...handedOver(Date.now()), Currentcashierp: { id: 8 } }],
])('the cashier suggested for the next shift is %s', async (_who, posLogin, cashier, kept = {}) => {
  page = await open({ posLogin, ...kept }, counters, storeUser, {
    'EmployeeManagement/GetAllListForSelect': [
      { id: 8, employeeName: '王洋' },
      { id: storeUser.employeeId, employeeName: '李敏' },
    ],
  })
  await vi.waitFor(() => expect(page.text()).toContain(`收银员 * ${cashier} 班次`))
})

const early = {
  id: 1,
  classCode: 'A',
  className: '早班',
  startTime: '2026-01-01 00:00',
  endTime: '2026-01-01 23:59:59',
}
const night = { id: 2, classCode: 'B', className: '夜班', startTime: '2026-01-01 22:00', endTime: '2026-01-01 06:00' }
const leaveApp = () => onDevice.posLogin.remove()
test.each([
  ['is handed over', '请选择', [early, night], () => leaveShift()],
  [
    'is handed over by a colleague who then signs out of the app',
    '请选择',
    [early, night],
    () => (leaveShift(), leaveApp()),
  ],
  ['is handed over, and goes on', '早班', [early, night], () => (leaveShift(), signInTill(login))],
  ['is handed over for the day before', '早班', [early, night], () => leaveShift(dayBefore())],
  [
    'is handed over, and then that of the day before',
    '请选择',
    [early, night],
    () => (leaveShift(), leaveShift(dayBefore())),
  ],
  ['is handed over, and is the only one', '早班', [early], () => leaveShift()],
])('when the current shift %s, the next sign-in offers %s', async (_how, offered, shifts, work) => {
  page = await open({ CurrentClass: early, posLogin: login }, counters, storeUser, {
    'SdClassProject/GetSdClasss': { items: shifts },
  })
  state.posLogin = login
  work()
  await page.stack.redirect('/pages/mobilePOS/login/login')
  await vi.waitFor(() => expect(page.text()).toContain('2 号收银台'))
  expect(page.text()).toContain(`班次 * ${offered} 收银台 * 2 号收银台`)
  if (offered === '早班') return
  await page.tap('开始收银')
  expect(page.text()).toContain('请选择班次')
  await page.tap(offered, '早班')
  expect(page.text()).toContain('班次 * 早班 收银台 * 2 号收银台')
})

test('a user who works for a warehouse gets no till, even if a shop has the same id', async () => {
  page = await open({ CurrentShop: { id: 11, type: 1 } })
  await vi.waitFor(() => expect(page.text()).toContain('仓库没有这项功能'))
  expect(page.text()).not.toContain('开始收银')
})

test("a user who opens another shop's till is told once what is unfinished in the last shop", async () => {
  page = await open({ tillShop: { id: 12, name: '滨江店' }, 'latePayments:shop 12': [trade] })
  await vi.waitFor(() => expect(page.text()).toContain('2 号收银台'))
  await page.tap('开始收银')
  await vi.waitFor(() => expect(page.text()).toContain('滨江店还有没交班的收款，或没有结果的付款'))
  await page.tap('确定')
  await vi.waitFor(() => expect(page.stack.top?.route).toMatch(/POSCashier$/))
  expect(storage.get('tillShop')).toMatchObject({ id: 11 })
})

test.each([null, {}, { totalCount: 0 }])(
  'the sign-in says that a shop has no shifts and cashiers when the service answers %j',
  async (nothing) => {
    page = await open({}, counters, storeUser, {
      'SdPosConfig/getInfo': nothing,
      'SdClassProject/GetSdClasss': nothing,
      'EmployeeManagement/GetAllListForSelect': nothing,
    })
    await vi.waitFor(() => expect(page.text()).toContain('2 号收银台'))
    await page.tap('班次')
    await vi.waitFor(() => expect(page.text()).toContain('没有可用班次'))
    await page.tap('收银员')
    await vi.waitFor(() => expect(page.text()).toContain('没有可用收银员'))
  },
)

test('a user who opens the till before their shop is known can sign in there once it is', async () => {
  page = await open({ CurrentShop: undefined, CurrentShopID: undefined, CurrentShopName: undefined })
  await vi.waitFor(() => expect(page.text()).toContain('请先在首页选择店铺'))
  setCurrentShop({ id: 11, shopName: '人民路店', shopCode: 'S11' } as never, { picked: false })
  events.emit('workplaceKnown')
  await vi.waitFor(() => expect(page.text()).toContain('2 号收银台'))
})

test('choosing a shop again loads its counters if that failed the first time', async () => {
  const earlier = { platformType: 1, CurrentShop: undefined, CurrentShopID: undefined, posLogin: login }
  page = await open(earlier, counters, { ...officeUser, versionType: 1 })
  await vi.waitFor(() => expect(page.text()).toContain('2 号收银台'))
  const other = { id: 12, shopName: '滨江店', shopCode: 'S12', stockId: 22 }
  page.replies['ShopManagement/GetAllForSelect'] = { items: [other], totalCount: 1 }
  for (const answer of [noConnection(), { items: [{ id: 121, counterName: '滨江收银台' }] }]) {
    page.replies['SdCounter/GetRetailCounters'] = answer
    await page.tap('店铺')
    await vi.waitFor(() => page.find('选店铺'))
    await vi.waitFor(() => page.find('滨江店'))
    await page.tap('滨江店')
    await vi.waitFor(() => expect(page.stack.pages).toHaveLength(1))
  }
  await vi.waitFor(() => expect(page.text()).toContain('滨江收银台'))
})

test('an office user signs in to the till with the last organisation, without choosing it again', async () => {
  const earlier = { platformType: 1, CurrentShop: undefined, CurrentShopID: undefined, posLogin: login }
  page = await open(earlier, counters, { ...officeUser, versionType: 1 })
  await vi.waitFor(() => expect(page.text()).toContain('示范零售'))
  expect(page.text()).toContain('2 号收银台')
  expect(page.sent('ShopManagement/GetAllForSelect')).toMatchObject([{ ouIdList: [login.organizationID] }])
})

test.each([
  [
    'a sale whose buyer may have paid',
    { openSale: { ...sale, trades: [trade] } },
    '1 号收银台还有已收款的销售',
    '确定',
  ],
  ['a sale without money', { openSale: sale }, '放弃后不能恢复', '去完成'],
  ['a top-up without an answer', { 'service:topUp:111': topUp }, '1 号收银台还有已收款、没有办完的充值', '确定'],
])('signing in at a counter leads back to another one that still has %s', async (_what, kept, words, answer) => {
  page = await open(kept)
  await vi.waitFor(() => expect(page.text()).toContain('2 号收银台'))
  await page.tap('开始收银')
  await vi.waitFor(() => expect(page.text()).toContain(words))
  await page.tap(answer)
  expect(page.text()).toContain('1 号收银台')
  expect(page.text()).not.toContain('2 号收银台')
})

test('a user who returns to an open sale in another shop is told which shop, and works there again', async () => {
  const [here, other] = [
    { id: 11, shopName: '人民路店', shopCode: 'S11' },
    { id: 12, shopName: '滨江店', shopCode: 'S12' },
  ]
  const posLogin = { ...login, shopID: 12, shopName: '滨江店' }
  page = await open({ openSale: { ...sale, posLogin } }, counters, storeUser, {
    'ShopManagement/GetCurrentUserShop': [here, other],
  })
  await vi.waitFor(() => expect(page.text()).toContain('2 号收银台'))
  await page.tap('开始收银')
  await vi.waitFor(() => expect(page.text()).toContain('滨江店 1 号收银台还有未结算的商品'))
  await page.tap('去完成')
  await vi.waitFor(() => expect(page.text()).toContain('* 1 号收银台'))
  expect(storage.get('CurrentShop')).toMatchObject({ id: 12 })
})

test('a till is signed out when its user goes to work for another shop, and not before', async () => {
  page = await open({ posLogin: login })
  state.posLogin = login
  setCurrentShop({ id: login.shopID, shopName: '人民路店', shopCode: 'S11' }, { picked: true })
  expect(storage.get('posLogin')).toBeTruthy()
  setCurrentShop({ id: 12, shopName: '滨江店', shopCode: 'S12' }, { picked: true })
  expect([state.posLogin, storage.get('posLogin')]).toEqual([null, undefined])
})
