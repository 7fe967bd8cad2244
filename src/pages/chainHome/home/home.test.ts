import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settings } from '@/api'
import { pages } from '@/platform'
import '@/dashboards/RoleDashboard.vue'
import { noConnection, openPage, plain, refused, type Replies } from '#test/openPage'
import { storage } from '#test/storage'
import './HomePage.vue'

const data = (found: unknown) => plain({ code: 200, message: '', data: found })
const figures = {
  todayAmount: 7.5,
  yoyTodayAmount: -12.5,
  monthAmount: 900,
  yoyMonthAmount: 0,
  yearAmount: 12054.14,
  yoyYearAmount: null,
}
const areas = [
  { opAreaId: 1, areaName: '华东', lowQty: 20, lowNum: 28, lowMilkCount: 2, lowNewcustomerCount: 3 },
  { opAreaId: 2, areaName: '华南', lowQty: 15, lowNum: 10, lowMilkCount: 1, lowNewcustomerCount: 0 },
]
const homes = [
  { name: '区域首页', moduleCode: 'appFirstScreen.provinceManager' },
  { name: '业务员首页', moduleCode: 'appFirstScreen.salesMan' },
]
/** The same answers for each role's part of the warehouse. */
const ofRoles = (answers: Replies) =>
  Object.fromEntries(
    Object.entries(answers).flatMap(([name, answer]) =>
      ['managerPage', 'salesmanPageNew'].map((family) => [`${family}/${name}`, answer]),
    ),
  )
const answers = {
  manageHomePage: data({ sale: figures, sale_so: figures, core_milk_qty: figures, newcustomer_core_milk_num: figures }),
  coreLowYield: data(areas),
  finance: data({ account: [{ areaName: '华东', notConfirmCount: 4 }], confirm: [], temporary: [{}] }),
  service: data([{ activityTypeName: '开业支持', svrQty: 2 }]),
  contributionHomePage: data({ sale_total: [] }),
  legionEnrol: data([{ enrolling: 1 }]),
  shopHealth: data([]),
}
const replies = (more: Replies = {}): Replies => ({
  'page/query': data({ data: homes }),
  'ModuleManagement/GetModulesTree': plain([
    { moduleCode: 'CoreMilkPowderFollow', childNodes: [{ moduleCode: 'appRetailAnlyize', childNodes: [] }] },
  ]),
  'category/list': data([]),
  ...ofRoles({ ...answers, ...more }),
  ...more,
})
let page: Awaited<ReturnType<typeof openPage>>
const open = async (more?: Replies) => {
  page = await openPage('pages/kivoHome/kivoHome', { replies: replies(more) })
  await vi.waitFor(() => expect(page.text()).toContain('今日:'))
  await page.settle()
}
const all = () => document.body.textContent
const headline = (index: number) => document.querySelectorAll('.role-figures')[index].textContent
beforeEach(() => void (settings.chainGateway = 'https://chain.test'))
afterEach(() => page.close())

test('a regional manager sees the region’s figures, and gets the rights to the lists behind them', async () => {
  await open()
  expect(headline(0)).toBe('零售（万）›今日:7.5同比:-12.5%本月:900同比:+0%本年:12,054.14同比:-')
  expect(headline(2)).toContain('份额:-12.5%')
  expect(page.requests.find(({ name }) => name === 'managerPage/manageHomePage')!.url.pathname).toBe(
    '/prod/mid/dw/data/api/project/managerPage/manageHomePage',
  )
  expect([
    page.sent('managerPage/manageHomePage')[0],
    page.sent('managerPage/coreLowYield')[0],
    page.sent('managerPage/finance')[0],
    page.sent('managerPage/contributionHomePage')[0],
  ]).toEqual([{ userId: 101 }, { userId: 101, isDtl: false }, { userId: 101, tapType: 'account' }, {}])
  expect(all()).toContain('低罐数3家低新客3家')
  // A group of functions isn't a function itself.
  expect(storage.get('isHaveKivoThreePermission')).toMatchObject({ isHaveMilk: false, isHaveLinFenXi: true })
  const opened = vi.spyOn(pages.root, 'open').mockResolvedValue(true)
  await page.tap('零售（万）', '华南低新客')
  expect(opened.mock.calls.map(([address]) => decodeURIComponent(address))).toEqual([
    '/pages/h5Entry/h5Entry?src=https://chain.test/prod/h5Extend/#/retailDataRegionalManager',
    '/pages/kivoHome/pages/jituanyewDiGuanDiXin',
  ])
  expect(storage.get('kvHomedixin')).toEqual({ chooseData: 2, opAreaId: 2 })
  opened.mockRestore()
})

