import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settings } from '@/api'
import { pages } from '@/platform'
import { openPage, plain, type Replies } from '#test/openPage'
import './LowYieldPage.vue'

const data = (found: unknown) => plain({ code: 200, message: '', data: found })
const areas = [
  { id: 1, areaName: '华东', childItems: [{ id: 11, areaName: '浙江', childItems: null }] },
  { id: 2, areaName: '华南', childItems: null },
]
const companies = [{ id: 311, ouName: '杭州分公司', children: [{ id: 3111, ouName: '萧山办事处' }] }]
const rows = [
  {
    ouId: 311,
    ouName: '杭州分公司',
    areaName: '浙江',
    coreMilkQty: 20,
    coreMilkProportion: 12.5,
    coreMilkNum: 3,
    coreMilkNumProportion: null,
  },
]
let page: Awaited<ReturnType<typeof openPage>>
const open = async (storage: object, replies: Replies = {}) => {
  page = await openPage('pages/kivoHome/pages/jituanyewDiGuanDiXin', {
    storage: { roleType: 'manager', isHaveKivoThreePermission: { isHaveMilk: true }, ...storage },
    replies: {
      'OpAreaManagement/GetTreeByOuId': areas,
      'OuManagement/GetTreeWithOuType': [{ id: 31, ouName: '华东公司', children: companies }],
      'managerPage/coreLowYield': data(rows),
      'salesmanPageNew/coreLowYield': data(rows),
      ...replies,
    },
  })
  await page.settle()
}
const asked = () => page.sent('managerPage/coreLowYield')
beforeEach(() => void (settings.chainGateway = 'https://chain.test'))
afterEach(() => page.close())

test('the list shows the tapped area and its provinces, and each measure begins in its own order', async () => {
  await open({ kvHomedixin: { chooseData: 2, opAreaId: 1 } })
  expect(page.sent('OpAreaManagement/GetTreeByOuId')).toEqual([{ ouIds: [14], routeName: 'soldOrder' }])
  expect(asked()).toEqual([
    {
      userId: 101,
      opAreaId: [1, 11],
      OuIds: [],
      isDtl: true,
      appFirstScreenHeader: 'appFirstScreen',
      coreType: 'low_newcustomer',
      isSort: { coreMilkNum: 'asc' },
    },
  ])
  expect(page.text()).toContain('本年新客 份额 浙江 杭州分公司 3 -')
  await page.tap('本年新客-升序', '份额-降序', '低罐数')
  expect(asked().slice(1)).toEqual([
    expect.objectContaining({ isSort: { coreMilkNumProportion: 'desc' } }),
    expect.objectContaining({ coreType: 'low_milk', isSort: { coreMilkQty: 'asc' }, opAreaId: [1, 11] }),
  ])
  const opened = vi.spyOn(pages.root, 'open').mockResolvedValue(true)
  await page.tap('杭州分公司')
  expect(decodeURIComponent(opened.mock.lastCall![0])).toBe(
    '/pages/h5Entry/h5Entry?src=https://chain.test/prod/h5Extend/#/coreMilkPowderFollowUp&ouId=311&ouName=杭州分公司&role=1',
  )
  opened.mockRestore()
})

test('the list of organisations loads even if there are no areas', async () => {
  await open({ kvHomedixin: { chooseData: 1 } }, { 'OpAreaManagement/GetTreeByOuId': null })
  expect([asked().length, page.text().includes('杭州分公司')]).toEqual([1, true])
})

test('a deleted area filters nothing, and salespeople need a right to open their organisations', async () => {
  await open({ kvHomedixin: { chooseData: 1, opAreaId: 99 } })
  expect(asked()[0]).toMatchObject({ opAreaId: [], coreType: 'low_milk' })
  page.close()
  await open({ roleType: 'salesman' })
  expect(page.sent('salesmanPageNew/coreLowYield')[0]).toMatchObject({
    opAreaId: [31, 311],
    OuIds: [31, 311],
  })
  document.querySelector<HTMLElement>('.low-table td button')!.click()
  await page.settle()
  expect(page.text()).toContain('暂无权限')
})

test('unticking a province unticks its area too, so only the other provinces are listed', async () => {
  const childItems = ['浙江', '上海'].map((areaName, index) => ({ id: 11 + index, areaName, childItems: null }))
  const replies = { 'OpAreaManagement/GetTreeByOuId': [{ id: 1, areaName: '华东', childItems }] }
  await open({ kvHomedixin: { chooseData: 1, opAreaId: 1 } }, replies)
  await page.tap('华东、浙江、上海', '上海', '确定')
  expect(asked().map(({ opAreaId }) => opAreaId as number[])).toEqual([[1, 11, 12], [11]])
})

test('the page of a group without areas shows no data, and requests none', async () => {
  await open(
    { roleType: 'company', kvHomedixin: { chooseData: 1, opAreaId: 1 } },
    { 'OpAreaManagement/GetTreeByOuId': [], 'groupPage/coreLowYield': data(rows) },
  )
  expect([page.text(), page.sent('groupPage/coreLowYield')]).toEqual([expect.stringContaining('暂无数据'), []])
})

test('sorting the list while the areas are still loading keeps the tapped area', async () => {
  const answers: (() => void)[] = []
  await open(
    { kvHomedixin: { chooseData: 1, opAreaId: 1 } },
    { 'OpAreaManagement/GetTreeByOuId': () => new Promise((resolve) => answers.push(() => resolve(areas))) },
  )
  await page.tap('本年罐数-升序', '份额-升序')
  for (const answer of answers) answer()
  await vi.waitFor(() =>
    expect(asked()).toEqual([expect.objectContaining({ opAreaId: [1, 11], isSort: { coreMilkProportion: 'asc' } })]),
  )
})
