import { GET_DAY } from '@/common'
import type { Text } from '@/api'
import { sidePicks, type BillListKind, type ListedBill } from '@/bills/list'
import { CHECK_MONTH_BALANCE, type Status } from '@/bills/review'
import type { ListContext } from '@/lists'
import { stockRequest } from '@/select'
import type { Scope } from '@/store'
import { otherIn, otherOut, pageOf, type OtherKind } from './kinds'

export interface ListedOther extends ListedBill {
  billCode: string
  createdTime: string
  status: Status
  statusName?: string
  qty: number
  manualCode?: string
  [field: string]: unknown
}

/** Each service has its own names for the query's fields: these records are sent as they are. */
export type Query = Record<string, unknown>

const day = { from: () => GET_DAY(-6, 'begin'), to: () => GET_DAY(0, 'end') }
const commonFields = ({ ouId, fields }: Scope) => ({
  ...fields,
  OuId: ouId,
  Remark: '',
  ProductCode: '',
  ProductName: '',
})
const counterpart = { SourceObjectTypeid: '', OtherOutTypeid: '', SourceObjectName: '' }

interface Spelling {
  query: (scope: Scope) => Query
  fields: { ou: string; ouName: string; stock: string; stockName: string }
  code: string
  goods: string
  dates: [from: string, to: string]
  dateName: Text
  auditDates?: [from: string, to: string]
  /** The field of the tabs, their values, and what they are called. */
  status: string
  tabs: [text: Text, value: unknown][]
  /** The field with the state of the review, for applications from which no receipt has been made yet. */
  review?: string
}

const reviewed: [text: Text, value: string][] = [
  [['soditNot', '未送审'], '0'],
  [['sodit', '已送审'], '1'],
  [['auditDone', '已审核'], '2'],
  [['alreadyTakeEffect', '已生效'], '4'],
]

const created: Text = ['CreatedDate', '创建日期']
const outFields = { ou: 'OutOuId', ouName: 'OutOuName', stock: 'OutStockId', stockName: 'OutStockName' }

