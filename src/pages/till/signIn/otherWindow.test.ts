import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { settings } from '@/api'
import { storage as device } from '@/platform'
import { openSale } from '@/pos/sale'
import { officeUser, openPage, plain, storeUser, type Replies } from '#test/openPage'
import { storage } from '#test/storage'
import { login, shop } from '#test/till'
import { newDisk } from '#test/valuesDisk'
import '@/start'
import './TillSignInPage.vue'

/** What another window of this browser has written since this one was opened. */
const disk = newDisk()
beforeAll(() => device.ready())

let page: Awaited<ReturnType<typeof openPage>>
afterEach(async () => {
  page.close()
  storage.clear()
  await openSale.written()
})

const paid = {
  posLogin: login,
  sale: { commodityCollectionData: [{ seq: 1 }] },
  payments: [{ amount: 20 }],
  trades: [],
}
const open = (address: string, kept = {}, replies: Replies = {}) =>
  openPage(address, {
    user: storeUser,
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
      'SdClassProject/GetSdClasss': { items: [{ id: 1, classCode: 'A', className: '早班' }] },
      'SdCounter/GetRetailCounters': { items: [{ id: 112, counterName: '2 号收银台' }] },
      ...replies,
    },
  })

test.each([
  ['before the sign-in', '/pages/mobilePOS/login/login', {}],
  ['behind it', '/pages/mobilePOS/POSCashier/POSCashier', { posLogin: { ...login, counterId: 112 } }],
])(
  'a sale that was paid at another counter in another window, %s, must be finished first',
  async (_when, address, kept) => {
    disk.rows.set('openSale', JSON.stringify(paid))
    page = await open(address, kept)
    await vi.waitFor(() => expect(page.text()).toContain('2 号收银台'))
    await page.tap('开始收银')
    await vi.waitFor(() => expect(page.text()).toContain('1 号收银台还有已收款的销售'))
    expect(storage.get('openSale')).toMatchObject({ payments: [{ amount: 20 }] })
  },
)

test.each([
  ['that was paid in another window stays', [{ amount: 20 }]],
  ['without money ends', []],
])('when a user signs in to the app, an open sale %s', async (_what, payments) => {
  settings.chainGateway = 'https://chain.test'
  const tenant = { loginDomainName: 'https://login.demo', gatewayDomainName: 'https://erp.demo' }
  page = await openPage('pages/login/login', {
    user: null,
    storage: { isPolicy: true },
    replies: {
      'GloTenantEnvironment/GetEnvironmentConfigurationByLoginDomainName': [tenant],
      'connect/token': plain({ access_token: 'T1', refresh_token: 'R1', expires_in: 3600 }),
      'OuManagement/GetWithCurrentUser': officeUser,
    },
  })
  const left = { ...paid, payments: [] }
  openSale.set(left, 'signOut')
  await openSale.written()
  if (payments.length) disk.rows.set('openSale', JSON.stringify({ ...left, payments }))
  await page.type('手机号/授权账号', 'li@demo.com')
  await page.type('密码', 'secret')
  page
    .find('登录')
    .closest('form')!
    .dispatchEvent(new Event('submit', { cancelable: true }))
  await vi.waitFor(() => expect(page.stack.top?.route).toBe('pages/home/home'), 20_000)
  expect(openSale.get()?.payments).toEqual(payments.length ? payments : undefined)
})

test("a late answer about the last sale doesn't clear the next one after the till was reopened", async () => {
  const sold = { items: [{ id: 5, billCode: 'XS0' }], totalCount: 1 }
  let answerLate = () => {}
  const late = new Promise((resolve) => (answerLate = () => resolve(sold)))
  const answers = [late, sold]
  disk.rows.set(
    'openSale',
    JSON.stringify({
      ...paid,
      payments: [],
      sale: { POSMainTableData: { billCode: 'XS0' }, commodityCollectionData: [{ seq: 1, qty: 1, skuId: 11 }] },
    }),
  )
  const till = '/pages/mobilePOS/POSCashier/POSCashier'
  page = await open(till, { posLogin: login }, { 'SdPosOrder/AppQueryOnDuty': () => answers.shift() })
  await vi.waitFor(() => expect(answers).toHaveLength(1))
  await page.stack.relaunch(till)
  await vi.waitFor(() => expect(page.text()).toContain('扫描商品开始收银'))
  await page.type('扫描或输入条码', '6901')
  await page.tap('查询')
  await vi.waitFor(() => expect(page.text()).toContain('共 1 件'))
  answerLate()
  await page.settle()
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(page.text()).toContain('共 1 件')
})
