import { afterEach, expect, test, vi } from 'vitest'
import { noConnection, openPage, plain, refused, storeUser, type Replies } from '#test/openPage'
import { storage } from '#test/storage'
import { updateToday } from '@/store'
import { rankQuery, recentMonths, rankNr, recentWeeks, type RankQuestion } from './ranking'
import './LoginPage.vue'
import './GuiderShell.vue'
import './RankingTab.vue'
import './ResetPasswordPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page?.close())

const guider = {
  employeeId: 1002,
  employeeOuId: 3,
  shopIdList: [11, 12],
  isManager: true,
  wxName: '李敏',
  mallUrl: 'https://mall.test',
}
const rights = (...codes: string[]) => codes.map((moduleCode) => ({ moduleCode }))
const withToken = {
  reply: () =>
    new Response(JSON.stringify({ success: true, result: guider }), {
      headers: { 'content-type': 'application/json', authorization: 'G' },
    }),
}
const signIn = () => Object.assign(plain({}), withToken)
const open = (address: string, replies: Replies) =>
  openPage(address, {
    user: storeUser,
    storage: { CurrentShop: { id: 11, name: '人民路店' }, CurrentShopID: 11 },
    replies: {
      'GuiderV2Login/AppEmployeeLogin': signIn(),
      'GuiderV2Login/GetParaByCode': null,
      'GuiderV2/HomePage': { todaySaleAmount: 1234.5 },
      'GuiderV2MemberService/GetMemberListBySerEmployee': { items: [], totalCount: 0 },
      ...replies,
    },
  })

test('signing in opens the guide’s figures, even when the mall doesn’t answer', async () => {
  page = await open('/pages/guider/login/login', { 'GuiderV2Login/GetModulesTree': rights('guider_member') })
  await vi.waitFor(() => expect(page.text()).toContain('1,234.50'))
  expect(page.stack.pages.map(({ route }) => route)).toEqual(['pages/guider/customBar/customBar'])
  expect(page.sent('GuiderV2/HomePage')).toEqual([{ shopId: 11 }])
  expect(page.text()).toContain('会员')
  expect(page.text()).not.toContain('排行榜')
})

test('an employee without rights can sign in as another guide, and a refusal keeps typed text', async () => {
  page = await open('/pages/guider/login/login', {
    'GuiderV2Login/GetModulesTree': [],
    'GuiderV2Login/Login': refused('手机号或密码错误'),
  })
  await vi.waitFor(() => expect(page.text()).toContain('暂无权限'))
  await page.type('手机号', '139')
  await page.type('密码', 'P')
  await page.tap('登录')
  expect(page.text()).toContain('手机号或密码错误')
  expect((page.find('手机号') as HTMLInputElement).value).toBe('139')

  const authorization = `.${btoa(JSON.stringify({ employeeId: 1003 }))}.`
  page.replies['GuiderV2Login/Login'] = Object.assign(plain({}), {
    reply: () =>
      new Response(JSON.stringify({ success: true, result: [] }), {
        headers: { 'content-type': 'application/json', authorization },
      }),
  })
  page.replies['GuiderV2Login/GetModulesTree'] = rights('guider_member')
  page.replies['GuiderV2/HomePage'] = { todaySaleAmount: 77 }
  await page.tap('登录')
  await vi.waitFor(() => expect(page.text()).toContain('77.00'))
})

test('a figure of the month opens its chart; waiting orders only open with the right to see them', async () => {
  page = await openPage('/pages/guider/customBar/customBar?index=my', {
    storage: { Authorization: 'F', guiderMess: guider },
    replies: {
      'GuiderV2Login/GetModulesTree': rights('guider_performance'),
      'GuiderV2Login/GetParaByCode': null,
      'GuiderV2PersonalSerivce/MonthOverview': { billCount: 31 },
      '/mobile/index.php': plain({ code: 200, datas: { wait_refund: 2 } }),
    },
  })
  await page.tap('单数')
  expect(page.stack.top!.address).toContain('myperformance?id=1')
  await page.stack.back()
  await page.settle()
  await page.tap('待退款')
  expect(page.text()).toContain('功能尚未启用')
})

