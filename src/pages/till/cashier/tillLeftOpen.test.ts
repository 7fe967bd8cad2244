import { expect, test, vi } from 'vitest'
import { watchForNewVersion } from '@/platform'
import { POSCenter } from '@/pos/counter'
import { enterGoods, findGoods } from '@/pos/goods'
import { clearSale, saleName } from '@/pos/members'
import { cart, keepSale, order, sale } from '@/pos/sale'
import { leaveShift } from '@/pos/shift'
import { state, today } from '@/store'
import { gold } from '#test/member'
import { storage as onDevice } from '#test/storage'
import { login, opens } from '#test/till'
import { enter, goodsOfBefore, open, openTill, page, sellers } from '#test/tillPage'

test('a till that stood open overnight asks who sells as soon as its cart is shown', async () => {
  await open()
  state.posLogin = { ...state.posLogin, signedInOn: 'yesterday' }
  await page.stack.open('/pages/mobilePOS/estimateClarifyPage/estimateClearanceList')
  enterGoods(await findGoods('6901', (_key, text) => text), (_key, text) => text)
  await page.settle()
  expect(page.text()).not.toContain('今天还是这样吗？')
  await page.stack.back()
  await vi.waitFor(() => expect(page.text()).toContain('今天还是这样吗？'))
  await page.tap('是，继续')
})

test('a till left open overnight drops the last customer, and asks who sells today', async () => {
  const signedInOn = new Date().toDateString()
  await open({ 'EmployeeManagement/GetAllListForSelect': sellers }, { posLogin: { ...login, signedInOn } })
  state.salesman = sellers[0]
  Object.assign(sale, { memberDetail: { ...gold } })
  await page.settle()
  expect(sale.memberDetail?.cardCode).toBe(gold.cardCode)
  state.posLogin = { ...state.posLogin, signedInOn: 'yesterday' }
  today.value = 'another day'
  await vi.waitFor(() => expect(page.text()).toContain('今天还是这样吗？'))
  expect(sale.memberDetail).toBeNull()
  const newcomer = { id: 10, employeeName: '营业员10', employeeCode: '10' }
  page.replies['EmployeeManagement/GetAllListForSelect'] = [...sellers, newcomer]
  await page.tap('是，继续')
  expect(state.salesman).toBeNull()
  await vi.waitFor(() => expect(document.body.textContent).toContain('营业员10'))
  await page.tap('营业员9')
  expect(state.salesman?.id).toBe(9)
  // Goods added before the question is answered also get the salesperson who is chosen then.
  state.posLogin = { ...state.posLogin, signedInOn: 'yesterday' }
  enterGoods(await findGoods('6901', (_key, text) => text), (_key, text) => text, { qty: 2 })
  await vi.waitFor(() => expect(page.text()).toContain('今天还是这样吗？'))
  await page.tap('是，继续', '营业员8')
  await vi.waitFor(() => expect(cart()).toMatchObject([{ qty: 2, employeeId: 8 }]))
})

test.each([
  ['with shifts', 1, '本班次已交班，谁接班？', '还是 李敏 · 早班'],
  ['without shifts', 0, '今天还是这样吗？', '是，继续'],
  ['which was that of the day before', 1, '今天还是这样吗？', '是，继续', new Date().setHours(0, 0, 0, -1)],
])(
  'on the morning after a handover %s, a till asks who sells, but not on the same evening',
  async (_shop, shiftsId, question, answer, day?: number) => {
    today.value = 'the evening'
    await open({}, { posLogin: { ...login, shiftsId, signedInOn: new Date().toDateString() } })
    leaveShift(day)
    page.replies['SdPosShiftHandover/GetAll'] = { items: [{ id: 1, saleDate: new Date().toISOString() }] }
    await page.stack.open('/pages/mobilePOS/estimateClarifyPage/estimateClearanceList')
    await page.stack.back()
    await page.settle()
    expect(page.text()).not.toContain(question)
    Object.assign(sale, { memberDetail: { ...gold } })
    const nextMorning = () => {
      vi.setSystemTime(Date.now() + 86_400_000)
      today.value = new Date().toDateString()
    }
    nextMorning()
    await vi.waitFor(() => expect(page.text()).toContain(question))
    expect(sale.memberDetail).toBeNull()
    await page.tap(answer)
    await enter('6901')
    await vi.waitFor(() => expect(page.text()).toContain('共 1 件'))
    expect(page.text()).not.toContain(question)
    // That evening nobody hands over.
    clearSale()
    page.replies['SdPosShiftHandover/GetAll'] = { items: [] }
    nextMorning()
    await vi.waitFor(() => expect(page.text()).toContain('今天还是这样吗？'))
  },
)