test('sections without an answer show an error and no figures, and the others stay', async () => {
  await open({
    manageHomePage: noConnection(),
    service: plain({ code: 500, message: '超时' }),
    coreLowYield: data([{ areaName: '华东' }]),
  })
  expect(headline(0)).toBe('零售（万）›今日:-同比:-本月:-同比:-本年:-同比:-')
  expect(page.text()).toMatch(/低罐数 - 低新客 -/)
  expect(page.text().match(/加载失败，点此重试/g)).toHaveLength(2)
  expect(page.text()).toContain('华东 4 笔')
  page.replies['managerPage/manageHomePage'] = data({ sale: figures })
  await page.tap('加载失败，点此重试')
  document.querySelector<HTMLElement>('.role-top .section-again')?.click()
  await page.settle()
  expect(headline(0)).toContain('今日:7.5')
})

test('a salesperson sees their own totals, and only today’s retail figures', async () => {
  await open({
    'salesmanPageNew/service': data({ service: [], serviceTotal: [{ svrQty: 7 }] }),
  })
  await page.tap('区域首页', '业务员首页')
  await vi.waitFor(() => expect(page.text()).toContain('合计 7'))
  expect(storage.get('roleType')).toBe('salesman')
  expect(headline(0)).toBe('零售（万）›今日:7.5同比:-12.5%本月:-同比:-本年:-同比:-')
  expect(headline(1)).toContain('本月:900')
  expect(all()).toContain('客户对账4笔待确认账单数收货确认0笔')
  expect(page.sent('salesmanPageNew/contributionHomePage')[0]).toEqual({
    roleType: 'salesman',
    userId: 101,
    appFirstScreenHeader: 'appFirstScreen',
  })
})

test('a save changes only the typed thresholds, and a refused one keeps them in the form', async () => {
  const thresholds = [
    { opAreaId: 1, areaName: '华东', lowQty: 20, lowNum: 28, version: 1 },
    { opAreaId: 2, areaName: '华南', lowQty: 15, lowNum: 10 },
  ]
  await open({ updateProportion: data(thresholds) })
  await page.tap('低指标组织说明')
  await page.type('低罐数份额（%）', '120')
  await page.tap('保存')
  expect([page.text().includes('请填写0到100之间的份额'), page.sent('managerPage/updateProportion')]).toEqual([
    true,
    [{ isUpdate: false, userId: 101, roleType: 'manager' }],
  ])
  await page.type('低罐数份额（%）', '')
  // A colleague has changed the other area meanwhile.
  const colleagues = { ...thresholds[1], lowNum: 12 }
  page.replies['managerPage/updateProportion'] = (request: { body: { isUpdate: boolean } }) =>
    request.body.isUpdate ? refused('没有保存') : data([thresholds[0], colleagues])
  await page.tap('保存')
  expect(page.sent('managerPage/updateProportion').at(-1)).toEqual({
    isUpdate: true,
    roleType: 'manager',
    updatelist: [{ ...thresholds[0], lowQty: 0 }, colleagues],
  })
  expect([all()!.includes('低指标设置'), all()!.includes('没有保存')]).toEqual([true, true])
  page.replies['managerPage/updateProportion'] = data([colleagues])
  await page.tap('保存')
  expect(page.text()).toContain('业务地区有变化')
  const asked = page.sent('managerPage/coreLowYield').length
  await page.type('低新客份额（%）', '13')
  await page.tap('保存')
  expect([page.text().includes('低指标设置'), page.sent('managerPage/coreLowYield').length]).toEqual([false, asked + 1])
})

test('areas without id and name are known by position, and none is saved if that has changed', async () => {
  const rows = [
    { lowQty: 20, lowNum: 28 },
    { lowQty: 15, lowNum: 10 },
  ]
  await open({ updateProportion: data(rows) })
  await page.tap('低指标组织说明', '业务地区 2')
  await page.type('低罐数份额（%）', '30')
  page.replies['managerPage/updateProportion'] = data([{ lowQty: 1, lowNum: 1 }, ...rows])
  await page.tap('保存')
  expect(page.text()).toContain('业务地区有变化')
  expect(page.sent('managerPage/updateProportion').filter(({ isUpdate }) => isUpdate)).toEqual([])
  page.replies['managerPage/updateProportion'] = data([{ lowQty: 1, lowNum: 1 }, ...rows])
  await page.tap('业务地区 3')
  await page.type('低罐数份额（%）', '30')
  await page.tap('保存')
  expect(page.sent('managerPage/updateProportion').at(-1)).toMatchObject({
    updatelist: [{ lowQty: 1, lowNum: 1 }, rows[0], { lowQty: 30, lowNum: 10 }],
  })
  // When it is opened again, it begins with the first area.
  await page.tap('低指标组织说明')
  expect(page.find('业务地区 1').closest('[role=tab]')!.getAttribute('aria-selected')).toBe('true')
})

test('a user without a home page sees a message', async () => {
  page = await openPage('pages/kivoHome/kivoHome', { replies: replies({ 'page/query': data({ data: [] }) }) })
  await vi.waitFor(() => expect(page.text()).toContain('您还没有首页'))
})
