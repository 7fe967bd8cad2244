import { afterEach, expect, test, vi } from 'vitest'
import { hideToast } from '@/platform'
import { noConnection, openPage, refused } from '#test/openPage'
import { storage } from '#test/storage'
import { loadRanking, progressOf } from './commissions'
import { amountFault, available, type Totals } from './withdrawal'
import './WithdrawPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => {
  hideToast()
  page?.close()
})

test.each([
  ['', undefined],
  ['12.5', undefined],
  ['100', undefined],
  ['100.01', '超过可提现金额'],
  ['1.234', '金额最多两位小数'],
  ['1,5', '请输入正确的金额'],
])('withdrawing "%s" of 100 yuan leads to the message: %s', (typed, fault) => {
  expect(amountFault(typed, 100)?.[1]).toBe(fault)
})

test.each([
  [60.129, 60.12],
  [1238795.8599999999, 1238795.86],
  [0.29, 0.29],
  [80, 80],
])('of %d yuan, the whole cents can be withdrawn', (settlementAmount, most) => {
  const all = available({ settlementAmount } as Totals)
  expect([all, amountFault(String(all), all)]).toEqual([most, undefined])
})

test('a commission rule shows what is missing to its next stage, and nothing after the last one', () => {
  const stage = (start: number, end: number) => ({
    completionAmountStart: start,
    completionAmountEnd: end,
    completionRateStart: start / 10,
    completionRateEnd: end / 10,
  })
  const rule = { bypersonDtlList: [stage(0, 400), stage(400, 1000)], completionAmount: 250.5, completionRate: 120 }
  expect(progressOf(rule, false)).toMatchObject({ next: 400, missing: 149.5, percent: 25.05, marks: [0, 400, 1000] })
  expect(progressOf(rule, true)).toMatchObject({ missing: 0, percent: 100 })
})

const money = { settlementAmount: 80, withdrawAmount: 60.5 }
const apply = 'CommissionManagement/ApplyCommissionWithdraw'
const records = 'CommissionManagement/SearchCommissionWithdrawDtlByEm'
const open = async (replies: object, address = 'withdrawalApplication/withdrawalApplication') =>
  void (page = await openPage(`/pages/guider/${address}`, {
    storage: { Authorization: 'G', guiderMess: { groupId: 1, employeeId: 1002, employeeOuId: 3 } },
    replies: {
      'GuiderV2Login/GetModulesTree': [{ moduleCode: 'guider' }],
      'GuiderV2Login/GetParaByCode': null,
      'CommissionManagement/SearchTotalDataOfCommission': money,
      [records]: { items: [], totalCount: 0 },
      ...replies,
    },
  }))

const asked = () => page.sent(apply).length
async function withdraw() {
  await page.tap('提现')
  ;[...document.querySelectorAll('button')]
    .filter(({ textContent }) => textContent?.trim() === '提现')
    .at(-1)!
    .click()
  await vi.waitFor(() => expect(document.querySelector('.loading-mask')).toBeNull())
  await page.settle()
}

test('a withdrawal without an answer is repeated only if the records lack it after two minutes', async () => {
  await open({ [apply]: noConnection() })
  await page.tap('全部提现', '提现', '确定提现 ¥60.50 吗？')
  await page.tap('取消')
  expect(asked()).toBe(0)
  await withdraw()
  expect(page.sent(apply)).toEqual([{ groupId: 1, employeeId: 3, withdrawAmount: 60.5 }])
  expect(page.text()).toContain('没有收到结果')
  // The attempt belongs to this guide. Its result isn't requested for another guide on this device.
  expect(storage.get('attempt:withdrawal 1002')).toBeTruthy()
  await withdraw()
  expect(asked()).toBe(1)
  vi.useFakeTimers({ now: Date.now() + 121_000, toFake: ['Date'] })
  await withdraw()
  expect(asked()).toBe(2)
  vi.useRealTimers()
})

test('a withdrawal that is in the records counts as submitted, though its answer had no result', async () => {
  const before = { billCode: 'TX1', withdrawAmount: 60.5, createdTime: '2026-12-01T03:00:00Z', withdrawalStatus: 2 }
  await open({ [records]: { items: [before], totalCount: 1 } })
  page.replies[apply] = () => {
    const made = { ...before, billCode: 'TX2', createdTime: '2026-12-24T03:00:00Z', withdrawalStatus: 1 }
    page.replies[records] = { items: [made, before], totalCount: 2 }
    return null
  }
  await page.tap('全部提现')
  await withdraw()
  expect([page.text().includes('已提交'), page.text().includes('提现失败'), asked()]).toEqual([true, false, 1])
})

test('a guide below the first ten also sees their own rank, except in a single rule’s ranking', async () => {
  await open({
    [apply]: refused(''),
    'ScCommissionEnquiryManagement/GetCommissionTypeRank': ({ fields }: { fields: { isReturnRank: boolean } }) => ({
      dtl: fields.isReturnRank
        ? [{ rankNum: 14, employeeId: 1002, sumCommissionAmount: 3 }]
        : [{ rankNum: 1, employeeId: 7 }],
    }),
  })
  expect((await loadRanking({ startDate: '', endDate: '' })).own).toMatchObject({ rankNum: 14, sumCommissionAmount: 3 })
  expect((await loadRanking({ startDate: '', endDate: '' }, 5)).own).toBeUndefined()
})

test('a commission rule without an end shows no last day, and several are compared in a table', async () => {
  const days = { effectiveStart: '2026-12-01', effectiveEnd: '3000-12-31T00:00:00Z' }
  const tactics = ['冬季', '新春'].map((tacticName, id) => ({ id, tacticName, commissionAmount: 7 + id, ...days }))
  await open(
    {
      'ScCommissionEnquiryManagement/GetMyCommission': { tacticList: tactics },
      'ScCommissionEnquiryManagement/GetCommissionTypeRank': { dtl: [] },
    },
    'myEarnings/myEarnings',
  )
  expect(page.text()).toContain('2026/12/01 至 -')
  expect(page.text()).toMatch(/佣金 冬季 2026\/12\/01 ~- 7 新春 2026\/12\/01 ~- 8 /)
})

test('a guide who loads failed earnings again also sees their rank', async () => {
  const [earnings, ranks] = ['GetMyCommission', 'GetCommissionTypeRank'].map(
    (name) => `ScCommissionEnquiryManagement/${name}`,
  )
  await open({ [earnings]: noConnection(), [ranks]: noConnection() }, 'myEarnings/myEarnings')
  Object.assign(page.replies, { [earnings]: {}, [ranks]: { dtl: [{ rankNum: 14 }] } })
  await page.tap('加载失败，点此重试')
  expect(page.text()).toContain('我的排名 14')
})