const lastNight = (hours: number) => new Date().setHours(hours - 24, 0, 0, 0)
const handover = (hours: number) => () =>
  navigator.onLine
    ? { items: [{ id: 1, saleDate: new Date(lastNight(hours)).toISOString() }] }
    : Promise.reject(new Error('no network yet'))
test.each([
  ['has what this till sold', 1, handover(22), '本班次已交班，谁接班？'],
  ['lacks what it sold since', 1, handover(15), '今天还是这样吗？'],
  ['is not there', 1, { items: [] }, '今天还是这样吗？'],
  ['gives no answer', 1, () => new Promise(() => {}), '今天还是这样吗？'],
  ['is known once the network is there', 1, handover(22), '本班次已交班，谁接班？', 2000],
  ['is of a shop without shifts', 0, handover(22), '今天还是这样吗？'],
])(
  "a till asks the right question in the morning if a colleague's handover %s",
  async (_case, shiftsId, all, question, late = 0) => {
    vi.useFakeTimers({ toFake: ['setTimeout'], shouldAdvanceTime: true })
    const isOnline = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(!late)
    const posLogin = { ...login, shiftsId, signedInOn: new Date(lastNight(0)).toDateString() }
    const openDays = [{ login: posLogin, day: lastNight(0), last: lastNight(20) }]
    await open({ 'SdPosShiftHandover/GetAll': all }, { posLogin, openDays })
    await vi.advanceTimersByTimeAsync(late)
    isOnline.mockRestore()
    window.dispatchEvent(new Event('online'))
    await vi.advanceTimersByTimeAsync(3000 - late)
    await vi.waitFor(() => expect(page.text()).toContain(question))
  },
)

test.each([
  ['stays', '还是 李敏 · 早班', 'appMemberrecharge/index'],
  ['is relieved', '重新登录', 'login/login'],
])('a top-up after a handover first asks who is on shift, and the cashier %s', async (_who, answer, next) => {
  const rights = { NormalSales: 1, appMemberrecharge: 1 }
  await open({ 'ModuleManagement/GetButtonPermission': rights, 'EmployeeManagement/GetAllListForSelect': sellers })
  await page.tap('营业员8')
  const isTop = (route: string) => expect(page.stack.top?.route).toBe(`pages/mobilePOS/${route}`)
  // Money that a customer pays in during an open sale belongs to that sale's shift.
  await enter('6901')
  leaveShift()
  await page.tap('更多', '会员充值')
  isTop('appMemberrecharge/index')
  await page.stack.back()
  clearSale()
  await page.tap('更多', '会员充值')
  isTop('POSCashier/POSCashier')
  expect(page.text()).toContain('本班次已交班，谁接班？')
  await page.tap(answer)
  isTop(next)
  if (answer === '重新登录') return
  // The salesperson for the next goods is still to be chosen.
  await page.stack.back()
  isTop('POSCashier/POSCashier')
  expect(page.text()).toContain('选择营业员')
})