test('a member without a nickname opens as a member, and a customer without a name has a picture', async () => {
  const nobody = { memberName: null, nickName: null, portraitUrl: null }
  page = await openPage('/pages/guider/customBar/customBar?index=member', {
    storage: { Authorization: 'F', guiderMess: guider, CurrentShop: { id: 11, name: '人民路店' }, CurrentShopID: 11 },
    replies: {
      'GuiderV2Login/GetModulesTree': rights('guider_member'),
      'GuiderV2Login/GetParaByCode': null,
      'GuiderV2MemberService/GetEmployeeFriend': { totalCount: 2 },
      'GuiderV2MemberService/GetMemberListBySerEmployee': {
        items: [
          { ...nobody, id: 7, memberName: '周岚' },
          { ...nobody, id: 0, customerId: 9 },
        ],
        totalCount: 2,
      },
    },
  })
  expect(page.text()).toContain('客 客户')
  await page.tap('周岚')
  expect(page.stack.top!.address).toContain('memberDetails?details=7')
})

test('a ranking that is left open overnight shows the new day in the morning', async () => {
  const storage = { Authorization: 'G', guiderMess: guider }
  const board = 'GuiderV2RankService/Fans'
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2027, 0, 20, 20) })
  updateToday()
  page = await openPage('pages/guider/ranking/ranking', {
    storage,
    replies: {
      'GuiderV2Login/GetModulesTree': rights('guider_mostAttractive', 'guider_ourStatistics'),
      'GuiderV2Login/GetParaByCode': null,
      [board]: { data: [], totalCount: 0, guiderData: { shopRankNr: 7 } },
    },
  })
  expect(page.text()).toContain('我的排名 7')
  page.replies[board] = refused('稍后再试')
  vi.setSystemTime(new Date(2027, 0, 21, 8))
  updateToday()
  await page.settle()
  vi.useRealTimers()
  expect(page.sent(board).map(({ dateTime }) => dateTime)).toEqual(['2027-01-20', '2027-01-21'])
  expect(page.text()).toContain('我的排名 -')
})

test('a ranking by area asks for the areas again if they could not be loaded', async () => {
  const areas = 'GuiderV2Login/GetOpAreas'
  page = await openPage('pages/guider/ranking/ranking', {
    storage: { Authorization: 'A', guiderMess: guider },
    replies: {
      'GuiderV2Login/GetModulesTree': rights('guider_mostAttractive', 'guider_ourStatistics', 'guider_region'),
      'GuiderV2Login/GetParaByCode': null,
      'GuiderV2RankService/Fans': { data: [], totalCount: 0 },
      [areas]: noConnection(),
    },
  })
  page.replies[areas] = [{ id: 12, levelNo: 2, areaName: '浙江' }]
  await page.tap('统计范围', '地区')
  await page.settle()
  expect(page.text()).toContain('浙江')
  expect(page.sent('GuiderV2RankService/Fans').at(-1)).toMatchObject({ searchType: 'OPAREA2', opAreaId: 12 })
})

test('a new code for a forgotten password is requested without the old one, which would be checked', async () => {
  const reset = 'GuiderV2Login/ResetPwd'
  page = await openPage('/pages/guider/resetPassword/resetPassword', { replies: { [reset]: refused('验证码错误') } })
  await page.type('手机号', '139')
  await page.type('验证码', '1234')
  await page.tap('获取验证码')
  expect(page.sent(reset)).toMatchObject([{ mobile: '139', verificationCode: '' }])
})

