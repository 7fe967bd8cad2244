import { afterEach, expect, test, vi } from 'vitest'
import { openPage, plain, type Replies, type Sent } from '#test/openPage'
import { updateToday } from '@/store'
import { amountText, birthText, isAfterToday, lastPurchaseText, type MemberInfo } from './member'
import './BirthdayWishesPage.vue'
import './FootprintsPage.vue'
import './MemberDetailsPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page?.close())

const member = {
  id: 7,
  ouId: 3,
  memberName: '胡欣怡',
  moblie: '138',
  birthYear: 1984,
  birthMonth: 12,
  birthDay: 25,
  expendLastTime: '0001-01-01T00:00:00',
  createdTime: '2026-01-05T02:00:00Z',
  totalExpendAmount: 12.5,
  totalExpendTime: 2,
  unitPrice: 6,
} as MemberInfo
/** Rights belong to the token with which they were loaded. */
let signIns = 0
const open = (address: string, replies: Replies = {}, codes = ['guider_memberInfo_update']) =>
  openPage(`/pages/guider/${address}`, {
    storage: { Authorization: `G${++signIns}`, guiderMess: { employeeId: 1002, mallUrl: 'https://mall.test' } },
    replies: {
      'GuiderV2Login/GetModulesTree': [{ moduleCode: 'guider' }, ...codes.map((moduleCode) => ({ moduleCode }))],
      'GuiderV2Login/GetParaByCode': null,
      'GuiderV2MemberService/GetMemberInfo': member,
      ...replies,
    },
  })

test('unknown dates and amounts aren’t shown', () => {
  expect([
    lastPurchaseText(member),
    amountText(12.5),
    amountText(12),
    birthText({ ...member, birthYear: 0, birthMonth: 0, birthDay: 0 }),
  ]).toEqual(['-', '¥12.50', '¥12', ''])
  const now = new Date(2026, 11, 24, 9)
  expect([new Date(2026, 11, 24), new Date(2026, 11, 25)].map((day) => isAfterToday(day, now))).toEqual([false, true])
})

test('a customer who is no member opens on the page for fans', async () => {
  page = await open('memberDetails/memberDetails?details=7', {
    'GuiderV2MemberService/GetMemberInfo': { ...member, id: 0, customerId: 31 },
  })
  await vi.waitFor(() => expect(page.stack.top?.address).toBe('pages/guider/fansDetail/fansDetail?customerId=31'))
})

test('without the right a function shows a message, and the birthday can’t be changed', async () => {
  page = await open('memberDetails/memberDetails?details=7', {}, [])
  expect(page.find('1984.12.25').closest('button')).toBeNull()
  await page.tap('回访明细')
  expect(page.text()).toContain('功能尚未启用')
})

test.each([
  ['answers nothing', {}, '1984.12.25'],
  ['says that there were too many changes', { success: false, desc: '超过次数' }, '生日达到修改上限'],
])('a new birthday is refused only if the service gives a reason: it %s', async (_case, answer, text) => {
  page = await open('memberDetails/memberDetails?details=7', { 'GuiderV2MemberService/UpdateMemberBirth': answer })
  await page.tap('1984.12.25', '24', '修改')
  await vi.waitFor(() =>
    expect(page.sent('GuiderV2MemberService/UpdateMemberBirth')).toMatchObject([
      { memberId: 7, birthYear: 1984, birthMonth: 12, birthDay: 24 },
    ]),
  )
  await page.settle()
  expect([page.text().includes(text), page.text().includes('保存失败')]).toEqual([true, false])
})

test('choosing the birthday that is known uses up none of the few changes', async () => {
  page = await open('memberDetails/memberDetails?details=7')
  await page.tap('1984.12.25', '25')
  expect(page.text()).not.toContain('生日的修改次数有限')
})

test('a page of a member’s footprints that failed to load can be requested again', async () => {
  let fails = false
  const footprints = ({ url }: Sent) => {
    const curpage = Number(url.searchParams.get('curpage'))
    if (fails) return plain({ code: 500, datas: { error: '商城忙' } })
    const day = { [`05-0${4 - curpage}`]: [{ goods_name: `衬衫 ${curpage}`, goods_price: '9' }] }
    return plain({ code: 200, hasmore: curpage < 3, datas: curpage < 4 ? day : {} })
  }
  page = await open('browseFootprint/browseFootprint?cardCode=K7', { '/mobile/index.php': footprints })
  const scroll = async () => {
    document.querySelector('.app-list')!.dispatchEvent(new Event('scroll'))
    await new Promise((done) => setTimeout(done, 20))
    await page.settle()
  }
  fails = true
  await scroll()
  fails = false
  await page.tap('加载失败，点此重试')
  await scroll()
  expect(page.text().match(/衬衫 \d|hasmore/g)).toEqual(['衬衫 1', '衬衫 2', '衬衫 3'])
})

test('birthdays left open overnight change to the new day, and yesterday’s ticks are gone', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2027, 0, 20, 20) })
  updateToday()
  const asks = 'GuiderV2MemberService/GetMemberListBySerEmployee'
  const born = (id: number, birthDay: number) => ({ id, memberName: `会员${id}`, birthMonth: 1, birthDay })
  page = await open('birthWarn/birthWarn', { [asks]: { items: [born(1, 20)], totalCount: 1 } })
  await page.tap('会员1')
  expect(page.text()).toContain('（1人）')
  page.replies[asks] = { items: [born(2, 21)], totalCount: 1 }
  vi.setSystemTime(new Date(2027, 0, 21, 8))
  updateToday()
  await page.settle()
  vi.useRealTimers()
  expect(page.text()).toMatch(/会员2.*今天/)
  expect(page.text()).not.toContain('（1人）')
})