const spellings: Record<OtherKind['pageKey'], Spelling> = {
  otherOuthousingReceipts: {
    query: (scope) => ({
      RouteName: 'otherOuthousingReceipts',
      BillCode: '',
      Status: 0,
      OutOuId: [scope.ouId],
      OutOuName: scope.ouName,
      OutStockId: [],
      OutStockName: '',
      BillTimeStart: day.from(),
      BillTimeEnd: day.to(),
      CheckTimeStart: '',
      CheckTimeEnd: '',
      ...counterpart,
      OtherOutBilltypeid: '',
      ProductOrSku: '',
      CreatedBy: '',
      Sorting: 'createdTime desc',
      ...commonFields(scope),
    }),
    fields: outFields,
    code: 'BillCode',
    goods: 'ProductOrSku',
    dates: ['BillTimeStart', 'BillTimeEnd'],
    dateName: created,
    auditDates: ['CheckTimeStart', 'CheckTimeEnd'],
    status: 'Status',
    tabs: [
      [['soditNot', '未送审'], 0],
      [['sodit', '已送审'], 1],
      [['alreadyTakeEffect', '已生效'], 4],
      [['all', '全部'], ''],
    ],
  },
  otherWarehousingReceipts: {
    query: (scope) => ({
      RouteName: 'otherWarehousingReceipts',
      BillCode: '',
      BillCodes: [],
      BusinessStatus: 0,
      OuIds: [scope.ouId],
      OuName: scope.ouName,
      StockIds: [],
      StockName: '',
      CreateeDateStart: day.from(),
      CreateeDateEnd: day.to(),
      CheckDateStart: '',
      CheckDateEnd: '',
      RObjectTypeid: '',
      OtherInTypeid: '',
      OtherInBilltypeid: '',
      RObjectName: '',
      ProdectMessge: '',
      CreatedBy: '',
      Sorting: 'createdTime desc',
      ...commonFields(scope),
    }),
    fields: { ou: 'OuIds', ouName: 'OuName', stock: 'StockIds', stockName: 'StockName' },
    code: 'BillCode',
    goods: 'ProdectMessge',
    dates: ['CreateeDateStart', 'CreateeDateEnd'],
    dateName: created,
    auditDates: ['CheckDateStart', 'CheckDateEnd'],
    status: 'BusinessStatus',
    tabs: [
      [['all', '全部'], 0],
      [['notStorage', '未入库'], 1],
      [['allStorage', '全部入库'], 3],
    ],
  },
  otherOutOfStockApply: {
    query: (scope) => ({
      RouteName: 'otherOutOfStockApply',
      BillCode: '',
      Status: '0',
      BusinessStatus: [1],
      OutOuId: [scope.ouId],
      OutOuName: scope.ouName,
      OutStockId: [],
      OutStockName: '',
      BillTimeStart: day.from(),
      BillTimeEnd: day.to(),
      CheckTimeStart: '',
      CheckTimeEnd: '',
      ...counterpart,
      ProductOrSku: '',
      CreatedBy: '',
      ...commonFields(scope),
      // Applications are listed by their warehouse alone, whatever kind of shop that belongs to.
      Property: undefined,
    }),
    fields: outFields,
    code: 'BillCode',
    goods: 'ProductOrSku',
    dates: ['BillTimeStart', 'BillTimeEnd'],
    dateName: ['BillDate', '开单日期'],
    auditDates: ['CheckTimeStart', 'CheckTimeEnd'],
    status: 'BusinessStatus',
    review: 'Status',
    tabs: [
      [['notOutbound', '未出库'], [1]],
      [['partialDelivery', '部分出库'], [2]],
      [['allOutOfStock', '全部出库'], [3]],
      [['all', '全部'], []],
    ],
  },
  otherApplication: {
    query: (scope) => ({
      RouteName: 'otherApplication',
      billCode: '',
      status: '0',
      businessStatus: 1,
      inOuId: [scope.ouId],
      inOuName: scope.ouName,
      inStockId: [],
      inStockName: '',
      billTimeStart: day.from(),
      billTimeEnd: day.to(),
      productOrSku: '',
      isSource: false,
      fuzzyField: '',
      ...commonFields(scope),
    }),
    fields: { ou: 'inOuId', ouName: 'inOuName', stock: 'inStockId', stockName: 'inStockName' },
    code: 'billCode',
    goods: 'productOrSku',
    dates: ['billTimeStart', 'billTimeEnd'],
    dateName: created,
    status: 'businessStatus',
    review: 'status',
    tabs: [
      [['notStorage', '未入库'], 1],
      [['partialWarehousing', '部分入库'], 2],
      [['allStorage', '全部入库'], 3],
      [['all', '全部'], ''],
    ],
  },
}

const isFixed = ({ scope }: ListContext) => scope.isStore
/** The page that makes receipts of applications stands beside the receipts' list. */
const creationOf = (kind: OtherKind) => pageOf(kind).replace(/Detail$/, 'Creat')

/** The value of the tab "全部": it differs between the lists, and 0 may also mean 未送审. */
const allOf = (tabs: Spelling['tabs']) => tabs.find(([[key]]) => key === 'all')?.[1]

/** The query for a single bill, before its id is added: all filters are empty. */
function blankQuery(query: Query, scope: Scope) {
  const emptyLike = (value: unknown) => (Array.isArray(value) ? [] : typeof value === 'number' ? 0 : '')
  const { RouteName, ...rest } = query
  return {
    ...Object.fromEntries(Object.entries(rest).map(([field, value]) => [field, emptyLike(value)])),
    RouteName,
    TerminalType: scope.platformType,
  }
}

