import type { Bill, BillKind, Code, Line, Names } from '../engine/kind'
import { movedBy } from '../engine/movedBy'
import { stock } from '../engine/stock'
import { checkDetails, checkQuantity, movesOf } from '../bills/sides'
import { refuse, type Fields } from '../service'
import type { World } from '../world'
import { customers } from '../world/customers'
import { demoOrders, demoOutbounds, demoReturns, demoShipments } from './demo'
import { cancel, checkChanges, isChanged, mustSeeOrders } from './changes'
import { checkOpen, mayComeBack, mustSeeSources, takenBy } from './progress'
import { blankPrices, numberLines } from './prices'
import { checkWorth, priceAsListed } from './worth'

/*
 * What the retailer sells by the thousand: an order becomes shipments, and these leave the warehouse. What comes back is
 * announced by a return and comes in by an inbound bill. A change order takes back what nobody has shipped yet.
 */

const common = {
  manualCode: '',
  billDate: '',
  saleOuId: 0,
  saleOuName: '',
  customerId: 0,
  customerName: '',
  stockOuId: 0,
  stockOuName: '',
  stockId: 0,
  stockName: '',
  financeOuId: 0,
  financeOuName: '',
  financeClassId: 0,
  financeClassName: '',
  remark: '',
  activityId: 0,
  activityName: '',
}
const money = {
  saleTypeId: 0,
  saleTypeName: '',
  priceModeId: 11,
  paymentTermId: 0,
  paymentTermName: '',
  currencyId: 1,
  currencyName: '',
  exrateValue: 1,
  exrateModeId: 1,
  targetCurrencyId: 0,
  amountComputationModeId: 0,
  taxComputationModeId: 0,
  setPriceDecimalPlaces: 2,
  setAmountDecimalPlaces: 2,
}
const inspected = { inspector: '', deptId: 0, deptName: '' }

/** "sbillNo" and "sbillSeq" name the line that a line was made from. */
const fields = {
  ...blankPrices,
  unitId: 1,
  deliveryDate: '',
  remark: '',
  returnReason: 0,
  seq: 0,
  sbillNo: '',
  sbillSeq: 0,
}

const lists = { create: 'linesToCreate', update: 'linesToUpdate', remove: 'deleteDtlIds' }
const lines = (qty: string, codes = 'codes', more: Fields = {}): BillKind['lines'] => ({
  qty,
  batch: 'batchNo',
  codes,
  fields: { ...fields, ...more },
})

/** Requests are read through a record that finds fields in any case: what a bill keeps of them is a plain copy. */
function keepPlain(bill: Bill) {
  for (const [name, value] of Object.entries(bill)) {
    if (value && typeof value === 'object' && name !== 'lines' && name !== 'moved')
      bill[name] = JSON.parse(JSON.stringify(value))
  }
}

function check(bill: Bill, world: World) {
  keepPlain(bill)
  const customer = customers(world).find(({ id }) => id === Number(bill.customerId)) ?? refuse('请选择客户')
  if (!bill.sbillNo && customer.creditMgt && 'inspector' in bill) refuse('该客户已启用信贷管理，不能开立手工单')
  if ('exrateValue' in bill && !Number(bill.exrateValue)) refuse('汇率不能为空')
}

/** A customer sees his own bills; a shop what it sells or has written itself, and what the customer buys who runs it. */
const whose: BillKind['whose'] = ({ customerId, stockId, createrId }, { accounts }) => ({
  customerId,
  soldBy: { stockId, shopId: accounts.find(({ userId }) => userId === createrId)?.shopIds },
})

function kindOf(names: Names, header: Fields, rules: BillKind['lines'], more: Partial<BillKind> = {}): BillKind {
  const kind: BillKind = {
    ...names,
    status: 'status',
    header: { ...common, ...header },
    lines: rules,
    lists,
    check,
    whose,
    settle(bill, by, before) {
      mustSeeSources(by, kind, bill.lines, before)
      if (by.user.platformType === 5) priceAsListed(by.world, bill, before, kind)
    },
    checkLines(bill, world) {
      numberLines(bill)
      checkOpen(world, bill, kind)
      checkWorth(world, bill, kind)
    },
    isReady(bill, world) {
      checkQuantity(bill.lines, rules.qty)
      checkOpen(world, bill, kind)
      checkWorth(world, bill, kind)
    },
    ...more,
  }
  return kind
}

/** A bill that others were made from doesn't come back. */
const mayReturn = (made: () => BillKind[]) => (bill: Bill, world: World) => {
  const isTaken = (line: Line) => made().some((kind) => takenBy(world, kind)(bill.billCode, line.seq))
  if (bill.lines.some(isTaken)) refuse('单据已流转，不能反审核')
}

