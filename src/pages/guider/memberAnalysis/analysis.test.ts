import { afterEach, expect, test } from 'vitest'
import { openPage } from '#test/openPage'
import './AnalysisPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page?.close())

test.each([
  [{ dtlId: 4, id: 9 }, 4],
  [{ dtlId: 0, id: 4 }, 4],
  [{ dtlId: null }, undefined],
])('the member segment %j never opens the list of all members', async (numbers, dtlId) => {
  const segment = { ...numbers, name: '高价值', memberQty: 12, memberQtyRate: 0.1 }
  const members = 'GuiderV2MemberService/GetMemberListBySerEmployee'
  page = await openPage('/pages/guider/consumptionAnalysis/consumptionAnalysis', {
    storage: { Authorization: 'G', guiderMess: { employeeId: 1002 } },
    replies: {
      'GuiderV2Login/GetModulesTree': [{ moduleCode: 'guider' }],
      'GuiderV2Login/GetParaByCode': null,
      'GuiderV2MemberService/GetMemberListBySerReport': [segment],
      'GuiderV2MemberService/GetMemberListBySerReportDetail': [segment],
      [members]: { items: [], totalCount: 0 },
    },
  })
  await page.tap('明细', '高价值')
  expect(page.sent(members).map((query) => query.dtlId)).toEqual(dtlId ? [dtlId] : [])
})
