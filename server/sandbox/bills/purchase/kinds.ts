import { billsOf } from '../../engine/bills'
import type { Bill, BillKind, Line } from '../../engine/kind'
import { refuse } from '../../service'
import type { World } from '../../world'
import { stocks } from '../../world/stocks'
import { suppliers } from '../../world/suppliers'
import { checkDetails, checkQuantity, movesOf } from '../sides'
import { demoOrders, following } from './demo'
import { reprice } from './prices'
import { excess, purchaseBillsFrom, openQtyOf, piecesOf, type PurchaseKind } from './progress'

/*
 * Goods that are ordered arrive, and are then taken into stock. The lines of each bill refer to those of the bill
 * before it, and take no more than these have left.
 */

const common = {
  manualCode: '',
  billDate: '',
  purchaseOuId: 3,
  stockOuId: 3,
  financeOuId: 3,
  supplierId: 0,
  stockId: 0,
  deptId: 0,
  deptName: '',
  billType: 1,
  priceModeId: 0,
  priceModeName: '',
  taxComputationModeId: 0,
  amountComputationModeId: 0,
  amountComputationModeName: '',
  currencyId: 1,
  currencyName: '人民币',
  exrateValue: 1,
  exrateModeId: 1,
  settlementModeId: 0,
  settlementModeName: '',
  paymentTermId: 0,
  paymentTermName: '',
  remark: '',
  sourceBillNo: '',
}
const address = {
  adAreaLevel1: '',
  adAreaLevel2: '',
  adAreaLevel3: '',
  completeAddress: '',
  logisticsId: 0,
  logisticsName: '',
  phone: '',
  contactPerson: '',
  transportMethodId: 0,
  transportMethodName: '',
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

const countedFields = { qty: 'qty', codes: 'codes', batchOf: (line: Line) => line.batchNo }

/**
 * Suppliers see the bills that they have written, and purchases from them once these have taken effect. A shop sees the
 * bills for its own warehouse, and those without a warehouse.
 */
function whose(bill: Bill, { accounts }: World) {
  const { supplierId, stockId, createrId, status } = bill
  const isSuppliers =
    status > 3 || accounts.some((user) => user.userId === createrId && user.contactId === Number(supplierId))
  return { isChains: !Number(stockId), ...(Number(stockId) && { stockId }), ...(isSuppliers && { supplierId }) }
}

/** `remove` is the request's field with the ids of deleted lines. */
function kindOf(
  { remove, ...names }: Pick<BillKind, 'file' | 'prefix' | 'pageKey'> & { remove: string },
  header: object,
  overrides: Partial<PurchaseKind>,
): PurchaseKind {
  const kind: PurchaseKind = {
    ...names,
    status: 'status',
    header: { ...common, ...header },
    lists: { create: '', update: '', remove },
    whose,
    checkLines: reprice,
    lines: { qty: 'qty', batch: 'batchNo', codes: 'codes', fields: {} },
    isReady(bill, world) {
      checkQuantity(bill.lines, 'qty')
      if (kind.moves) checkDetails(bill.lines, world, countedFields)
      if (excess(world, kind, bill).length) refuse('数量大于来源单剩余数量，请调整')
    },
    mayReturn(bill, world) {
      if (kind.next?.().some((next) => purchaseBillsFrom(world, next, bill).length)) refuse('单据已流转，不能反审核')
    },
    ...overrides,
    check(bill, world) {
      ;(overrides.check ?? checkStock)(bill, world)
      const savedBill = bill.lines.length ? billsOf(world, kind).find(({ id }) => id === bill.id) : undefined
      if (savedBill && savedBill.currencyId !== Number(bill.currencyId)) refuse('单据已有明细，不能更改货币')
      const isSettled = kind.source ? savedBill?.lines.some((line) => line.sourceDtlId) : kind.next
      if (savedBill && isSettled && savedBill.supplierId !== Number(bill.supplierId))
        refuse('单据已有明细，不能更换供应商')
    },
  }
  return kind
}

export const purchaseOrder: PurchaseKind = kindOf(
  { file: 'purchaseOrder', prefix: 'CD', pageKey: 'purchaseOrder', remove: 'scmPoDtlDeleteList' },
  { purchaseTypeId: 0, deliveryDate: '', purchaser: '', scmPoAttachments: [] },
  {
    labelType: 801,
    check,
    next: () => [arrival, returnOrder],
    demo: (world) => demoOrders(world, purchaseOrder),
  },
)

export const arrival: PurchaseKind = kindOf(
  { file: 'purchaseDelivery', prefix: 'DH', pageKey: 'purchaseDelivery', remove: 'scmArrivalOrderDtlDeleteList' },
  { ...address, arrivalDate: '', scmPoAttachments: [] },
  {
    labelType: 802,
    source: () => purchaseOrder,
    next: () => [stockIn],
    demo(world) {
      const [coats, cheaper, , shirts, , , ofShop, forShop] = billsOf(world, purchaseOrder)
      return [
        ...[coats, cheaper, ofShop].map((source) => following(world, arrival, source)),
        following(world, arrival, shirts, 8),
        following(world, arrival, forShop),
      ]
    },
  },
)

export const stockIn: PurchaseKind = kindOf(
  { file: 'purchaseStockIn', prefix: 'CR', pageKey: 'purchaseStockIn', remove: 'invPurchaseInDtlDeleteList' },
  { picker: '' },
  {
    name: '采购入库单',
    billType: 2,
    labelType: 2,
    source: () => arrival,
    moves: (bill) => movesOf(bill.lines, bill.stockId, 1, countedFields),
    mayReturn: mayGoOut,
    demo: (world) =>
      billsOf(world, arrival)
        .slice(0, 3)
        .map((source) => following(world, stockIn, source)),
  },
)

/** The pieces of an ordered line that have come into stock. */
export function receivedOf(world: World, { id }: Pick<Line, 'id'>) {
  const arrived = new Set(
    billsOf(world, arrival)
      .flatMap((bill) => bill.lines)
      .filter((line) => line.sourceDtlId === id)
      .map((line) => line.id),
  )
  return piecesOf(
    billsOf(world, stockIn)
      .filter((bill) => bill.status === 4)
      .flatMap((bill) => bill.lines)
      .filter((line) => arrived.has(line.sourceDtlId)),
  )
}

/** Goods that were returned to the supplier must stay received, so their receipt can't be reversed. */
function mayGoOut({ lines }: Bill, world: World) {
  const arrived = billsOf(world, arrival).flatMap((bill) => bill.lines)
  const ordered = (line: Line) => arrived.find(({ id }) => id === line.sourceDtlId)?.sourceDtlId
  for (const id of new Set(lines.map(ordered).filter(Boolean)))
    if (openQtyOf(world, returnOrder, { id } as Line) < piecesOf(lines.filter((line) => ordered(line) === id)))
      refuse('商品已退货，不能反审核')
}

/** Only received goods can be returned. */
export const returnOrder: PurchaseKind = kindOf(
  { file: 'purchaseReturn', prefix: 'CT', pageKey: 'purchaseReturn', remove: 'scmReturnOrderDtlDeleteList' },
  {
    ...address,
    returnTypeId: 1,
    returnTypeName: '品质回货',
    outDate: '',
    deliveryDate: '',
    scmReturnOrderAttachments: [],
  },
  {
    labelType: 804,
    source: () => purchaseOrder,
    next: () => [returnOut],
    allows: receivedOf,
    demo: (world) => [0, 6].map((at) => following(world, returnOrder, billsOf(world, purchaseOrder)[at], 2)),
  },
)

export const returnOut: PurchaseKind = kindOf(
  { file: 'purchaseStockOut', prefix: 'TC', pageKey: 'purchaseStockOut', remove: 'invPurchaseReturnOutDtlDeleteList' },
  { picker: '' },
  {
    name: '采购退货出库单',
    billType: 6,
    labelType: 6,
    countsSizes: true,
    source: () => returnOrder,
    moves: (bill) => movesOf(bill.lines, bill.stockId, -1, countedFields),
  },
)