test('a till that stays open loads price notices and joint gifts anew each day', async () => {
  const asked = ['McNotifyRecordAppservice/Notify', 'McJointGiftActManagement/GetMcJointGiftActs']
  await open({ ...opens('isOpenJointGiftActivity'), [asked[1]]: [] })
  state.posLogin = { ...state.posLogin, signedInOn: 'yesterday' }
  await page.settle()
  const times = () => asked.map((path) => page.sent(path).length)
  const [notices, gifts] = times()
  today.value = 'the next day'
  await vi.waitFor(() => expect(page.text()).toContain('今天还是这样吗？'))
  await page.tap('是，继续')
  await vi.waitFor(() => expect(times()).toEqual([notices + 1, gifts + 1]))
})

test('a till that slept overnight loads promotions that begin today, even if none ran yesterday', async () => {
  await open({ 'SalesPromotion/GetRedisAllActivite': [] })
  Object.assign(page.replies, opens('isOpenBundleActivity'))
  today.value = 'the morning'
  await page.settle()
  await enter('6901')
  await vi.waitFor(() => expect(page.sent('SalesPromotion/GetRedisAllActivite')).toHaveLength(1))
})

test('a till that wakes without a network asks again a minute later which promotions run today', async () => {
  const path = 'SdGetPosConfig/GetPosSaleOpenPara'
  await open()
  const answer = page.replies[path]
  page.replies[path] = () => Promise.reject(new Error('no network yet'))
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  today.value = 'a morning without network'
  await vi.waitFor(() => expect(page.sent(path)).toHaveLength(2))
  page.replies[path] = answer
  await vi.advanceTimersByTimeAsync(61_000)
  vi.useRealTimers()
  await vi.waitFor(() => expect(page.sent(path)).toHaveLength(3))
  // No promotions run today either, so none are requested for each piece.
  await enter('6901')
  await vi.waitFor(() => expect(page.text()).toContain('共 1 件'))
  expect(page.sent('SalesPromotion/GetRedisAllActivite')).toEqual([])
})

test('a till that slept for half an hour reloads its switches, but not after a short absence', async () => {
  const path = 'SdPosConfig/GetPosSaleOpenPara'
  await open()
  const look = async () => {
    document.dispatchEvent(new Event('visibilitychange'))
    await page.settle()
    return page.sent(path).length
  }
  const asked = await look()
  POSCenter.POSFunctionActivationDeactivationManagement.updateTime = Date.now() - 1_900_000
  expect([await look(), await look()]).toEqual([asked + 1, asked + 1])
})

test('an order taken from hold right after a handover keeps its salesperson', async () => {
  await open({}, { posLogin: { ...login, signedInOn: new Date().toDateString() } })
  const [usual, colleague] = [state.salesman, { id: 9, employeeName: '营业员9', employeeCode: '9' }]
  leaveShift()
  state.salesman = colleague
  enterGoods(await findGoods('6901', (_key, text) => text), (_key, text) => text)
  Object.assign(sale, { sdPosCacheorder: { id: 5, billCode: 'XS5' } })
  await vi.waitFor(() => expect(page.text()).toContain('本班次已交班，谁接班？'))
  await page.tap('还是 李敏 · 早班')
  expect([cart()[0].employeeId, state.salesman?.id]).toEqual([9, 9])
  clearSale()
  expect(state.salesman?.id).toBe(usual?.id)
})

test('a till that is never left takes a new version after a handover, once its cart is empty', async () => {
  const reload = vi.spyOn(location, 'reload').mockImplementation(() => {})
  watchForNewVersion((worker) => (worker.onNeedReload!(), async () => {}))
  await open({}, { posLogin: { ...login, signedInOn: new Date().toDateString() } })
  const lookAway = async () => {
    await page.stack.open('/pages/mobilePOS/estimateClarifyPage/estimateClearanceList')
    await page.stack.back()
    await page.settle()
  }
  await lookAway()
  enterGoods(await findGoods('6901', (_key, text) => text), (_key, text) => text)
  leaveShift()
  await lookAway()
  expect(reload).not.toHaveBeenCalled()
  clearSale()
  vi.useFakeTimers({ toFake: ['setTimeout'], shouldAdvanceTime: true })
  await lookAway()
  expect(reload).toHaveBeenCalledOnce()
  reload.mockRestore()
  // The mask of the update would hold up the next tests.
  await vi.advanceTimersByTimeAsync(20_000)
})

