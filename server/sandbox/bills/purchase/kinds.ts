import { billsOf, newBill } from '../../engine/bills'
import type { Bill, BillKind } from '../../engine/kind'
import { refuse } from '../../service'
import type { World } from '../../world'
import { catalogue } from '../../world/catalogue'
import { goods } from '../../world/goods'
import { stocks } from '../../world/stocks'
import { suppliers } from '../../world/suppliers'
import { addLine } from './lines'
import { reprice } from './prices'
import { excess, madeFrom, type PurchaseKind } from './progress'
import { makeFrom } from './sources'

/*
 * What is ordered arrives, and comes into stock. The lines of each bill name those of the bill before it, and hold no
 * more than these have left.
 */

const common = {
  manualCode: '', billDate: '', purchaseOuId: 3, stockOuId: 3, financeOuId: 3, supplierId: 0, stockId: 0, deptId: 0, deptName: '', billType: 1,
  priceModeId: 0, priceModeName: '', taxComputationModeId: 0, amountComputationModeId: 0, amountComputationModeName: '', currencyId: 1, currencyName: '人民币',
  exrateValue: 1, exrateModeId: 1, settlementModeId: 0, settlementModeName: '', paymentTermId: 0, paymentTermName: '', remark: '', sourceBillNo: '',
}
const address = {
  adAreaLevel1: '', adAreaLevel2: '', adAreaLevel3: '', completeAddress: '', logisticsId: 0, logisticsName: '', phone: '', contactPerson: '',
  transportMethodId: 0, transportMethodName: '',
}

function check(bill: Bill, world: World) {
  if (!suppliers(world).some(({ id }) => id === Number(bill.supplierId))) refuse('请选择供应商！')
  if (!Number(bill.currencyId)) refuse('请检查货币')
  if (!Number(bill.exrateValue)) refuse('所选货币未设置汇率，必须设置汇率才能保存单据')
}

function checkStock(bill: Bill, world: World) {
  check(bill, world)
  if (!stocks(world).some(({ id }) => id === Number(bill.stockId))) refuse('请选择仓库名称！')
}

/** `remove` names the lines that a saved header takes with it. */
function kindOf({ remove, ...names }: Pick<BillKind, 'file' | 'prefix' | 'pageKey'> & { remove: string }, header: object, more: Partial<PurchaseKind>): PurchaseKind {
  const kind: PurchaseKind = {
    ...names, status: 'status', header: { ...common, ...header }, lists: { create: '', update: '', remove },
    checkLines: reprice,
    lines: { qty: 'qty', batch: 'batchNo', codes: 'codes', fields: {} },
    check: checkStock,
    isReady(bill, world) {
      const { sku } = catalogue(world)
      const unnamed = kind.moves && bill.lines.find((line) => line.qty && sku(line.skuId).lotMgt && !line.batchNo)
      if (unnamed) refuse(`${sku(unnamed.skuId).productName} 没有批次，请先录入批次`)
      if (!bill.lines.some((line) => line.qty)) refuse('整单商品数量为0，请先录入数量')
      if (excess(world, kind, bill).length) refuse('数量大于来源单剩余数量，请调整')
    },
    mayReturn(bill, world) {
      if (madeFrom(world, kind, bill).length) refuse('单据已流转，不能反审核')
    },
    ...more,
  }
  return kind
}

const terms = { supplierId: 601, stockId: 20, priceModeId: 21, priceModeName: '采购价', amountComputationModeId: 1, amountComputationModeName: '按结算价', paymentTermId: 1 }

function order(world: World, daysAgo: number, status: number, articles: [article: number, qty: number][], header: Partial<Bill> = {}) {
  const time = new Date(Date.now() - daysAgo * 86_400_000 - 60_000)
  const bill = newBill(world, purchaseOrder, world.accounts[0], time)
  const day = time.toISOString()
  Object.assign(bill, { ...terms, billDate: day, deliveryDate: day, purchaseTypeId: 1, purchaser: '张文', status, modifiedBy: bill.createdBy, modifiedTime: day, ...header })
  for (const [article, qty] of articles) addLine(world, bill, { skuId: goods(world).skus[article].skuId, qty })
  return bill
}

export const purchaseOrder: PurchaseKind = kindOf(
  { file: 'purchaseOrder', prefix: 'CD', pageKey: 'purchaseOrder', remove: 'scmPoDtlDeleteList' },
  { purchaseTypeId: 0, deliveryDate: '', purchaser: '', scmPoAttachments: [] },
  {
    check, made: () => arrival,
    demo: (world) => [
      order(world, 4, 4, [[0, 12], [1, 12], [2, 6]]),
      order(world, 3, 4, [[15, 20], [16, 20]], { supplierId: 601 }),
      order(world, 1, 1, [[39, 10], [40, 8]], { supplierId: 602, billType: 2, priceModeId: 23, priceModeName: '协议价' }),
      order(world, 0, 0, [[5, 10]]),
    ],
  },
)

export const arrival: PurchaseKind = kindOf(
  { file: 'purchaseDelivery', prefix: 'DH', pageKey: 'purchaseDelivery', remove: 'scmArrivalOrderDtlDeleteList' },
  { ...address, arrivalDate: '', scmPoAttachments: [] },
  {
    source: () => purchaseOrder, made: () => stockIn,
    demo(world) {
      const [, source] = billsOf(world, purchaseOrder)
      const bill = makeFrom(world, world.accounts[0], arrival, [source])
      for (const line of bill.lines) line.qty = 8
      return [Object.assign(bill, { status: 4, arrivalDate: bill.createdTime })]
    },
  },
)

export const stockIn: PurchaseKind = kindOf(
  { file: 'purchaseStockIn', prefix: 'CR', pageKey: 'purchaseStockIn', remove: 'invPurchaseInDtlDeleteList' },
  { picker: '' },
  {
    source: () => arrival,
    moves: ({ stockId, lines }) =>
      lines.map(({ skuId, batchNo, qty, codes }) => ({ stockId: Number(stockId), skuId, batchNo, qty, codes: (codes ?? []).map((code: { productUniqueCode: string }) => code.productUniqueCode) })),
  },
)
