import { checkDetails, checkQuantity, movesOf } from '../bills/sides'
import type { Bill, BillKind, Names } from '../engine/kind'
import { refuse, type Fields } from '../service'
import type { World } from '../world'
import { customers } from '../world/customers'
import { blankPrices, numberLines } from './prices'
import { checkOpen, mustSeeSources, type SaleKind } from './progress'
import { checkWorth, priceAsListed } from './priceChecks'

/* What all kinds of wholesale bills have in common. */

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
export const money = {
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
  unitName: '',
  deliveryDate: '',
  remark: '',
  returnReason: 0,
  seq: 0,
  sbillNo: '',
  sbillSeq: 0,
}

const lists = { create: 'linesToCreate', update: 'linesToUpdate', remove: 'deleteDtlIds' }
export const lines = (qty: string, codes = 'codes', more: Fields = {}): BillKind['lines'] => ({
  qty,
  batch: 'batchNo',
  codes,
  isMeasured: true,
  fields: { ...fields, ...more },
})

/** Keeps plain copies of what was sent, since requests are proxies that can't be cloned. */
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

/** Customers see their own bills; a shop sees what it sells or has written, and what is bought by the customer who runs it. */
const whose: BillKind['whose'] = ({ customerId, stockId, createrId }, { accounts }) => ({
  customerId,
  soldBy: { stockId, shopId: accounts.find(({ userId }) => userId === createrId)?.shopIds },
})

export function kindOf(names: Names, header: Fields, rules: BillKind['lines'], more: Partial<SaleKind> = {}): SaleKind {
  const kind: SaleKind = {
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

/** A kind whose bills move goods: `sign` is 1 for coming in, -1 for going out. */
export function movingKind(names: Names, rules: BillKind['lines'], sign: 1 | -1, more: Partial<SaleKind>): SaleKind {
  const countedFields = { qty: rules.qty, codes: rules.codes, batchOf: (line: Fields) => line.batchNo }
  const kind = kindOf(names, { ...money, ...inspected, operationSource: 0 }, rules, {
    // A shop may order from any warehouse, but only moves goods in its own.
    writer: ({ customerId, stockId }) => ({ customerId, stockId }),
    lists: {
      ...lists,
      addCodes: rules.codes,
      removeCodes: `delete${rules.codes[0].toUpperCase()}${rules.codes.slice(1, -1)}Ids`,
    },
    isReady(bill, world) {
      if (!Number(bill.stockId)) refuse('请选择仓库')
      checkDetails(bill.lines, world, countedFields)
      kind.checkCodes?.(world, bill)
      checkOpen(world, bill, kind)
      checkWorth(world, bill, kind)
    },
    moves({ lines, stockId }) {
      const inPieces = lines.map((line) => ({ ...line, [rules.qty]: line[rules.qty] * Number(line.factor || 1) }))
      return movesOf(inPieces, stockId, sign, countedFields)
    },
    ...more,
  })
  return kind
}
