import { afterEach } from 'vitest'
import type { TransferHeader } from '@/bills/bill'
import type { BillLine } from '@/bills/lines'
import type { ScanRow } from '@/bills/questions'
import { events } from '@/platform'
import { officeUser, openPage, type Replies } from './openPage'

/** Transfer 57 on its page, which is closed after each test. */

export const service = 'InvMoveInoutManagement'
export const detail = 'pages/inv/transferOutOfStock/transferOutOfStockDetail'
export const all = { Create: true, Update: true, Send: true, Audit: true, Delete: true, Price: true }

export const bill: Partial<TransferHeader> = {
  id: 57,
  billCode: 'DB57',
  outBillStatus: 0,
  createrId: officeUser.userId,
  hasDtl: true,
  ouId: 3,
  sBillNo: '',
  outOuId: 3,
  outOuName: '示范零售',
  outStockId: 20,
  outStockName: '中心仓',
  inOuId: 3,
  inOuIdName: '示范零售',
  inStockId: 21,
  inStockName: '人民路店仓',
}
export const shirt: Partial<BillLine> = {
  id: 1,
  skuId: 100,
  skuCode: 'T1-M',
  barcode: '6900001',
  productId: 9,
  productCode: 'T1',
  productName: '纯棉上衣',
  outQty: 6,
  retailPrice: 129,
}
export const linesOf = (items: object[]) => ({
  pagedResultDtoList: { items, totalCount: items.length },
  totalDto: { outQty: 6 },
})

const usual: Replies = {
  'ModuleManagement/GetButtonPermission': all,
  'BasParaConfig/GetParasByCodes': [],
  'SysSystemManagement/GetAllList': [],
  [`${service}/GetResult`]: bill,
  [`${service}/GetDtlResult`]: linesOf([shirt]),
  [`${service}/GetMoveType`]: 1,
  [`${service}/CheckStock`]: [],
  [`${service}/Update`]: { id: 57 },
  [`${service}/MoveInoutCreate`]: { id: 57 },
  [`${service}/SendBatch`]: [{ status: 1 }],
  [`${service}/AuditBatch`]: [{ status: 4 }],
  'PublicManagement/SafetyInvCheck': [],
  'PublicManagement/ProhibitProdictCheck': [],
  'PublicManagement/CheckBillDetailZeroQty': { isAllZero: false, idList: [], barcodes: [] },
  'InvMoveInManagement/OutToInTransfer': true,
}

export let page: Awaited<ReturnType<typeof openPage>>
export const open = async (address: string, replies: Replies = {}, options: Parameters<typeof openPage>[1] = {}) =>
  (page = await openPage(`${detail}?${address}`, { ...options, replies: { ...usual, ...replies } }))
export const sent = (method: string) => page.sent(`${service}/${method}`)
afterEach(() => page.close())

export const row: ScanRow = {
  skuId: 200,
  skuCode: 'J1-30',
  barcode: '6900002',
  productId: 8,
  productCode: 'J1',
  productName: '牛仔裤',
  qty: 8,
  retailPrice: 199,
  uniqueMgt: true,
  productUniqueCode: ['U1', 'U2'],
}
export const short = (fields: object) => ({ ...row, id: 0, outQty: 8, invQty: 5, differenceQty: 3, ...fields })

/** Replaces the scan page, which returns these rows to the bill below it. */
export async function scan(rows: ScanRow[]) {
  await page.stack.open('pages/scanTest/scanTest')
  events.emit('fastSave', rows)
  await page.settle()
  await page.settle()
}
