import { afterEach, beforeEach, vi } from 'vitest'
import { selectInformation } from '@/localdb'
import { device } from '@/platform'
import { forgetOrders } from './countedOrder'
import { useLocalDatabase } from './localDatabase'
import { officeUser, openPage, type Replies } from './openPage'

/**
 * Opens stocktaking order 7 on its page. A file that imports this one gets empty tables before each test, and its page is
 * closed after each test.
 */

export const { disk, driver } = useLocalDatabase()
export const service = 'InvStockcountManagement'
export const route = 'pages/inv/stocktakingOrder/stocktakingOrderDetail/stocktakingOrderDetail'
const now = new Date().toISOString()
export const header = {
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
  zoning: false,
}
const rights = {
  Create: true,
  Update: true,
  Delete: true,
  DeleteDtl: true,
  Send: true,
  AntiSend: true,
  Audit: true,
  bookQty: true,
}
/** Lines as the service returns them, without the sum of their pieces. */
export const backEndLines = (items: { firstQty?: unknown; [field: string]: unknown }[]) => ({
  pagedResultDtoList: { items, totalCount: items.length },
})

export const usual: Replies = {
  'ModuleManagement/GetButtonPermission': rights,
  'BasParaConfig/GetParasByCodes': [],
  'SysSystemManagement/GetAllList': [],
  'InvAddLogManagement/AddInvLogList': null,
  'ShopManagement/GetAllForSelect': { items: [] },
  [`${service}/Get`]: header,
  [`${service}/AppUpdate`]: null,
  [`${service}/AppZoningDelete`]: null,
  [`${service}/OperateDtl`]: null,
  [`${service}/Paging`]: { pagedResultDtoList: { items: [], totalCount: 0 } },
  [`${service}/PagingZoning`]: { pagedResultDtoList: { items: [], totalCount: 0 } },
  [`${service}/Send`]: null,
}

export const lineOf = (skuId: number, firstQty: unknown, more = {}) => ({
  billCode: 'PD7',
  locationCode: '',
  skuId,
  skuCode: `S${skuId}`,
  barcode: `69${skuId}`,
  productId: 1,
  productCode: 'P1',
  productName: '上衣',
  specName: '白,M',
  retailPrice: 10,
  firstQty,
  invQty: 1,
  firstDiffQty: Number(firstQty) - 1,
  batchNo: '',
  lotMgt: false,
  uniqueMgt: false,
  productUniqueCode: '',
  ...more,
})

export let page: Awaited<ReturnType<typeof openPage>>
export const sent = (method: string) => page.sent(`${service}/${method}`) as Record<string, unknown>[]
/** Sets the page that the other functions use. */
export const show = async (opened: ReturnType<typeof openPage>) => void (page = await opened)
export async function open(replies: Replies = {}, address = 'id=7&billCode=PD7&type=1') {
  page = await openPage(`${route}?${address}`, {
    replies: { ...usual, ...replies },
    storage: { userName: '张文', deviceId: 'D1' },
  })
  await vi.waitFor(() => page.find(address.includes('id=0') ? '保存' : '提交'))
}
/** Waits until a check passes: the database takes some time. */
export const settled = (check: () => unknown) => vi.waitFor(async () => void (await check()))

beforeEach(async () => {
  device.isPad = false
  disk.limit = Infinity
  await forgetOrders()
})
afterEach(() => page.close())

export const stored = async (...fields: string[]) =>
  (await selectInformation('stocktakingDetail')).map((row) =>
    fields.map((field) => (row as unknown as Record<string, unknown>)[field]),
  )
export const isSubmitted = async () => (await selectInformation('stocktakingSubmitRecord')).length > 0

/** Opens another page above the order, stores that page's answer, and returns to the order. */
export async function comeBackWith(answer: () => void) {
  await page.stack.open('pages/scanTest/scanTest')
  answer()
  await page.stack.back()
  await page.settle()
}
