import { expect, test } from 'vitest'
import { openPage, plain } from '#test/openPage'
import { storage } from '#test/storage'
import './MenuPage.vue'

const module = (moduleCode: string, ...childNodes: object[]) => ({ moduleCode, childNodes })

test('an employee without shops comes to the shops’ dashboard all the same, and is asked there', async () => {
  const page = await openPage('pages/BIreport/iconList', {
    replies: {
      'ModuleManagement/GetModulesTree': plain([
        module('APPBI', module('companyBI', module('PosBiReport', module('singleStoreAnalysis')))),
      ]),
      'EmployeeManagement/GetLoginUserEmployeeDto': { employeeShops: null },
    },
  })
  await page.type('搜索名称', '单店')
  await page.tap('搜索', '单店分析')
  expect([page.stack.top?.route, storage.get('onceCurrentShop')]).toEqual([
    'pages/BI/index/index',
    { shopId: 0, shopName: '' },
  ])
  await page.tap('报表')
  expect((page.find('搜索名称') as HTMLInputElement).value).toBe('')
  page.close()
})
