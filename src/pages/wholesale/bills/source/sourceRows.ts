import { getDefaultFinanceClass, type Option } from '@/bills/header'
import type { RecordRow } from '@/records'
import { chosenText, dictRequest, ouRequest, textsRequest, type SelectRow } from '@/select'
import { kept, type Scope } from '@/store'
import { computationName, computationRequest, saleTypeRequest, taxModes } from '../headerRows'
import { movesStock, sourceOf, type SaleKind } from '../kinds'
import { getCustomerData, usual } from '../masterData'

/** The query for sources. A picked id is wrapped in a list, as the service wants it. */
export type SourceQuery = Record<string, unknown>

/** The initial query of a source page. */
export const defaultParams = ({ pageKey }: SaleKind, { ouId, ouName }: Scope): SourceQuery => ({
  RouteName: pageKey,
  SaleOuId: [ouId],
  SaleOuName: ouName,
  StockOuId: [ouId],
  StockOuName: ouName,
  CustomerId: [],
  CustomerName: '',
  StockId: [],
  StockName: '',
  BillDateStart: '',
  BillDateEnd: '',
  BillCode: '',
  BillCodeList: [],
  FinanceOuId: [],
  SaleTypeId: '',
  CurrencyId: '',
  TaxComputationModeId: '',
  AmountComputationModeId: '',
  FinanceClassIdList: '',
  SkipCount: 0,
  MaxResultCount: 25,
})

interface Situation {
  scope: Scope
  /** Lines are chosen for an existing bill, and `billCode` names the bills that it was made of. */
  isDtl: boolean
  billCode: string
  /** The initial query names the warehouse. */
  hasDefaultStock: boolean
  /** The ways to calculate amounts, with the chain's names for them. */
  computationModes: () => Option[] | undefined
}

/** Users of a customer see only that customer's bills. */
export const ownCustomer = ({ isCustomer }: Scope): SourceQuery =>
  isCustomer ? { CustomerId: [kept.ContactDetail.get()?.id], CustomerName: kept.ContactDetail.get()?.contactName } : {}

/** A shop sells what lies in its own warehouse, whatever its bills are made of. */
export const ownStock = (kind: SaleKind, { shop }: Scope): SourceQuery =>
  shop && movesStock(kind) ? { StockId: [shop.stockId], StockName: shop.stockName } : {}

export async function usualAccount({ joins }: SaleKind, saleOuId: unknown): Promise<SourceQuery> {
  if (joins !== 'alike') return {}
  const found = await getDefaultFinanceClass(Number(saleOuId))
  return found ? { FinanceClassIdList: [found.id], FinanceClassName: found.name } : {}
}

