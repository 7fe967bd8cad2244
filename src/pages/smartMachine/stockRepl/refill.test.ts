import { afterEach, expect, test } from 'vitest'
import { noConnection, openPage } from '#test/openPage'
import './RefillPage.vue'

const machine = {
  id: 5,
  stockId: 50,
  vendorCode: 'V5',
  connStatus: 1,
  slots: [
    { id: 1, skuId: 101, productId: 1, productName: '可乐', stock: 2, maxStock: 8 },
    { id: 2, skuId: 102, productId: 2, productName: '雪碧', stock: 4, maxStock: 4 },
  ],
}
const bills = (...items: object[]) => ({ pagedResultDtoList: { items, totalCount: items.length } })

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

test.each([
  ['a colleague’s has as many pieces of other goods', 102, false],
  ['its own goods are on it', 101, true],
])('a refill without an answer is looked for by its goods: %s', async (_case, skuId, isFound) => {
  page = await openPage('/pages/smartMachine/stockRepl/stockReplDetail', {
    storage: { RoomServiceParams: { id: 71, ouName: '西湖宾馆' }, stockReplDetailData: machine },
    replies: {
      'AuvVendor/GetAll': { items: [machine], totalCount: 1 },
      'InvStockingListManagement/QueryKC0066Param': { id: 7, stockName: '备货仓' },
      'InvInventoryReportManagement/InvReoprt': {
        invReportBasicDtos: { items: [{ skuId: 101, nowQty: 9 }], totalCount: 1 },
      },
      'ModuleManagement/GetButtonPermission': {},
      'InvMoveInoutManagement/QueryMoveInoutData': bills(),
      'InvMoveInoutManagement/GetDtlResult': bills({ skuId, inQty: 6 }),
      'InvMoveInoutManagement/ConfirmWithdrawalWarehouse': () => {
        page.replies['InvMoveInoutManagement/QueryMoveInoutData'] = bills({ id: 9, outQty: 6 })
        return noConnection()
      },
    },
  })
  await page.tap('确认补货（6）', '确定')
  expect(page.text().includes('补货成功')).toBe(isFound)
})