const question: RankQuestion = {
  board: 'Sale',
  scope: 'Shop',
  period: 'Today',
  week: 3,
  month: 0,
  area: { id: 12, levelNo: 2, areaName: '浙江' },
}
const sunday = new Date(2026, 11, 27, 20)
test.each([
  [{}, { shopId: 11, searchType: 'Shop', dateTime: '2026-12-27', searchDateType: 'Today', ouId: 0 }],
  [
    { scope: 'Ou', period: 'LastWeek' },
    { shopId: 0, searchType: 'Ou', dateTime: '2026-12-21', ouId: 3 },
  ],
  [
    { scope: 'OPAREA', period: 'ThisMonth', month: 1 },
    { shopId: 11, searchType: 'OPAREA2', opAreaId: 12, dateTime: '2026-11-01' },
  ],
  [
    { scope: 'OPAREA', area: undefined },
    { searchType: '', opAreaId: '' },
  ],
  [
    { scope: 'General', period: 'All' },
    { shopId: 0, searchType: 'General', dateTime: null },
  ],
] as const)('a ranking with the choices %j sends the right request', (change, fields) => {
  localStorage.setItem('guiderMess', JSON.stringify(guider))
  expect(rankQuery({ ...question, ...change } as RankQuestion, sunday)).toMatchObject(fields)
})

test('a ranking’s week ends on Sunday, and each scope shows its own rank', () => {
  expect(recentWeeks(sunday)[3].last.getDate()).toBe(27)
  expect(recentWeeks(new Date(2026, 11, 28))[3].first.getDate()).toBe(28)
  expect(recentMonths(new Date(2027, 0, 31)).slice(0, 3)).toEqual(['2027-01', '2026-12', '2026-11'])
  const row = { shopRankNr: 1, ouRankNr1: 2, opAreaRankNr1: 3, opAreaRankNr2: 4, opAreaRankNr3: 5, generalRankNr: 6 }
  expect((['Shop', 'Ou', 'OPAREA', 'General'] as const).map((scope) => rankNr(row, { ...question, scope }))).toEqual([
    1, 2, 4, 6,
  ])
})

const tokenOf = (employeeId: number) => btoa(JSON.stringify({ ...guider, wxName: '', employeeId }))
/** Opens the sign-in page above a guide's page, because the password is needed again. */
async function askAgain() {
  page = await openPage('/pages/guider/customBar/customBar?index=my', {
    user: storeUser,
    storage: { Authorization: 'F', guiderMess: guider, guideByPassword: true, textMsg: '新品到店' },
    replies: {
      'GuiderV2Login/GetModulesTree': rights('guider_member'),
      'GuiderV2Login/GetParaByCode': null,
      'GuiderV2/HomePage': { todaySaleAmount: 1 },
    },
  })
  await page.stack.open('/pages/guider/login/login?again=true')
}

test.each([
  ['the same guide goes on where they were', 1002, '/pages/guider/customBar/customBar?index=my', '新品到店'],
  [
    'another guide begins at home, without the last one’s message',
    1003,
    '/pages/guider/customBar/customBar',
    undefined,
  ],
])('after the token has run out %s', async (_case, employeeId, address, message) => {
  await askAgain()
  page.replies['GuiderV2Login/Login'] = Object.assign(plain({}), {
    reply: () =>
      new Response(JSON.stringify({ success: true, result: [] }), {
        headers: { 'content-type': 'application/json', authorization: tokenOf(employeeId) },
      }),
  })
  await page.type('手机号', '139')
  await page.type('密码', 'P')
  await page.tap('登录')
  await vi.waitFor(() => expect(page.stack.pages.map((one) => `/${one.address.replace(/^\//, '')}`)).toEqual([address]))
  expect(storage.get('textMsg')).toBe(message)
})

test('a guide who goes back instead of typing the password again leaves the guide’s pages', async () => {
  await askAgain()
  await page.stack.back()
  await vi.waitFor(() => expect(page.stack.top!.route).not.toMatch(/guider/))
})
