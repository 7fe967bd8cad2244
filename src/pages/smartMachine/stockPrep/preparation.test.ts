import { expect, test } from 'vitest'
import { openPage } from '../../../../tests/support/openPage'
import './PreparationPage.vue'

test('a bill that a colleague has changed meanwhile keeps his warehouse, and is not confirmed unseen', async () => {
  const header = { id: 201, billCode: 'BH1', status: 0, statusName: '待备货', outOuId: 71, outStockId: 20, ouStockName: '中心仓', qty: 5 }
  const page = await openPage('/pages/smartMachine/stockPrep/stockPrepDetail?id=201', {
    replies: {
      'InvStockingListManagement/QueryStockingListMain': header, 'InvStockingListManagement/UpdateMarst': {}, 'InvStockingListManagement/ConfirmStockingList': {},
      'InvStockingListManagement/QueryStockingListDtl': { items: [{ id: 301, barCode: '69', prodcutName: '棉袜', qty: 5 }], totalCount: 1 },
    },
  })
  page.replies['InvStockingListManagement/QueryStockingListMain'] = { ...header, outStockId: 21, ouStockName: '二号仓' }
  await page.tap('确认备货', '确定')
  expect(page.text()).toContain('请核对后再确认')
  expect(page.sent('InvStockingListManagement/ConfirmStockingList')).toEqual([])
  await page.tap('确定')

  page.replies['InvStockingListManagement/QueryStockingListMain'] = header
  await page.tap('增加', '保存')
  expect(page.sent('InvStockingListManagement/UpdateMarst')).toMatchObject([{ outStockId: 20, dtlList: [{ id: 301, qty: 6, isAdd: true }] }])
})