/** `isSource`: the list is for choosing applications to make a receipt from. Goods at third parties have no receipts. */
export function otherList(kind: OtherKind, isSource = false): BillListKind<Query, ListedOther> {
  const { query, fields, code, goods, dates, dateName, auditDates, status, review, tabs } = spellings[kind.pageKey]
  const detail = (id: number) => `${pageOf(kind)}?id=${id}`
  return {
    pageKey: kind.pageKey,
    url: `${kind.service}/${kind.calls.list}`,
    query,
    isOfStock: true,
    parameters: { Sys0037: '' },
    // A store's user sees what lies in that store.
    presets(listQuery, { scope: { shop } }) {
      if (shop) Object.assign(listQuery, { [fields.stock]: [shop.stockId], [fields.stockName]: shop.stockName })
    },
    tabs: tabs.map(([text, value], index) => ({
      text,
      fields: { [status]: value, ...(review && { [review]: '' }) },
      ...(review && !index && { parts: reviewed.map(([name, step]) => ({ text: name, fields: { [review]: step } })) }),
    })),
    search: [
      { field: code, text: ['BillCode', '单号'] },
      { field: goods, text: ['goods', '商品'] },
    ],
    filters: [
      { kind: 'dates', label: dateName, from: dates[0], to: dates[1] },
      ...(auditDates
        ? [{ kind: 'dates' as const, label: ['AuditTime', '审核时间'] as Text, from: auditDates[0], to: auditDates[1] }]
        : []),
      ...sidePicks<Query>({
        fields,
        ou: { key: 'ou', label: ['Ou', '组织'], isLocked: (context) => isFixed(context) || context.scope.isCustomer },
        stock: {
          key: 'stock',
          label: ['warehouse', '仓库'],
          isLocked: isFixed,
          request: (listQuery) =>
            stockRequest(
              'stock',
              {
                RouteName: kind.pageKey,
                OuIdList: listQuery[fields.ou],
                containOoss: 1,
                ...((kind.isReceipt || isSource) && { wmsEnabled: false, isThirdPartyLogistics: false }),
              },
              { contactControl: true },
            ),
        },
      }),
      { kind: 'text', label: ['ProductCode', '商品编码'], field: 'ProductCode' },
      { kind: 'text', label: ['ProductName', '商品名称'], field: 'ProductName' },
      { kind: 'text', label: ['remark', '备注'], field: 'Remark' },
    ],
    remarkSpan: { remark: 'Remark', from: dates[0], to: dates[1], dateName },
    ...(kind.isReceipt && {
      single: (id, { scope }) => ({ ...blankQuery(query(scope), scope), [status]: allOf(tabs), Id: id }),
    }),
    detail,
    add: {
      gates: [CHECK_MONTH_BALANCE],
      ways: () => [
        ...(kind.isReceipt
          ? [{ text: ['TransferCenter2', '由申请单流转'] as Text, address: creationOf(kind), isList: true }]
          : []),
        { text: ['manualAdd', '手工新增'], address: detail(0) },
      ],
    },
  }
}

/** The applications that a receipt can still be made from, up to this moment. */
export function circulationList(source: OtherKind): BillListKind<Query, ListedOther> {
  const list = otherList(source, true)
  const { status, review = '', dates } = spellings[source.pageKey]
  return {
    ...list,
    query: (scope) => ({
      ...list.query(scope),
      // The type of a shop limits which applications it may choose, but not which it sees.
      Property: scope.fields.Property,
      [source.side === 'out' ? 'IsSource' : 'isSource']: true,
      [status]: source.side === 'out' ? [] : '',
      [review]: '',
      [dates[0]]: GET_DAY(-6),
      [dates[1]]: GET_DAY(0),
    }),
    tabs: [{ text: ['all', '全部'], fields: {} }],
    opensFirst: false,
    add: undefined,
  }
}

/** The kind of receipt that is made from an application. */
export const receiptOf = ({ side }: OtherKind) => (side === 'out' ? otherOut : otherIn)