/** The filters of each kind: which are shown, which must be filled, and which are settled by the bill that asks. */
export function formRenderRule(
  kind: SaleKind,
  { scope, isDtl, billCode, hasDefaultStock, computationModes }: Situation,
): RecordRow<SourceQuery>[] {
  const { pageKey } = kind
  /** Whether all sources must agree in some fields, which are offered as filters then. */
  const areAlike = kind.joins === 'alike'
  /** With a bill's code, no other filters are needed. */
  const byCode = (query: SourceQuery) => areAlike && !!query.BillCode1
  const isSettled = !!kind.onlyOrdered && isDtl && !billCode
  const hasFixedParties = () => scope.isCustomer || !!kind.takesOwnOrders || isSettled
  const isNeeded = (query: SourceQuery) => !byCode(query)
  const takeOne =
    (id: string, name: string, from: string) =>
    ({ id: value, [from]: text }: SelectRow) => ({ [id]: [value], [name]: text })

  async function takeCustomer(row: SelectRow): Promise<SourceQuery> {
    const customer = { CustomerId: [row.id], CustomerName: row.contactName }
    if (movesStock(kind)) return customer
    const { contact_MainTable: main, contactBanks_ChildTable } = await getCustomerData(Number(row.id))
    const bank = usual(contactBanks_ChildTable)
    return {
      ...customer,
      TaxComputationModeId: main.customTaxComputationMode,
      // The customer before may have had one.
      AmountComputationModeId: bank?.amountComputationMode ?? '',
    }
  }

  const rows: [isShown: boolean, row: RecordRow<SourceQuery>][] = [
    [
      true,
      {
        kind: 'pick',
        label: ['SalesOrganization', '销售组织'],
        field: 'SaleOuId',
        name: 'SaleOuName',
        isRequired: isNeeded,
        isLocked: hasFixedParties,
        request: () => ouRequest(''),
        take: async ({ id, ouName }) => ({
          SaleOuId: [id],
          SaleOuName: ouName,
          CustomerId: [],
          CustomerName: '',
          FinanceOuId: [],
          ...(await usualAccount(kind, id)),
        }),
      },
    ],
    [
      true,
      {
        kind: 'pick',
        label: ['Client', '客户'],
        field: 'CustomerId',
        name: 'CustomerName',
        isRequired: isNeeded,
        isLocked: hasFixedParties,
        request: ({ SaleOuId }) => ({
          key: '',
          control: 'contact',
          params: { url: pageKey, ouId: SaleOuId, status: 1 },
        }),
        take: takeCustomer,
      },
    ],
    [
      true,
      {
        kind: 'pick',
        label: ['stockOuName', '库存组织'],
        field: 'StockOuId',
        name: 'StockOuName',
        isRequired: isNeeded,
        isLocked: hasFixedParties,
        request: () => ouRequest(''),
        take: ({ id, ouName }) => ({ StockOuId: [id], StockOuName: ouName, StockId: [], StockName: '' }),
      },
    ],
    [
      true,
      {
        kind: 'pick',
        label: ['warehouse', '仓库'],
        field: 'StockId',
        name: 'StockName',
        isRequired: (query) => !!kind.onlyOrdered && isNeeded(query),
        isLocked: () => (!!kind.takesOwnOrders && hasDefaultStock) || isSettled,
        request: ({ StockOuId }) => ({
          key: '',
          control: 'stock',
          params: { routeName: pageKey, ouIdList: StockOuId, status: 1 },
        }),
        take: takeOne('StockId', 'StockName', 'stockName'),
      },
    ],
    [
      !!kind.joins,
      {
        kind: 'pick',
        label: ['saleTypeName', '销售类型'],
        field: 'SaleTypeId',
        name: 'SaleTypeName',
        isLocked: () => isSettled,
        request: saleTypeRequest,
        take: ({ itemValue, itemName }) => ({ SaleTypeId: itemValue, SaleTypeName: itemName }),
      },
    ],
    [
      sourceOf(kind).fields.includes('returnType'),
      {
        kind: 'pick',
        label: ['salesTips02', '退货类型'],
        field: 'ReturnType',
        name: 'ReturnTypeName',
        request: () => dictRequest('', '退货类型', 'Sale_RtoReturnType'),
        take: ({ itemValue, itemName }) => ({ ReturnType: itemValue, ReturnTypeName: itemName }),
      },
    ],
    [
      areAlike,
      {
        kind: 'pick',
        label: ['TaxComputationMode', '计税方式'],
        field: 'TaxComputationModeId',
        name: ({ TaxComputationModeId: mode }, t) => chosenText(taxModes, mode, t),
        isLocked: () => isSettled,
        request: (_query, t) => textsRequest(['TaxComputationMode', '计税方式'], taxModes, t),
        take: ({ id }) => ({ TaxComputationModeId: id }),
      },
    ],
    [
      areAlike,
      {
        kind: 'pick',
        label: ['AmountComputationModeName', '计算方式'],
        field: 'AmountComputationModeId',
        isLocked: () => isSettled,
        request: computationRequest,
        name: ({ AmountComputationModeId: mode }) => mode !== '' && computationName(computationModes(), Number(mode)),
        take: ({ itemValue }) => ({ AmountComputationModeId: Number(itemValue) }),
      },
    ],
    [
      areAlike,
      {
        kind: 'pick',
        label: ['BookAccount', '账户'],
        field: 'FinanceClassIdList',
        name: 'FinanceClassName',
        request: ({ SaleOuId }) => ({ key: '', control: 'financeClass', params: { ouIds: SaleOuId } }),
        take: takeOne('FinanceClassIdList', 'FinanceClassName', 'fclassName'),
      },
    ],
  ]
  return rows.filter(([isShown]) => isShown).map(([, row]) => row)
}
