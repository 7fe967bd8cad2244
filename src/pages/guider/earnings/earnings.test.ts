import { afterEach, expect, test } from 'vitest'
import { hideToast } from '@/platform'
import { noConnection, openPage, refused } from '#test/openPage'
import { bestOf, progressOf } from './commissions'
import { amountFault, available, type Totals } from './withdrawal'
import './WithdrawalsPage.vue'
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
])('of 100 yuan "%s" can be withdrawn, or not: %s', (typed, fault) => {
  expect(amountFault(typed, 100)?.[1]).toBe(fault)
})

test.each([
  [60.129, 60.12],
  [1238795.8599999999, 1238795.86],
  [0.29, 0.29],
  [80, 80],
])('of %d the whole cents can be withdrawn', (settlementAmount, most) => {
  const all = available({ settlementAmount } as Totals)
  expect([all, amountFault(String(all), all)]).toEqual([most, undefined])
})

test('a rule says what is missing to the next stage, and nothing behind the last', () => {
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
const open = async (replies: object) =>
  void (page = await openPage('/pages/guider/withdrawalApplication/withdrawalApplication', {
    storage: { Authorization: 'G', guiderMess: { groupId: 1, employeeId: 1002, employeeOuId: 3 } },
    replies: {
      'GuiderV2Login/GetModulesTree': [{ moduleCode: 'guider' }],
      'GuiderV2Login/GetParaByCode': null,
      'CommissionManagement/SearchTotalDataOfCommission': money,
      [records]: { items: [], totalCount: 0 },
      ...replies,
    },
  }))

test('a withdrawal without an answer opens the records first, and isn’t asked for again before they are there', async () => {
  await open({ [apply]: noConnection(), [records]: noConnection() })
  await page.tap('全部提现', '提现', '确定提现 ¥60.5 吗？')
  await page.tap('取消')
  expect(page.sent(apply)).toEqual([])
  await page.tap('提现')
  ;[...document.querySelectorAll('button')]
    .filter(({ textContent }) => textContent?.trim() === '提现')
    .at(-1)!
    .click()
  await page.settle()
  await new Promise((resolve) => setTimeout(resolve, 30))
  expect(page.sent(apply)).toEqual([{ groupId: 1, employeeId: 3, withdrawAmount: 60.5 }])
  expect(page.stack.top!.route).toBe('pages/guider/withdrawalRecord/withdrawalRecord')
  await page.stack.redirect('/pages/guider/withdrawalApplication/withdrawalApplication')
  await new Promise((resolve) => setTimeout(resolve, 30))
  expect(page.stack.top!.route).toBe('pages/guider/withdrawalRecord/withdrawalRecord')
})

test('whoever isn’t among the first ten sees her own place all the same', async () => {
  await open({
    [apply]: refused(''),
    'ScCommissionEnquiryManagement/GetCommissionTypeRank': ({ fields }: { fields: { isReturnRank: boolean } }) => ({
      dtl: fields.isReturnRank
        ? [{ rankNum: 14, employeeId: 1002, sumCommissionAmount: 3 }]
        : [{ rankNum: 1, employeeId: 7 }],
    }),
  })
  expect((await bestOf({ startDate: '', endDate: '' })).own).toMatchObject({ rankNum: 14, sumCommissionAmount: 3 })
})
