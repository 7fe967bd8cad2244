import { expect, test } from 'vitest'
import { openPage, plain, storeUser } from '#test/openPage'
import { storage } from '#test/storage'
import { events } from '@/platform'
import { setCurrentShop } from '@/store'
import './MenuPage.vue'

const module = (moduleCode: string, ...childNodes: object[]) => ({ moduleCode, childNodes })

test('an employee without shops can still open the shop dashboard, and is asked for a shop there', async () => {
  const page = await openPage('pages/BIreport/iconList', {
    replies: {
      'ModuleManagement/GetModulesTree': plain([
        module('APPBI', module('companyBI', module('PosBiReport', module('singleStoreAnalysis')))),
      ]),
      'EmployeeManagement/GetLoginUserEmployeeDto': { employeeShops: null },
    },
  })
  await page.tap('单店分析')
  expect([page.stack.top?.route, storage.get('onceCurrentShop')]).toEqual([
    'pages/BI/index/index',
    { shopId: 0, shopName: '' },
  ])
  page.close()
})

test('a user who searched for a report and returns from it sees all reports again', async () => {
  const codes = ['retail_gros_profit_analysis', 'singleStoreAnalysis'].map((code) => module(code))
  const page = await openPage('pages/BIreport/iconList', {
    replies: {
      'ModuleManagement/GetModulesTree': plain([module('APPBI', module('companyBI', module('PosBiReport', ...codes)))]),
    },
  })
  await page.type('搜索名称', '毛利')
  await page.tap('搜索')
  expect(page.text()).not.toContain('单店分析')
  await page.tap('零售毛利分析')
  await page.stack.back()
  await page.settle()
  expect(page.text()).toContain('单店分析')
  page.close()
})

test('the report menu that is opened before the shop is known shows its reports once it is', async () => {
  const reports = module('PosBiReport', module('singleStoreAnalysis'))
  const page = await openPage('pages/BIreport/iconList', {
    user: storeUser,
    replies: { 'ModuleManagement/GetModulesTree': plain([module('APPBI', module('companyBI', reports))]) },
  })
  expect(page.text()).toContain('请先在首页选择店铺')
  setCurrentShop({ id: 11, shopName: '人民路店', shopCode: 'S11' }, { picked: false })
  events.emit('workplaceKnown')
  await page.settle()
  expect(page.text()).toContain('单店分析')
  page.close()
})