/** Only a piece that this customer got can come back from there. */
function mustComeFrom(world: World, bill: Bill, codes: string) {
  const { partner } = movedBy(world, outbound, bill)
  for (const { productUniqueCode } of bill.lines.flatMap((line): Code[] => line[codes] ?? [])) {
    const last = stock(world).journal.findLast((move) => move.codes.includes(productUniqueCode))
    if (last?.by.kind !== outbound.pageKey || last.by.partner !== partner || last.qty > 0)
      refuse(`唯一码 ${productUniqueCode} 不在该客户处，不能退货`)
  }
}

function movingKind(names: Names, rules: BillKind['lines'], sign: 1 | -1): BillKind {
  const counted = { qty: rules.qty, codes: rules.codes, batchOf: (line: Fields) => line.batchNo }
  const kind = kindOf(names, { ...money, ...inspected, operationSource: 0 }, rules, {
    // A shop orders from any warehouse, and moves goods in its own alone.
    writer: ({ customerId, stockId }) => ({ customerId, stockId }),
    lists: {
      ...lists,
      addCodes: rules.codes,
      removeCodes: `delete${rules.codes[0].toUpperCase()}${rules.codes.slice(1, -1)}Ids`,
    },
    isReady(bill, world) {
      if (!Number(bill.stockId)) refuse('请选择仓库')
      checkDetails(bill.lines, world, counted)
      if (sign > 0) mustComeFrom(world, bill, rules.codes)
      checkOpen(world, bill, kind)
      checkWorth(world, bill, kind)
    },
    moves: (bill) => movesOf(bill.lines, bill.stockId, sign, counted),
    ...(sign < 0 && {
      mayReturn: (bill: Bill, world: World) => mayComeBack(world, bill),
      demo: (world: World) => demoOutbounds(world),
    }),
  })
  return kind
}

export const order = kindOf(
  { file: 'saleSo', prefix: 'XD', pageKey: 'soldOrder', labelType: 9 },
  {
    ...money,
    deliveryDate: '',
    settlementModeId: 0,
    saleEmployeeId: 0,
    saleEmployeeName: '',
    downPayment: 0,
    consignee: {},
    saleSoContracts: [],
    saleSoAttachments: [],
  },
  lines('qty', 'codes', { cancelQty: 0, downPayment: 0 }),
  {
    mayReturn(bill, world) {
      mayReturn(() => [shipment])(bill, world)
      if (isChanged(world, bill)) refuse('单据已有变更单，不能反审核')
    },
    demo: (world) => demoOrders(world),
  },
)
export const shipment = kindOf(
  { file: 'saleDn', prefix: 'XH', pageKey: 'soldShipment', labelType: 3 },
  { ...money, dnDate: '', saleDnDelivery: {}, waybillCode: '' },
  lines('deliveryQty'),
  { mayReturn: mayReturn(() => [outbound]), demo: (world) => demoShipments(world) },
)
export const outbound = movingKind(
  { file: 'invDo', prefix: 'XC', pageKey: 'soldOutStock', name: '销售出库单', billType: 4, labelType: 4 },
  lines('outQty', 'invDoUniques'),
  -1,
)
export const saleReturn = kindOf(
  { file: 'saleRto', prefix: 'XT', pageKey: 'salesReturnOrder', labelType: 7 },
  { ...money, returnDate: '', returnType: 0, returnTypeName: '', saleRtoDelivery: {}, saleRtoAttachments: [] },
  lines('qty'),
  { mayReturn: mayReturn(() => [inbound]), demo: (world) => demoReturns(world) },
)
export const inbound = movingKind(
  {
    file: 'invRtoInbound',
    prefix: 'XR',
    pageKey: 'soldReturnInStock',
    name: '销售退货入库单',
    billType: 8,
    labelType: 8,
  },
  lines('qty', 'invRtoInboundUniques'),
  1,
)
export const change = kindOf(
  { file: 'saleSoChange', prefix: 'XB', pageKey: 'saleSoChange' },
  {
    sBillCode: '',
    responsibilityAttributionId: 0,
    responsibilityAttributionName: '',
    changeFieldId: 0,
    changeFieldName: '',
  },
  lines('cancelQty', 'codes', {
    soDtlId: 0,
    sBillCode: '',
    qty: 0,
    surplusQty: 0,
    downPayment: 0,
    changeFieldValue: '',
    orgChangeFieldValue: '',
    targetQty: 0,
    cancelDownPayment: 0,
  }),
  {
    // It names the prices of its orders, and changes none.
    settle: (bill, by) => mustSeeOrders(by, bill.lines),
    checkLines: (bill, world) => checkChanges(bill, world),
    isReady: (bill, world) => checkChanges(bill, world),
    after: (bill, world) => cancel(bill, world),
  },
)

export const saleKinds = { order, shipment, outbound, saleReturn, inbound, change }
