import { call, rowsFrom, type Parameters, type Text } from '@/api'
import type { RecordRow } from '@/records'
import { chosenText, textsRequest, type SelectRequest, type SelectRow } from '@/select'
import type { Scope } from '@/store'
import type { PurchaseHeader, PurchaseKind } from './kind'
import { types } from './recordTypes'
import { currencyOfOu, termsOfSupplier } from './terms'
import { addressOfStock, tellAddressStays } from './addressOfStock'

type Row = RecordRow<PurchaseHeader>

/** The rows whose bills keep only the number of what was chosen. */
export type NamedRow = 'purchaseType' | 'paymentTerm'

/** All that the rows of a header depend on. */
export interface RowContext {
  kind: PurchaseKind
  scope: Scope
  parameters: () => Parameters
  /** The name of what was chosen in a row, where a bill keeps only its number. */
  nameOf: (row: NamedRow, value: unknown) => string | undefined
  /** Lines keep the currency in which they were priced. */
  hasLines?: () => boolean
  /** The department came with the bill's source. */
  keepsDept?: () => boolean
  /** Whether the chain may also sell this supplier's goods without buying them. */
  mayConsign: (supplierId: PurchaseHeader['supplierId']) => boolean
}

/** Which price modes the chain uses, in the order of its dictionary. */
export function priceModes<Item extends { itemValue: unknown }>(items: Item[], { MC0005, CG0015 }: Parameters) {
  const used = [
    ...(Number(MC0005) === 1 ? [21, 25, 26, 23, 27, 28, 24] : [21, 23, 24]),
    ...(Number(CG0015) ? [] : [12]),
  ]
  return items.filter(({ itemValue }) => used.includes(Number(itemValue)))
}

export const dictionary = async (dictName: string) =>
  rowsFrom<SelectRow>(await call.get('basicPort', `DataDictionary/GetDictItem?dictName=${dictName}`))

/** Another organisation has other warehouses, departments and suppliers. */
const noPlace = { stockId: '' as const, stockName: '', deptId: '', deptName: '' }
const noSupplier = {
  supplierId: '' as const,
  supplierName: '',
  priceModeId: '',
  priceModeName: '',
  amountComputationModeId: '',
  amountComputationModeName: '',
  paymentTermId: '',
  paymentTermName: '',
}
/** An order keeps its supplier, and so do the bills that are made of it. */
const isSettled = ({ kind, hasLines }: RowContext, { sourceBillNo }: PurchaseHeader) =>
  !!sourceBillNo || (!!kind.keepsSupplier && !!hasLines?.())
/** The settlement mode depends on the supplier and the bill type, so it is cleared when these change. */
const clearedSettlement = ({ header }: PurchaseKind) =>
  header.keepsSettlement ? {} : { settlementModeId: '', settlementModeName: '' }

