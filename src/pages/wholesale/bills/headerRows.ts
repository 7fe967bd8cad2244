import { serviceUrl, type Parameters, type Text } from '@/api'
import type { Option } from '@/bills/header'
import { GET_DAY } from '@/common'
import { dialogs } from '@/platform'
import type { RecordRow } from '@/records'
import { chosenText, dictRequest, ouRequest, textsRequest, type SelectRequest, type SelectRow } from '@/select'
import { kept, type Scope } from '@/store'
import { movesStock, priceModes, type SaleKind } from './kinds'
import { currencyOf, GET_CUSTOMER_DATA, GET_FINANCE_OU_BY_SALE_OU, stockAddresses, usual } from './masterData'
import { deliveryFrom, withoutTerms, withoutLogistics, type SaleHeader } from './saleHeader'

type Row = RecordRow<SaleHeader>

/** The context on which a header's rows depend, beside the header itself. */
export interface HeaderContext {
  readonly parameters: Parameters
  scope: Scope
  hasOus: boolean
  /** The warehouse was settled by the order. */
  readonly isStockSettled?: boolean
  /** The ways to calculate amounts, with the chain's names for them. */
  readonly computationModes?: Option[]
  /** The bill exists already: the destination of returned goods follows from their warehouse. */
  isSaved?: boolean
}

export const taxModes: Record<number, Text> = { 0: ['TaxIncluded', '含税'], 1: ['NoTax', '未税'] }

export const saleTypeRequest = (): SelectRequest => ({
  key: '',
  title: '选销售类型',
  selectKey: 'itemValue',
  leftProp: 'itemCode',
  rightProp: 'itemName',
  leftLabel: '编码',
  rightLabel: '名称',
  type: 'post',
  params: {},
  url: serviceUrl('sale', 'SaleSo/SearchSaleTypeByPermission'),
})

export const computationRequest = () => dictRequest('', '计算方式', 'BAS_AmountComputationMode')
export const computationName = (modes: Option[] | undefined, id: number) =>
  modes?.find(({ itemValue }) => Number(itemValue) === id)?.itemName

/** The user sees more than one organisation. */
export const seesOus = () => kept.USER_INFO.get()?.versionType === 1

const today = () => GET_DAY(0, 'begin')
const hasLines = (header: SaleHeader) => !!header.hasDtl
const always = () => true

const pickRow = (
  label: Text,
  field: string,
  name: string,
  request: (header: SaleHeader) => SelectRequest,
  more: Partial<Row> = {},
  source = ['id', name],
): Row =>
  ({
    kind: 'pick',
    label,
    field,
    name,
    request,
    take: (row: SelectRow) => ({ [field]: row[source[0]], [name]: row[source[1]] }),
    ...more,
  }) as Row
const dictionaryRow = (label: Text, field: string, name: string, dictName: string, more: Partial<Row> = {}) =>
  pickRow(label, field, name, () => dictRequest('', label[1], dictName), more, ['itemValue', 'itemName'])
const employeeRequest =
  (typeId: number) =>
  (header: SaleHeader): SelectRequest => ({
    key: '',
    control: 'employee',
    params: { OuId: [header.saleOuId], TypeId: [typeId], Status: 1 },
  })

/** A row for one of a few modes, defined by the app or the chain. The customer's currency follows from it. */
const modeRow = (
  label: Text,
  field: 'priceModeId' | 'taxComputationModeId' | 'amountComputationModeId',
  modes: Record<number, Text> | ((id: number) => string | undefined),
): Row => ({
  kind: 'pick',
  label,
  field,
  name: ({ [field]: id }, t) =>
    typeof modes === 'function' ? id !== '' && modes(Number(id)) : chosenText(modes, id, t),
  request: (_header, t) => (typeof modes === 'function' ? computationRequest() : textsRequest(label, modes, t)),
  isRequired: always,
  isLocked: hasLines,
  // 0 is a choice: by the discount, or with tax.
  takesZero: field !== 'priceModeId',
  async take({ id, itemValue }, header) {
    const chosen = { [field]: Number(itemValue ?? id) }
    return {
      ...chosen,
      ...(field !== 'taxComputationModeId' && header.customerId && (await currencyOf({ ...header, ...chosen }))),
    }
  },
})

