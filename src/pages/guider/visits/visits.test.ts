import { afterEach, expect, test, vi } from 'vitest'
import { noConnection, openPage, type Sent } from '#test/openPage'
import { rateText } from './visits'
import './VisitResultPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page?.close())

test.each([
  [0.5, '50'],
  [0.1234, '12.34'],
  [0.07, '7.00'],
  [0.123, '12.30'],
])('a rate of %d is %s per cent', (rate, text) => expect(rateText(rate)).toBe(text))

test('the first call to a member is saved as a new record, and no earlier one is requested', async () => {
  const save = 'GuiderV2ResturnvisitTask/CreateResturnvisitCord'
  page = await openPage('/pages/guider/returnVisitResult/returnVisitResult?id=5&memberId=7', {
    storage: { Authorization: 'G', guiderMess: { employeeId: 1002 } },
    replies: {
      'GuiderV2Login/GetModulesTree': [{ moduleCode: 'guider' }],
      'GuiderV2Login/GetParaByCode': null,
      [save]: true,
    },
  })
  // The number to call stands on the member's page.
  await page.tap('会员详情')
  expect(page.stack.top?.address).toBe('pages/guider/memberDetails/memberDetails?details=7')
  await page.stack.back()
  await page.tap('电话回访', '已访受欢迎', '保存')
  expect(page.sent(save)).toEqual([{ taskId: 5, memberId: 7, recordId: 0, modeId: 2, resultId: 3, remark: '' }])
})

test('the result of a call stays in its form until it is saved, and leaving the form asks first', async () => {
  let kept: object = { modeId: 0, resultId: 0, remark: '' }
  const save = 'GuiderV2ResturnvisitTask/CreateResturnvisitCord'
  page = await openPage('/pages/guider/returnVisitResult/returnVisitResult?id=5&memberId=7&recordId=9', {
    storage: { Authorization: 'G', guiderMess: { employeeId: 1002 } },
    replies: {
      'GuiderV2Login/GetModulesTree': [{ moduleCode: 'guider' }],
      'GuiderV2Login/GetParaByCode': null,
      'GuiderV2ResturnvisitTask/GetResturnvisitCord': () => kept,
      [save]: noConnection(),
    },
  })
  await page.tap('保存')
  expect([page.text().includes('选择回访方式和回访结果'), page.sent(save)]).toEqual([true, []])
  await page.tap('电话回访', '已访受欢迎', '保存')
  expect(page.find('电话回访').getAttribute('aria-checked')).toBe('true')
  void page.stack.mayClear()
  await page.settle()
  await page.tap('继续编辑')
  const back = vi.spyOn(page.stack, 'back')
  page.replies[save] = ({ fields }: Sent) => ((kept = fields), noConnection())
  await page.tap('保存')
  expect(page.sent(save).at(-1)).toEqual({ taskId: 5, memberId: 7, recordId: '9', modeId: 2, resultId: 3, remark: '' })
  expect([page.text().includes('没有收到保存结果'), back.mock.calls]).toEqual([true, []])
  page.replies[save] = true
  await page.tap('保存')
  expect(page.sent(save).at(-1)).toMatchObject({ modeId: 2, resultId: 3 })
  expect(back).toHaveBeenCalled()
})
