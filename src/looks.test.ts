import { afterEach, expect, test, vi } from 'vitest'
import { settings } from '@/api'
import '@/dashboards/StoreDashboard.vue'
import { updateToday } from '@/store'
import { openPage, plain, storeUser, type Replies } from '#test/openPage'
import './pages/chainHome/home/HomePage.vue'
import './pages/guider/bookings/BookingsPage.vue'
import './pages/guider/earnings/FlowPage.vue'
import './pages/guider/home/GuiderShell.vue'
import './pages/guider/home/RankingTab.vue'
import './pages/guider/members/BirthdayWishesPage.vue'
import './pages/masterData/barcodeLabels/LogPage.vue'
import './pages/reports/biHome/BiPage.vue'
import './pages/smartMachine/home/SmartMachineHome.vue'
import './pages/smartMachine/stockRepl/RefillsPage.vue'
import './pages/smartMachine/workbench/MachinesPage.vue'
import './pages/stock/home/StoreAffairsPage.vue'
import './pages/stock/toDoList/ToDoListPage.vue'
import './pages/toDos/MessageList.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => {
  page.close()
  vi.restoreAllMocks()
  vi.useRealTimers()
  updateToday()
})

const guider = { employeeId: 1002, employeeOuId: 3, shopIdList: [11], isManager: true, wxName: '李敏' }
const storage = {
  Authorization: 'G',
  CurrentShop: { id: 11, name: '人民路店', code: 'S11' },
  guiderMess: guider,
  RoomServiceParams: { id: 71, ouName: '西湖宾馆' },
}
const rights = ['guider_mostAttractive', 'guider_ourStatistics', 'guider_order'].map((moduleCode) => ({ moduleCode }))
const replies: Replies = {
  'GuiderV2Login/GetModulesTree': rights,
  'GuiderV2Login/GetParaByCode': null,
  'GuiderV2MemberService/GetMemberListBySerEmployee': { items: [], totalCount: 0 },
  'ModuleManagement/GetModulesTree': plain([]),
}
const messages = 'MsgBillconfig/GetBillMsgPageList'
const toDo = { id: 7, billName: '调拨申请单', auditBillCode: 'DS1', sendTime: '2026-12-24T08:00:00' }
const machine = { id: 5, stockId: 50, vendorCode: 'V5', mapName: '大堂', connStatus: 1, slots: [] }

test.each<[string, string, string, object]>([
  ['to-dos', 'pages/workTask/agency/agency', messages, { items: [toDo], totalCount: 1 }],
  ['the number of to-dos', 'pages/inv/toDoList/toDoList', messages, { items: [toDo], totalCount: 1 }],
  ['the number of to-dos in 店务', 'pages/inv/index/index', messages, { items: [toDo], totalCount: 1 }],
  ['the shop’s sales', 'pages/BI/index/index', 'StoreEndManagement/SalesSummaryDetails', { totalAmount: 12 }],
  ['a guide’s sales', 'pages/guider/customBar/customBar', 'GuiderV2/HomePage', { todaySaleAmount: 12 }],
  [
    'a guide’s month',
    'pages/guider/customBar/customBar?index=my',
    'GuiderV2PersonalSerivce/MonthOverview',
    { billCount: 12 },
  ],
  [
    'a guide’s place',
    'pages/guider/ranking/ranking',
    'GuiderV2RankService/Fans',
    { data: [], totalCount: 0, guiderData: { shopRankNr: 12 } },
  ],
  ['machines', 'pages/smartMachine/machineList', 'AuvVendor/GetAll', { items: [machine], totalCount: 1 }],
  [
    'empty machines',
    'pages/smartMachine/stockRepl/stockReplList',
    'AuvVendor/GetAll',
    { items: [machine], totalCount: 1 },
  ],
])(
  'unlocking the phone requests %s again, and the page stays as it was until the answer',
  async (_what, route, method, answer) => {
    page = await openPage(route, { user: storeUser, storage, replies: { ...replies, [method]: answer } })
    await page.settle()
    const [before, asked] = [page.text(), page.sent(method).length]
    expect(asked).toBeGreaterThan(0)
    page.replies[method] = () => new Promise(() => {})
    document.dispatchEvent(new Event('visibilitychange'))
    await page.settle()
    expect(page.sent(method).length).toBeGreaterThan(asked)
    expect(page.text()).toBe(before)
  },
)