/** Takes over a customer with all terms. The bill stays as it was if nothing can be sold there. */
async function takeCustomer(
  kind: SaleKind,
  row: SelectRow,
  header: SaleHeader,
  parameters: Parameters,
): Promise<Partial<SaleHeader>> {
  if (row.creditMgt && movesStock(kind) && !header.sbillNo) {
    await dialogs.alert({ title: '提示', content: '该客户已启用信贷管理, 不能开立手工单, 请选择其它客户!' })
    return {}
  }
  const customer = { customerId: Number(row.id), customerName: String(row.contactName) }
  // Kinds of bills without terms only take the customer's id and name.
  if (!kind.fields.includes('taxComputationModeId')) return customer
  const isOther = !!header.customerId && Number(header.customerId) !== customer.customerId
  const fields = { ...customer, ...(isOther && withoutTerms(kind)) }
  const terms = await GET_CUSTOMER_DATA({ ...header, ...fields }, parameters)
  return terms ? { ...fields, ...terms.fields, ...deliveryFrom(kind, header, terms.address) } : {}
}

/** The fields that every header has; and those for users who see more than one organisation. */
const commonFields = ['manualCode', 'customerId', 'stockId', 'remark']
const ouFields = ['saleOuId', 'stockOuId']

/** All header fields except the destination. A new bill asks for some of them, the editor shows the rest as well. */
export function headerRows(kind: SaleKind, context: HeaderContext): Row[] {
  const { pageKey, newBillFields, fields: kindFields } = kind
  const { scope, hasOus } = context
  const isCustomer = () => scope.isCustomer
  const hasFixedParties = (header: SaleHeader) => hasLines(header) || isCustomer()
  const comesWithSource = (header: SaleHeader) => movesStock(kind) && !!header.sbillNo
  /** Bills that move goods may be begun without an account. */
  const needsClass = (header: SaleHeader) =>
    newBillFields.includes('financeClassId') &&
    context.parameters.Sale0009 === '1' &&
    (context.isSaved ? !comesWithSource(header) : !movesStock(kind))
  const rows: Row[] = [
    { kind: 'text', label: ['ManualCode', '手工单号'], field: 'manualCode' },
    { kind: 'text', label: ['sourceBillNo', '来源单号'], field: 'sbillNo', isLocked: always },
    {
      kind: 'date',
      label: ['DeliveryDate', '交货日期'],
      field: 'deliveryDate',
      isRequired: always,
      min: today,
      asText: (day) => day.replaceAll('-', '/'),
    },
    { kind: 'date', label: ['DnDate', '出货日期'], field: 'dnDate', isRequired: always, min: today },
    { kind: 'date', label: ['ReturnDate', '退货日期'], field: 'returnDate', isRequired: always },
    {
      kind: 'pick',
      label: ['SalesOrganization', '销售组织'],
      field: 'saleOuId',
      name: 'saleOuName',
      request: () => ouRequest(''),
      isRequired: always,
      isLocked: hasFixedParties,
      async take({ id, ouName }, header) {
        const clearedFields = {
          customerId: '',
          customerName: '',
          saleEmployeeId: '',
          saleEmployeeName: '',
          financeClassId: '',
          financeClassName: '',
          deptId: '',
          deptName: '',
          ...(header.customerId && withoutTerms(kind)),
        } as const
        const fields = { saleOuId: Number(id), saleOuName: String(ouName), ...clearedFields }
        return { ...fields, ...(await GET_FINANCE_OU_BY_SALE_OU({ ...header, ...fields })) }
      },
    },
    {
      kind: 'pick',
      label: ['Client', '客户'],
      field: 'customerId',
      name: 'customerName',
      isRequired: always,
      isLocked: hasFixedParties,
      request: ({ saleOuId }) => ({
        key: '',
        control: 'contact',
        params: { url: pageKey, ouId: [saleOuId], status: 1 },
      }),
      take: (row, header) => takeCustomer(kind, row, header, context.parameters),
    },
    {
      kind: 'pick',
      label: ['stockOuName', '库存组织'],
      field: 'stockOuId',
      name: 'stockOuName',
      request: () => ouRequest(''),
      isRequired: always,
      // Users of a shop only move goods of that shop.
      isLocked: (header) => hasFixedParties(header) || (scope.isStore && movesStock(kind)),
      take: ({ id, ouName }, header) => ({
        stockOuId: Number(id),
        stockOuName: String(ouName),
        stockId: '',
        stockName: '',
        ...withoutLogistics(kind, header),
      }),
    },
    pickRow(
      ['warehouse', '仓库'],
      'stockId',
      'stockName',
      ({ stockOuId }) => ({
        key: '',
        control: 'stock',
        params: { routeName: pageKey, ouId: stockOuId, status: 1, wmsEnabled: movesStock(kind) ? false : '' },
      }),
      {
        isRequired: () => kind.needsStock(context.parameters),
        // The codes and batches of moved goods belong to their warehouse, so a bill with lines keeps it. If the order
        // has named none, it can still be chosen.
        isLocked: (header) =>
          !!context.isStockSettled || (movesStock(kind) && !!header.stockId && (scope.isStore || hasLines(header))),
        ...(kind.delivery?.isToStock &&
          context.isSaved && {
            async take({ id, stockName }: SelectRow, header: SaleHeader) {
              const stock = { stockId: Number(id), stockName: String(stockName) }
              return { ...stock, ...deliveryFrom(kind, header, usual(await stockAddresses(stock.stockId)) ?? {}) }
            },
          }),
      },
    ),
    dictionaryRow(
      ['ResponsibilityAttribution', '责任归属'],
      'responsibilityAttributionId',
      'responsibilityAttributionName',
      'Sale_ResponsibilityAttribution',
      { isRequired: always },
    ),
    dictionaryRow(['ChangeField', '变更字段'], 'changeFieldId', 'changeFieldName', 'Sale_ChangeField', {
      isLocked: hasLines,
      isRequired: () => !context.isSaved,
    }),
    pickRow(
      ['saleTypeName', '销售类型'],
      'saleTypeId',
      'saleTypeName',
      saleTypeRequest,
      { isRequired: always, isLocked: hasLines },
      ['itemValue', 'itemName'],
    ),
    dictionaryRow(['salesTips02', '退货类型'], 'returnType', 'returnTypeName', 'Sale_RtoReturnType', {
      isRequired: always,
      isLocked: hasLines,
    }),
    modeRow(['PriceModeName', '取价方式'], 'priceModeId', priceModes),
    modeRow(['AmountComputationModeName', '计算方式'], 'amountComputationModeId', (id) =>
      computationName(context.computationModes, id),
    ),
    modeRow(['TaxComputationMode', '计税方式'], 'taxComputationModeId', taxModes),
    pickRow(['SaleEmployee', '业务员'], 'saleEmployeeId', 'saleEmployeeName', employeeRequest(10), {}, [
      'id',
      'employeeName',
    ]),
    pickRow(['outInspector', '验货人'], 'inspector', 'inspector', employeeRequest(2), {}, [
      'employeeName',
      'employeeName',
    ]),
    pickRow(['dept', '部门'], 'deptId', 'deptName', ({ saleOuId }) => ({
      key: '',
      control: 'dept',
      params: { routeName: pageKey, ouId: saleOuId },
    })),
    pickRow(
      ['BookAccount', '账户'],
      'financeClassId',
      'financeClassName',
      ({ saleOuId }) => ({ key: '', control: 'financeClass', params: { ouIds: [saleOuId] } }),
      { isRequired: needsClass, isLocked: comesWithSource },
      ['id', 'fclassName'],
    ),
    { kind: 'text', label: ['remark', '备注'], field: 'remark', long: true },
  ]
  return rows.filter(
    ({ field }) => commonFields.includes(field) || (hasOus && ouFields.includes(field)) || kindFields.includes(field),
  )
}

/** The rows for a new bill, in the order in which they are needed. */
export function newBillRows(kind: SaleKind, scope: Scope, parameters: () => Parameters) {
  const rows = headerRows(kind, {
    scope,
    hasOus: seesOus(),
    get parameters() {
      return parameters()
    },
  })
  return kind.newBillFields.flatMap((field) => rows.filter((row) => row.field === field))
}