test('a sale without goods keeps its name after a reload, so that typed input is found again', async () => {
  await open({}, { saleName: 'first' })
  expect(saleName()).toBe('first')
})

const noon = new Date().setHours(12, 0, 0, 0)
const minute = 60_000
/** Opens the till at noon with a sale that was left open. */
async function comeBack(kept: { at?: number; sale?: object; payments?: object[] }, now = noon, posLogin = login) {
  vi.useFakeTimers({ toFake: ['Date'], now })
  await openTill(
    { 'EmployeeManagement/GetAllListForSelect': sellers },
    {
      posLogin,
      openSale: { posLogin, sale: goodsOfBefore, payments: [], ...kept },
      'codes:till': { waiting: [], refused: [{ code: '6903', reason: '没有找到', at: kept.at ?? now }] },
    },
  )
  await vi.waitFor(() => expect(page.text()).toMatch(/共 \d 件/))
  await page.settle()
  vi.useRealTimers()
}

test.each([
  ['ten minutes ago, and are there', { at: noon - 9 * minute }, '共 2 件'],
  ['by the version before, and are there', {}, '共 2 件'],
  ['yesterday, and are gone', { at: noon - 24 * 60 * minute }, '共 0 件'],
])('the till asks nothing about goods that were left in the cart %s', async (_when, kept, words) => {
  await comeBack(kept)
  expect(page.text()).toContain(words)
  expect(page.text()).not.toContain('顾客还在吗')
  // Refused pieces are removed with the goods in the cart.
  expect(page.text().includes('没有计入')).toBe(words === '共 2 件')
  // Yesterday's salesperson may not be here.
  expect(state.salesman?.id).toBe(words === '共 0 件' ? undefined : 8)
})

test.each([
  ['清空商品', 0],
  ['继续收银', 2],
])('the till asks once about goods left in the cart for over ten minutes, with the answer %s', async (answer, qty) => {
  const at = noon - 11 * minute
  await comeBack({ at })
  expect(page.text()).toContain('11:49 的 2 件商品还没有结算，顾客还在吗？')
  // The time stays, so each start of the till asks again until the question is answered.
  keepSale()
  expect(onDevice.get('openSale').at).toBe(at)
  await page.tap(answer)
  expect(order().qty).toBe(qty)
  expect(onDevice.get('openSale')?.at).not.toBe(at)
})

test('a till in use past midnight asks first about goods in the cart, and then who sells', async () => {
  const midnight = new Date().setHours(0, 0, 0, 0)
  await comeBack({ at: midnight - 10 * minute }, midnight + 5 * minute, { ...login, signedInOn: 'yesterday' })
  expect(page.text()).toContain('23:50 的 2 件商品还没有结算，顾客还在吗？')
  // Signing in again would leave the first question unanswered.
  expect(page.text()).not.toContain('今天还是这样吗？')
  await page.tap('继续收银')
  await vi.waitFor(() => expect(page.text()).toContain('今天还是这样吗？'))
})

test('a member left without goods is removed, and a partly paid sale shows whose it is', async () => {
  await comeBack({ at: noon - 11 * minute, sale: { memberDetail: gold } })
  expect(sale.memberDetail).toBeNull()
  page.close()
  const payments = [{ payTypeid: 0, paymentId: 901, paymentName: '现金', amount: 50, currencyId: 1 }]
  await comeBack({ at: noon - 11 * minute, sale: { ...goodsOfBefore, memberDetail: gold }, payments })
  await vi.waitFor(() => expect(page.text()).toMatch(/11:49 · 王芳 · 共 2 件/))
  expect(page.text()).not.toContain('顾客还在吗')
})
