import { afterEach, expect, test } from 'vitest'
import { openPage, type Replies } from '#test/openPage'
import './PreparationPage.vue'

const header = {
  id: 201,
  billCode: 'BH1',
  status: 0,
  statusName: '待备货',
  outOuId: 71,
  outStockId: 20,
  ouStockName: '中心仓',
  qty: 5,
}
const line = { id: 301, barCode: '69', prodcutName: '棉袜', qty: 5 }
const replies: Replies = {
  'InvStockingListManagement/QueryStockingListMain': header,
  'InvStockingListManagement/UpdateMarst': {},
  'InvStockingListManagement/ConfirmStockingList': {},
  'InvStockingListManagement/QueryStockingListDtl': { items: [line], totalCount: 1 },
  'ModuleManagement/GetButtonPermission': {},
}
const address = '/pages/smartMachine/stockPrep/stockPrepDetail?id=201'
let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

test('a bill that a colleague has changed meanwhile keeps his warehouse, and is not confirmed unseen', async () => {
  page = await openPage(address, { replies: { ...replies } })
  page.replies['InvStockingListManagement/QueryStockingListMain'] = { ...header, outStockId: 21, ouStockName: '二号仓' }
  await page.tap('确认备货', '确定')
  expect(page.text()).toContain('请核对后再确认')
  expect(page.sent('InvStockingListManagement/ConfirmStockingList')).toEqual([])
  await page.tap('确定')

  page.replies['InvStockingListManagement/QueryStockingListMain'] = header
  await page.tap('增加', '保存')
  expect(page.sent('InvStockingListManagement/UpdateMarst')).toMatchObject([
    { outStockId: 20, dtlList: [{ id: 301, qty: 6, isAdd: true }] },
  ])
})

test('typed quantities are there after a reload; who may not change the bill can only read it', async () => {
  const storage = { 'typedPreparation:201/': { lines: [{ ...line, qty: 9 }] } }
  page = await openPage(address, { storage, replies: { ...replies } })
  await page.tap('保存')
  expect(page.sent('InvStockingListManagement/UpdateMarst')).toMatchObject([{ dtlList: [{ id: 301, qty: 9 }] }])
  page.close()
  page = await openPage(address, { replies: { ...replies, 'ModuleManagement/GetButtonPermission': { Update: false } } })
  expect(page.text()).toContain('棉袜')
  expect(page.text()).not.toContain('确认备货')
})
