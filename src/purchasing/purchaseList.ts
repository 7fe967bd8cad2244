import type { BillListKind, Filter, ListContext, ListedBill, PickFilter, Text } from '@/bills'
import { GET_DAY } from '@/common'
import type { SelectRow } from '@/select'
import type { Scope } from '@/store'
import type { PurchaseKind } from './kind'
import { isUnnamed, named, summary, type Query } from './listQuery'
import { pagesOf } from './pagesOf'
import { types } from './recordTypes'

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
  /** What has come into stock of it. */
  inQty?: number
}


interface PickRules {
  label: Text
  field: string
  type: number
  name: string
  id?: string
  isLocked?: (scope: Scope) => boolean
}

const isBound = (scope: Scope) => !!scope.supplier
const picks = {
  ou: { label: ['purchaseOuName', '采购组织'], field: 'purchaseOuId', type: types.ou, name: 'ouName', isLocked: (scope) => scope.isStore || isBound(scope) },
  supplier: { label: ['isSupplierBool', '供应商'], field: 'supplierId', type: types.supplier, name: 'contactName', isLocked: isBound },
  stock: { label: ['stockName', '仓库名称'], field: 'stockId', type: types.stock, name: 'stockName', isLocked: (scope) => scope.isStore },
  dept: { label: ['invDeptName', '部门'], field: 'deptIds', type: types.dept, name: 'deptName' },
  financeOu: { label: ['financeOuName', '财务组织'], field: 'financesOuId', type: types.ou, name: 'ouName' },
  modifier: { label: ['modifiedBy', '修改人'], field: 'modifiedBy', type: types.creator, name: 'employeeName', isLocked: isBound },
  purchaseType: { label: ['purchaseOrderPurchaseTypeName', '采购类型'], field: 'purchaseTypeIds', type: types.purchaseType, name: 'itemName', id: 'itemValue' },
  billType: { label: ['BillType', '单据类型'], field: 'billTypeList', type: types.billType, name: 'itemName', id: 'itemValue' },
} satisfies Record<string, PickRules>

export type ListFilter = keyof typeof picks | 'status'

function pickFilter(key: Exclude<ListFilter, 'status'>, pageKey: string): PickFilter<Query> {
  const { label, field, type, name, id = 'id', isLocked }: PickRules = picks[key]
  return {
    kind: 'pick', key, label, names: named(field), isLocked: ({ scope }: ListContext) => !!isLocked?.(scope),
    request: () => ({ key, control: String(type), title: `选${label[1]}`, multiple: true, ...(id !== 'id' && { selectKey: id }), params: { url: pageKey, routeName: pageKey } }),
    take: (rows: SelectRow[]) => ({
      [field]: rows.map((row) => row[id]), [named(field)]: summary(rows.map((row) => row[name]), true),
      // Another organisation has other suppliers.
      ...(key === 'ou' && { supplierId: [], [named('supplierId')]: '' }),
    }),
  }
}

/** What the user may not take back: a shop has its warehouse, a supplier himself. */
function restrict(query: Query, { shop, supplier }: Scope) {
  if (shop) {
    const { stockId, stockName = '' } = shop
    Object.assign(query, { stockId: [stockId], inStockId: [stockId], inStockName: stockName, [named('stockId')]: summary([stockName], true) })
  }
  if (supplier) Object.assign(query, { supplierId: [supplier.id], [named('supplierId')]: summary([supplier.name], true) })
  return query
}

/** The list of one kind of purchase bill. */
export function purchaseList(kind: PurchaseKind, { hidesSides = false } = {}): BillListKind<Query, ListedPurchase> {
  const { pageKey, list } = kind
  const [start, end] = list.days
  const query = ({ ouId, ouName }: Scope): Query => ({
    billCode: '', anyBillCode: '', purchaseOuId: [ouId], stockOuId: [], financesOuId: [], supplierId: [], stockId: [], modifiedBy: [], deptIds: [],
    createdTimeStart: '', createdTimeEnd: '', deliveryTimeStart: '', deliveryTimeEnd: '', status: [], BusinessStatus: [], purchaseTypeIds: [], billTypeList: [],
    sbillNo: '', Sorting: '', [start]: GET_DAY(-6, 'begin'), [end]: GET_DAY(0, 'end'), [named('purchaseOuId')]: summary([ouName], true),
  })
  const { detail, source } = pagesOf(kind)
  const shown = list.filters.filter((name) => !hidesSides || !['ou', 'supplier'].includes(name))
  const filters: Filter<Query>[] = shown.map((name) => (name === 'status' ? { kind: 'status', label: ['BillStauts', '单据状态'], field: 'status' } : pickFilter(name, pageKey)))
  return {
    pageKey, texts: pageKey, service: kind.service, url: kind.spelling ? `${kind.spelling.manager}/QueryDataPaging` : `${kind.manager}/QueryDataPaging`,
    query, parameters: { Sys0037: '', Sys0006: '' },
    pageFields: ['skipCount', 'maxResultCount'],
    sent: isUnnamed,
    presets: (asked, { scope }) => void restrict(asked, scope),
    tabs: list.hasProgress
      ? [['NotGenerated', '未生成', [0]], ['Generated', '已生成', [1]], ['all', '全部', []]].map(([key, text, BusinessStatus]) => ({ text: [key, text] as Text, fields: { BusinessStatus } }))
      : [{ text: ['all', '全部'], fields: {} }],
    firstTab: list.hasProgress ? 2 : 0,
    search: [{ field: 'billCode', text: ['BillCode', '单号'] }],
    filters: [{ kind: 'dates', label: ['CreatedDate', '创建日期'], from: start, to: end }, ...filters],
    // Whatever their date and organisation; but nobody sees more than he may.
    several: (codes, { scope, options }) =>
      restrict({ ...query(scope), [start]: '', [end]: '', purchaseOuId: [], anyBillCode: codes.join(','), sbillNo: options.text('sbillNo') }, scope),
    detail: (id) => `${detail}?id=${id}`,
    add: {
      ways: () => [
        ...(kind.source ? [{ text: ['fromSource', '由来源单生成'] as Text, address: source }] : []),
        ...(kind.save.create ? [{ text: ['manualAdd', '手工新增'] as Text, address: `${detail}?id=0` }] : []),
      ],
    },
  }
}
