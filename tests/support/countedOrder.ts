import { vi } from 'vitest'
import { deleteInformation, tableSchemas, type TableName } from '@/localdb'
import { officeUser, openPage, type Replies } from './openPage'

const now = new Date().toISOString()
/** Stocktaking order 7, counted by zones on device D1. Its lines are those of the local database. */
const header = {
  id: 7,
  billCode: 'PD7',
  firstCheckStatus: 0,
  createrId: officeUser.userId,
  ouId: 3,
  ouName: '示范零售',
  stockId: 21,
  stockName: '人民路店仓',
  firstCounter: '张文',
  firstCountDate: now,
  invTime: now,
  scopeId: 3,
  scopeName: '实盘商品',
  zoning: true,
}
const usual: Replies = {
  'ModuleManagement/GetButtonPermission': { Create: true, Update: true, Delete: true, Send: true },
  'BasParaConfig/GetParasByCodes': [],
  'InvAddLogManagement/AddInvLogList': null,
  'ShopManagement/GetAllForSelect': { items: [] },
  'InvStockcountManagement/Paging': { pagedResultDtoList: { items: [], totalCount: 0 } },
  'InvStockcountManagement/PagingZoning': { pagedResultDtoList: { items: [], totalCount: 0 } },
}

export const countedLine = (skuId: number, firstQty: unknown, locationCode = '', more = {}) => ({
  billCode: 'PD7',
  locationCode,
  skuId,
  skuCode: `S${skuId}`,
  barcode: `69${skuId}`,
  productCode: 'P1',
  productName: '上衣',
  firstQty,
  batchNo: '',
  ...more,
})
export const zoneOf = (locationCode: string, more = {}) => ({
  billCode: 'PD7',
  locationCode,
  selected: 1,
  frozen: 0,
  summarized: 0,
  ...more,
})

export async function forgetOrders() {
  for (const table of Object.keys(tableSchemas).filter((name) => name.startsWith('stocktaking')) as TableName[])
    await deleteInformation(table)
}

/** Opens the order's page, by its zones (2) or by its lines (1). */
export async function openOrder(replies: Replies = {}, changes: object = {}, type = 2) {
  const page = await openPage(
    `pages/inv/stocktakingOrder/stocktakingOrderDetail/stocktakingOrderDetail?id=7&billCode=PD7&type=${type}`,
    {
      replies: { ...usual, 'InvStockcountManagement/Get': { ...header, ...changes }, ...replies },
      storage: { userName: '张文', deviceId: 'D1' },
    },
  )
  await vi.waitFor(() => page.find('提交'))
  return page
}
