import { expect, test } from 'vitest'
import { openPage, plain } from '#test/openPage'
import './FinanceHome.vue'

test('the finance menu has entries for a shop’s monthly settlement and for checking it', async () => {
  const [moduleCode, names] = [
    'Accounting',
    { Monthlyexpensestatement: '甲', scExpenseSettlementMonthManagement: '乙' },
  ]
  const childNodes = Object.entries(names).map(([code, moduleName], id) => ({ id, moduleCode: code, moduleName }))
  const page = await openPage('pages/financial/index/index', {
    replies: { 'ModuleManagement/GetModulesTree': plain([{ id: 9, moduleCode, childNodes }]) },
  })
  await page.settle()
  expect(page.text()).toMatch(/店铺费用与目标\s*甲\s*乙/)
  page.close()
})
