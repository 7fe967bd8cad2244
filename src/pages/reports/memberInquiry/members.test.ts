import { afterEach, expect, test, vi } from 'vitest'
import { officeUser, openPage, plain, storeUser, type Replies } from '#test/openPage'
import './MembersPage.vue'
import { rangeFault } from './members'

const list = 'pos/VarnelMemberList'
const replies: Replies = {
  'SdPosConfig/GetMemberServerConfig': { reuestUrl: 'https://erp.test/pos' },
  'ModuleManagement/GetModulesTree': plain([]),
  [list]: plain({
    code: 0,
    msg: '',
    data: [
      {
        memberId: 7,
        memberName: '王芳',
        mobile: '13900000001',
        payAmount: 5123.4,
        billCount: 9,
        integral: 800,
        registerTime: '2026-05-01T04:00:00Z',
      },
    ],
    totalCount: 1,
  }),
}
let page: Awaited<ReturnType<typeof openPage>>
const open = async (user = officeUser, storage = {}, more: Replies = {}) =>
  (page = await openPage('pages/Report/memberInquiry/memberInquiry', {
    user,
    storage,
    replies: { ...replies, ...more },
  }))
afterEach(() => page.close())

test('the office sees members only after a search, which refuses a range that ends before it begins', async () => {
  await open()
  expect(page.sent(list)).toEqual([])
  await page.tap('选择查询条件')
  await page.type('最低累计消费', '5000')
  await page.type('最高累计消费', '3000')
  await page.tap('确定')
  expect(document.body.textContent).toContain('累计消费开始值不能大于累计消费结束值')
  expect(page.sent(list)).toEqual([])
  await page.type('最高累计消费', '')
  await page.tap('确定')
  expect(page.sent(list)).toMatchObject([
    {
      payAmountStart: '5000',
      payAmountEnd: '',
      ouId: 3,
      shopId: '',
      skipCount: 0,
      maxResultCount: 10,
      RouteName: 'memberInquiry',
    },
  ])
  expect(page.text()).toMatch(/王芳.*5,123.40/)
})

test('a member is found by card or phone number, without any other condition', async () => {
  await open()
  await page.type('会员卡号或手机号', '13900000001')
  await page.tap('搜索')
  expect(page.sent(list)).toMatchObject([{ moboileOrCard: '13900000001', memberName: '' }])
  expect(page.text()).toContain('王芳')
})

test("a shop's own members are requested at once, and an error of the member system is shown", async () => {
  await open(
    storeUser,
    { CurrentShop: { id: 11, name: '人民路店', code: 'S11' } },
    { [list]: plain({ code: 7, msg: '会员系统维护中' }) },
  )
  expect(page.sent(list)).toMatchObject([{ shopId: 11, svrShopCode: 'S11' }])
  expect(document.body.textContent).toContain('会员系统维护中')
})

test('a member search reports only the first wrong range, and allows equal or open ends', () => {
  const t = (_key: string, text: string) => text
  const none = {
    billCountStart: '',
    billCountEnd: '',
    integralStart: '',
    integralEnd: '',
    payAmountStart: '',
    payAmountEnd: '',
  }
  expect(
    [
      { billCountStart: '3', billCountEnd: '3' },
      { integralStart: '9' },
      { integralStart: '10', integralEnd: '9', payAmountStart: '2', payAmountEnd: '1' },
    ].map((range) => rangeFault({ ...none, ...range }, t)),
  ).toEqual([undefined, undefined, '有效积分开始值不能大于有效积分结束值'])
})

test.each([
  ['0', ['金卡']],
  ['1', []],
])('with SD0012 set to %s the member search offers the grades %j', async (paraValue, names) => {
  await open(
    officeUser,
    {},
    {
      'BasParaConfig/GetParasByCodes': [{ paraCode: 'SD0012', paraValue }],
      'pos/VarnelGradeList': plain({ code: 0, data: [{ gradeCode: 'G', gradeName: '金卡' }], totalCount: 1 }),
    },
  )
  await page.tap('选择查询条件', '会员等级')
  await vi.waitFor(() => page.find('选会员等级'))
  await page.settle()
  expect(page.text().match(/金卡/g) ?? []).toEqual(names)
})