const rows = {
  ou: (context: RowContext): Row => ({
    kind: 'pick',
    label: ['purchaseOuName', '采购组织'],
    field: 'purchaseOuId',
    name: 'purchaseOuName',
    isRequired: () => true,
    isLocked: () => !!context.scope.supplier || context.scope.isStore,
    request: () => ({ key: '', control: 'ou' }),
    async take({ id, ouName }, header) {
      const ou = {
        purchaseOuId: Number(id),
        purchaseOuName: String(ouName),
        stockOuId: Number(id),
        stockOuName: ouName,
      }
      const { financeOuId, ...currency } = await currencyOfOu(
        ou.purchaseOuId,
        context.hasLines?.() ? header : undefined,
      )
      return {
        ...ou,
        ...noPlace,
        ...(!isSettled(context, header) && noSupplier),
        ...currency,
        ...(context.kind.header.takesFinanceOu && financeOuId && { financeOuId }),
      }
    },
  }),
  supplier: (context: RowContext): Row => ({
    kind: 'pick',
    label: ['isSupplierBool', '供应商'],
    field: 'supplierId',
    name: 'supplierName',
    isRequired: () => true,
    isLocked: (header) => !!context.scope.supplier || isSettled(context, header),
    request: () => ({ key: '', control: 'supplier', params: { url: context.kind.pageKey } }),
    async take({ id, contactName }, header) {
      const { kind, parameters, hasLines } = context
      // An arrival takes the supplier's price mode over even where the chain has given it up.
      const settings = 'CG0015' in kind.parameters ? parameters() : {}
      const terms = await termsOfSupplier(Number(id), header, settings, {
        hasAddress: kind.header.address === 'supplier',
        keepsCurrency: hasLines?.(),
      })
      if (kind.header.address === 'supplier') tellAddressStays(contactName, terms, header)
      return { supplierId: Number(id), supplierName: String(contactName), ...clearedSettlement(kind), ...terms }
    },
  }),
  stock: ({ kind, scope }: RowContext): Row => ({
    kind: 'pick',
    label: ['stockName', '仓库名称'],
    field: 'stockId',
    name: 'stockName',
    isRequired: () => kind.save.checks.includes('stock'),
    isLocked: () => scope.isStore,
    // One organisation may buy for another.
    request: ({ purchaseOuId, stockOuId }) => ({
      key: '',
      control: 'stock',
      params: { routeName: kind.pageKey, Status: 1, OuIdList: [stockOuId || purchaseOuId], SearchKey: '' },
    }),
    async take({ id, stockName }, header) {
      const stock = { stockId: Number(id), stockName: String(stockName) }
      if (kind.header.address !== 'stock') return stock
      return { ...stock, ...tellAddressStays(stockName, await addressOfStock(stock.stockId), header) }
    },
  }),
  dept: ({ kind, parameters, keepsDept }: RowContext): Row => ({
    kind: 'pick',
    label: ['dept', '部门'],
    field: 'deptId',
    name: 'deptName',
    isRequired: () => Number(parameters().CG0018) === 1,
    isLocked: ({ deptId }) => !!deptId && !!keepsDept?.(),
    request: ({ purchaseOuId: ouId }) => ({ key: '', control: 'dept', params: { routeName: kind.pageKey, ouId } }),
    take: ({ id, deptName }) => ({ deptId: id, deptName }),
  }),
  buyer: (): Row => ({
    kind: 'pick',
    label: ['purchaser', '采购员'],
    field: 'purchaser',
    name: 'purchaser',
    request: () => staff,
    // The purchaser's department becomes the bill's, unless the bill has one already.
    take: ({ employeeName, deptId, deptName }, header) => ({
      purchaser: employeeName,
      ...(!header.deptId && deptId ? { deptId, deptName } : {}),
    }),
  }),
  picker: (): Row => ({
    kind: 'pick',
    label: ['picker', '经手人'],
    field: 'picker',
    name: 'picker',
    request: () => staff,
    take: ({ employeeName }) => ({ picker: employeeName }),
  }),
  paymentTerm: ({ nameOf }: RowContext): Row => ({
    ...choice(['paymentTerms', '付款条件'], 'paymentTermId', 'paymentTermName', types.paymentTerm),
    name: ({ paymentTermId }) => nameOf('paymentTerm', paymentTermId),
    take: ({ id, termName }: SelectRow) => ({ paymentTermId: id, paymentTermName: termName }),
  }),
  billType: ({ kind, mayConsign }: RowContext): Row => ({
    ...choice(['BillType', '单据类型'], 'billType', 'billTypeName', types.billType, clearedSettlement(kind)),
    isRequired: () => true,
    isLocked: ({ billType, supplierId }) => billType !== 2 && !mayConsign(supplierId),
    whileLocked: ['comesWithSupplier', '选供应商后带出'],
  }),
  purchaseType: ({ nameOf }: RowContext): Row => ({
    ...choice(['purchaseOrderPurchaseTypeName', '采购类型'], 'purchaseTypeId', '', types.purchaseType),
    isRequired: () => true,
    name: ({ purchaseTypeId }) => nameOf('purchaseType', purchaseTypeId),
  }),
  priceMode: ({ parameters }: RowContext): Row => ({
    ...choice(['PriceMode', '取价方式'], 'priceModeId', 'priceModeName', types.priceMode),
    isRequired: () => true,
    async request() {
      return {
        ...requestFor(types.priceMode),
        defaultStocks: priceModes(
          (await dictionary('BAS_PriceMode')) as (SelectRow & { itemValue: unknown })[],
          parameters(),
        ),
      }
    },
  }),
  computation: (): Row => ({
    ...choice(
      ['AmountComputationModeName', '计算方式'],
      'amountComputationModeId',
      'amountComputationModeName',
      types.computation,
    ),
    isRequired: () => true,
  }),
  tax: (): Row => ({
    kind: 'pick',
    label: ['TaxComputationMode', '计税方式'],
    field: 'taxComputationModeId',
    keeps: true,
    name: ({ taxComputationModeId: mode }, t) => chosenText(taxes, mode, t),
    request: (_header, t) => textsRequest(['TaxComputationMode', '计税方式'], taxes, t),
    take: ({ id }) => ({ taxComputationModeId: id }),
  }),
  settlement: ({ parameters }: RowContext): Row => ({
    ...choice(['SettlementType', '结算类型'], 'settlementModeId', 'settlementModeName', types.settlement),
    isRequired: () => Number(parameters().CG0012) === 1,
  }),
  currency: (): Row => ({
    kind: 'pick',
    label: ['purchaseOrderCurrencyName', '货币'],
    field: 'currencyId',
    isLocked: () => true,
    name: ({ currencyName, exrateValue }) =>
      [currencyName, Number(exrateValue) !== 1 && exrateValue].filter(Boolean).join(' × '),
    request: () => requestFor(types.currency),
    take: () => ({}),
  }),
  returnType: (): Row => ({
    kind: 'pick',
    label: ['returnType', '退货类型'],
    field: 'returnTypeId',
    isRequired: () => true,
    name: ({ returnTypeId: type }, t) => chosenText(returnTypes, type, t),
    request: (_header, t) => textsRequest(['returnType', '退货类型'], returnTypes, t),
    // The bill tells the type by its Chinese name, too.
    take: ({ id }) => ({ returnTypeId: id, returnTypeName: returnTypes[Number(id)][1] }),
  }),
  outDate: (): Row => ({ kind: 'date', label: ['DnDate', '出货日期'], field: 'outDate', isRequired: () => true }),
  deliveryDate: (): Row => ({
    kind: 'date',
    label: ['deliveryDate', '交货日期'],
    field: 'deliveryDate',
    isRequired: () => true,
  }),
  arrivalDate: (): Row => ({
    kind: 'date',
    label: ['arrivalDate', '到货日期'],
    field: 'arrivalDate',
    isRequired: () => true,
    asText: (day) => day,
  }),
  billDate: (): Row => ({ kind: 'date', label: ['BillDate', '开单日期'], field: 'billDate', isRequired: () => true }),
  transport: (): Row =>
    choice(['modeTransport', '运输方式'], 'transportMethodId', 'transportMethodName', types.transport),
  contactPerson: (): Row => ({
    kind: 'pick',
    label: ['contactPerson', '联系人'],
    field: 'contactPerson',
    name: 'contactPerson',
    request: () => staff,
    take: ({ employeeName }) => ({ contactPerson: employeeName }),
  }),
  logistics: ({ kind }: RowContext): Row => ({
    kind: 'pick',
    label: ['logisticsCompany', '物流公司'],
    field: 'logisticsId',
    name: 'logisticsName',
    request: () => ({
      ...requestFor(types.logistics),
      params: { url: kind.pageKey, SearchKey: '', contactWorkPropertyId: 1 },
    }),
    take: ({ id, contactName }) => ({ logisticsId: id, logisticsName: contactName }),
  }),
  phone: (): Row => ({ kind: 'text', label: ['phone', '联系电话'], field: 'phone', type: 'tel' }),
  area: (): Row => ({ kind: 'areaNames', label: ['area', '所在地区'], field: 'adAreaLevel1' }),
  completeAddress: (): Row => ({
    kind: 'text',
    label: ['completeAddress', '收货地址'],
    field: 'completeAddress',
    long: true,
  }),
  manualCode: (): Row => ({ kind: 'text', label: ['ManualCode', '手工单号'], field: 'manualCode' }),
  remark: (): Row => ({ kind: 'text', label: ['remark', '备注'], field: 'remark', long: true }),
}

const returnTypes: Text[] = [
  ['usualReturn', '正常回货'],
  ['qualityReturn', '品质回货'],
  ['repairReturn', '维修回货'],
  ['purchaseAdjustment', '采购调整'],
]
const taxes: Text[] = [
  ['TaxIncluded', '含税'],
  ['NoTax', '未税'],
]
/** Employees who have left can't be chosen any more. */
const staff: SelectRequest = { key: '', control: 'employee', params: { Status: 1 } }
const requestFor = (type: number): SelectRequest => ({ key: '', control: String(type) })

function choice(
  label: Text,
  field: keyof PurchaseHeader,
  name: keyof PurchaseHeader | '',
  type: number,
  otherFields: Partial<PurchaseHeader> = {},
): Row & { kind: 'pick' } {
  return {
    kind: 'pick',
    label,
    field,
    name: name || (() => ''),
    request: () => requestFor(type),
    take: ({ itemValue, itemName }) => ({ [field]: itemValue, ...(name && { [name]: itemName }), ...otherFields }),
  }
}

export type RowName = keyof typeof rows
export const headerRows = (names: RowName[], context: RowContext): Row[] => names.map((name) => rows[name](context))
