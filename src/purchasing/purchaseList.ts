import type { Text } from '@/api'
import type { BillListKind, Filter, ListedBill } from '@/bills/list'
import { seals } from '@/bills/review'
import { GET_DAY } from '@/common'
import type { Scope } from '@/store'
import type { PurchaseKind } from './kind'
import { people, purchaseFilter, restrict } from './listFilters'
import { withoutNameFields, named, type Query } from './listQuery'
import { pagesOf } from './pagesOf'

export interface ListedPurchase extends ListedBill {
  billCode: string
  modifiedTime: string
  supplierName: string
  stockName: string
  manualCode?: string
  status: number
  statusName?: string
  qty: number
  orgTaxSettlementAmount: number
  currencyName?: string
  exrateValue?: number
  /** The pieces that have come into stock. */
  inQty?: number
}

const statusFilter = ({ list }: PurchaseKind): Filter<Query> => {
  const field = { label: ['BillStauts', '单据状态'] as Text, field: 'status' }
  if (!list.hasAllStatuses) return { kind: 'status', ...field }
  return {
    kind: 'choice',
    ...field,
    options: Object.entries(seals.invSeal).map(([code, { name, languageKey }]) => ({
      value: Number(code),
      text: [languageKey, name],
    })),
  }
}

/** The list of one kind of purchase bill. */
export function purchaseList(kind: PurchaseKind, { hidesSides = false } = {}): BillListKind<Query, ListedPurchase> {
  const { pageKey, list } = kind
  const [start, end] = list.days
  const query = ({ ouId, ouName }: Scope): Query => ({
    billCode: '',
    anyBillCode: '',
    purchaseOuId: [ouId],
    stockOuId: [],
    financesOuId: [],
    supplierId: [],
    stockId: [],
    modifiedBy: [],
    deptIds: [],
    createdTimeStart: '',
    createdTimeEnd: '',
    deliveryTimeStart: '',
    deliveryTimeEnd: '',
    status: [],
    BusinessStatus: [],
    purchaseTypeIds: [],
    billTypeList: [],
    sbillNo: '',
    Sorting: '',
    ...list.conditions,
    [start]: GET_DAY(-6, 'begin'),
    [end]: GET_DAY(0, 'end'),
    [named('purchaseOuId')]: ouName,
  })
  const { detail, source } = pagesOf(kind)
  const shown = list.filters.filter((name) => !hidesSides || !['ou', 'supplier'].includes(name))
  const filters = shown.map((name): Filter<Query> => {
    if (name === 'status') return statusFilter(kind)
    return name === 'modifier' || name === 'creator' ? people[name] : purchaseFilter(name, pageKey)
  })
  const arrival: Filter<Query>[] = list.hasArrivalDate
    ? [{ kind: 'dates', label: ['arrivalDate', '到货日期'], from: 'deliveryTimeStart', to: 'deliveryTimeEnd' }]
    : []
  return {
    pageKey,
    texts: pageKey,
    service: kind.service,
    url: kind.spelling ? `${kind.spelling.manager}/QueryDataPaging` : `${kind.manager}/QueryDataPaging`,
    query,
    parameters: { Sys0037: '', Sys0006: '' },
    pageFields: ['skipCount', 'maxResultCount'],
    sentFields: withoutNameFields,
    isOfStock: kind.save.checks.includes('stock'),
    presets: (asked, { scope }) => void restrict(asked, scope),
    tabs: list.hasProgress
      ? [
          ['NotGenerated', '未生成', [0]],
          ['Generated', '已生成', [1]],
          ['all', '全部', []],
        ].map(([key, text, BusinessStatus]) => ({ text: [key, text] as Text, fields: { BusinessStatus } }))
      : [{ text: ['all', '全部'], fields: {} }],
    firstTab: list.hasProgress ? 2 : 0,
    search: [{ field: 'billCode', text: ['BillCode', '单号'] }],
    filters: [{ kind: 'dates', label: ['CreatedDate', '创建日期'], from: start, to: end }, ...arrival, ...filters],
    // Finds these bills whatever their date and organisation, but only those that the user may see.
    several: (codes, { scope, options }) =>
      restrict(
        {
          ...query(scope),
          [start]: '',
          [end]: '',
          purchaseOuId: [],
          // The bills of one source are searched by its number, since a service may accept only one bill number.
          anyBillCode: options.text('sbillNo') ? '' : codes.join(','),
          sbillNo: options.text('sbillNo'),
        },
        scope,
      ),
    // If bills of this kind are only made from other bills, an empty list has no new bill to open.
    detail: (id) => (id || kind.save.create ? `${detail}?id=${id}` : ''),
    add: {
      ways: () => [
        ...(kind.source ? [{ text: ['fromSource', '由来源单生成'] as Text, address: source }] : []),
        ...(kind.save.create ? [{ text: ['manualAdd', '手工新增'] as Text, address: `${detail}?id=0` }] : []),
      ],
    },
  }
}