test('a page that was looked at offline loads once the network is back, if it is still visible', async () => {
  page = await openPage('pages/workTask/agency/agency', {
    user: storeUser,
    replies: { ...replies, [messages]: { items: [toDo], totalCount: 1 } },
  })
  await page.settle()
  const asked = page.sent(messages).length
  const isOnline = vi.spyOn(navigator, 'onLine', 'get')
  const visibility = vi.spyOn(document, 'visibilityState', 'get')
  const turn = async (now: 'visible' | 'hidden') => {
    visibility.mockReturnValue(now)
    document.dispatchEvent(new Event('visibilitychange'))
    await page.settle()
  }
  const connect = async (now: boolean) => {
    isOnline.mockReturnValue(now)
    window.dispatchEvent(new Event(now ? 'online' : 'offline'))
    await page.settle()
    return page.sent(messages).length - asked
  }
  await connect(false)
  await turn('visible')
  await turn('hidden')
  expect(await connect(true)).toBe(0)

  await connect(false)
  await turn('visible')
  await turn('visible')
  expect(await connect(false)).toBe(0)
  expect(await connect(true)).toBe(1)
  // Regaining the network doesn't count as a look at the page.
  await connect(false)
  expect(await connect(true)).toBe(1)
})

const freeDays = 'GuiderV2ReservationService/SearchIsFullDayForEmployee'
const members = 'GuiderV2MemberService/GetMemberListBySerEmployee'
const ofChain = (data: unknown) => plain({ code: 200, message: '', data })
const chain: Replies = {
  'page/query': ofChain({ data: [{ name: '门店', moduleCode: 'appFirstScreen.shopEmployee' }] }),
  'category/list': ofChain([]),
}
test.each<[string, string, string, unknown]>([
  ['a guide’s sales', 'pages/guider/customBar/customBar', 'GuiderV2/HomePage', { todaySaleAmount: 12 }],
  ['a guide’s month', 'pages/guider/customBar/customBar?index=my', 'GuiderV2PersonalSerivce/MonthOverview', {}],
  ['a guide’s place', 'pages/guider/ranking/ranking', 'GuiderV2RankService/Fans', { guiderData: { shopRankNr: 12 } }],
  ['a guide’s bookings', 'pages/guider/myBooking/myBooking', freeDays, []],
  ['birthdays', 'pages/guider/birthWarn/birthWarn', members, { items: [{ id: 1, memberName: '周岚' }], totalCount: 1 }],
  ['the shop’s sales', 'pages/BI/index/index', 'StoreEndManagement/SalesSummaryDetails', { totalAmount: 12 }],
  ['the chain’s home', 'pages/kivoHome/kivoHome', 'employee/performance', ofChain({ sale: { todayAmount: 12 } })],
  ['robots', 'pages/smartMachine/smartMachineHome', 'AuvOrder/GetAppHome', { orderCompletedRate: 0.5 }],
  [
    'a list by days',
    'pages/BasicData/BasicMoudle/printBarcode/log',
    'PrintTemplateManagement/GetBarcodePrintLog',
    { items: [], totalCount: 0 },
  ],
])(
  'a page left open overnight waits for the network before it loads the new day: %s',
  async (_what, route, method, answer) => {
    settings.chainGateway = 'https://chain.test'
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(2027, 0, 20, 20) })
    updateToday()
    page = await openPage(route, { user: storeUser, storage, replies: { ...replies, ...chain, [method]: answer } })
    await page.settle()
    const [before, asked] = [page.text(), page.sent(method).length]
    expect(asked).toBeGreaterThan(0)

    const isOnline = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
    vi.setSystemTime(new Date(2027, 0, 21, 8))
    document.dispatchEvent(new Event('visibilitychange'))
    await page.settle()
    expect([page.text(), page.sent(method).length]).toEqual([before, asked])

    isOnline.mockReturnValue(true)
    window.dispatchEvent(new Event('online'))
    await page.settle()
    expect(page.sent(method).length).toBeGreaterThan(asked)
  },
)
