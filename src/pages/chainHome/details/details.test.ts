import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settings } from '@/api'
import { pages } from '@/platform'
import { openPage, plain } from '#test/openPage'
import { storage } from '#test/storage'
import './DetailsPage.vue'

const data = (found: unknown) => plain({ code: 200, message: '', data: found })
const rows = [
  { ouId: 311, ouName: '杭州分公司', todayAmount: 7.5, yoyTodayAmount: -2 },
  { ouName: '合计', todayAmount: 9, yoyTodayAmount: null },
]
const groups = [
  [
    { ouId: 311, ouName: '杭州分公司', pl: '罐数' },
    { ouId: 311, ouName: '杭州分公司', pl: '新客' },
  ],
  [{ ouName: '合计', pl: '罐数' }],
]
let page: Awaited<ReturnType<typeof openPage>>
const open = async (roleType = 'company') => {
  const details = (request: { body: { type: number } }) => data([5, 6].includes(request.body.type) ? groups : rows)
  page = await openPage('pages/kivoHome/pages/jituanyewuDetails', {
    storage: { roleType },
    replies: {
      'groupPage/businessDetails': details,
      'salesmanPageNew/businessDetails': details,
      'managerHomePage/query': data([
        {
          ouParentName: '华东',
          children: [
            { ouId: 311, ouName: '杭州分公司' },
            { ouId: 312, ouName: '上海分公司' },
          ],
        },
      ]),
      'ModuleManagement/GetModulesTree': plain(
        ['appRetailAnlyize', 'retailAnalysisSalesPerson'].map((moduleCode) => ({ moduleCode, childNodes: [] })),
      ),
    },
  })
  await page.settle()
}
const asked = () => page.sent('groupPage/businessDetails')
beforeEach(() => void (settings.chainGateway = 'https://chain.test'))
afterEach(() => page.close())

test.each([
  ['company', '/pages/Report/RetailInquiry/RetailInquiry?isHomePage=1', { goWho: 2, isHomePage: true }],
  ['salesman', '/pages/Report/RetailInquiry/salesManRetailInquiry?isHomePage=1', { formSalesMan: true }],
])(
  'for the role %s an organisation’s row opens its inquiry, and the total’s row opens nothing',
  async (role, address, handed) => {
    await open(role)
    const opened = vi.spyOn(pages.root, 'open').mockResolvedValue(true)
    await page.tap('合计')
    expect(opened).not.toHaveBeenCalled()
    await page.tap('杭州分公司')
    expect([opened.mock.lastCall![0], storage.get('homePageDataXy')]).toEqual([address, { ...rows[0], ...handed }])
    opened.mockRestore()
  },
)

test('each type loads once in its own order, and taps sort a column up, then down, then no more', async () => {
  await open()
  expect(asked()).toEqual([
    { userId: 101, roleType: 'company', type: 4, isSort: { todayAmount: 'desc' }, searchKey: '', OuIds: [] },
  ])
  await page.tap('核心')
  expect(asked().slice(1)).toEqual([expect.objectContaining({ type: 5, isSort: { yearAmount: 'desc' }, kind: '罐数' })])
  await page.tap('全部组织', '上海分公司', '确定')
  expect(asked().at(-1)).toMatchObject({ OuIds: [311] })
  await page.tap('省区')
  const before = asked().length
  await page.tap('今日排序', '今日排序', '今日排序')
  expect(
    asked()
      .slice(before)
      .map(({ isSort }) => isSort),
  ).toEqual([{ todayAmount: 'asc' }, { todayAmount: 'desc' }])
})
