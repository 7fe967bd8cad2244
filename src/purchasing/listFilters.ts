import type { ListContext, PickFilter, Text } from '@/bills'
import type { SelectRow } from '@/select'
import type { Scope } from '@/store'
import { named, summary, type Query } from './listQuery'
import { types } from './recordTypes'

interface PickRules {
  label: Text
  field: string
  type: number
  name: string
  id?: string
  isLocked?: (scope: Scope) => boolean
}

const isBound = (scope: Scope) => !!scope.supplier
const ou = {
  label: ['purchaseOuName', '采购组织'],
  field: 'purchaseOuId',
  type: types.ou,
  name: 'ouName',
} satisfies PickRules
const picks = {
  ou: { ...ou, isLocked: (scope) => scope.isStore || isBound(scope) },
  /** Who only looks may look at all organisations that buy from a supplier. */
  inquiredOu: { ...ou, isLocked: (scope) => scope.isStore },
  supplier: {
    label: ['isSupplierBool', '供应商'],
    field: 'supplierId',
    type: types.supplier,
    name: 'contactName',
    isLocked: isBound,
  },
  stockOu: { label: ['stockOuName', '库存组织'], field: 'stockOuId', type: types.ou, name: 'ouName' },
  stock: {
    label: ['stockName', '仓库名称'],
    field: 'stockId',
    type: types.stock,
    name: 'stockName',
    isLocked: (scope) => scope.isStore,
  },
  dept: { label: ['invDeptName', '部门'], field: 'deptIds', type: types.dept, name: 'deptName' },
  financeOu: { label: ['financeOuName', '财务组织'], field: 'financesOuId', type: types.ou, name: 'ouName' },
  modifier: {
    label: ['modifiedBy', '修改人'],
    field: 'modifiedBy',
    type: types.creator,
    name: 'employeeName',
    isLocked: isBound,
  },
  creator: { label: ['CreatedBy', '创建人'], field: 'modifiedBy', type: types.creator, name: 'employeeName' },
  author: {
    label: ['CreatedBy', '创建人'],
    field: 'createdBy',
    type: types.creator,
    name: 'employeeName',
    id: 'employeeName',
    isLocked: isBound,
  },
  returnBillType: {
    label: ['BillType', '单据类型'],
    field: 'billTypes',
    type: types.billType,
    name: 'itemName',
    id: 'itemValue',
  },
  purchaseType: {
    label: ['purchaseOrderPurchaseTypeName', '采购类型'],
    field: 'purchaseTypeIds',
    type: types.purchaseType,
    name: 'itemName',
    id: 'itemValue',
  },
  billType: {
    label: ['BillType', '单据类型'],
    field: 'billTypeList',
    type: types.billType,
    name: 'itemName',
    id: 'itemValue',
  },
} satisfies Record<string, PickRules>

export type ListFilter = keyof typeof picks | 'status'

/** A filter of the list of this page. Its records may go into another field than usual. */
export function pickFilter(
  key: Exclude<ListFilter, 'status'>,
  pageKey: string,
  field: string = picks[key].field,
): PickFilter<Query> {
  const { label, type, name, id = 'id', isLocked }: PickRules = picks[key]
  return {
    kind: 'pick',
    key,
    label,
    names: named(field),
    isLocked: ({ scope }: ListContext) => !!isLocked?.(scope),
    request: () => ({
      key,
      control: String(type),
      title: `选${label[1]}`,
      multiple: true,
      ...(id !== 'id' && { selectKey: id }),
      params: { url: pageKey, routeName: pageKey },
    }),
    take: (rows: SelectRow[], { scope }) => ({
      [field]: rows.map((row) => row[id]),
      [named(field)]: summary(
        rows.map((row) => row[name]),
        true,
      ),
      // Another organisation has other suppliers; but a supplier's own user sees nobody else's bills.
      ...(field === ou.field && !isBound(scope) && { supplierId: [], [named('supplierId')]: '' }),
    }),
  }
}

/** What the user may not take back: a shop has its warehouse, a supplier himself. */
export function restrict(query: Query, { shop, supplier }: Scope) {
  if (shop) {
    const { stockId, stockName = '' } = shop
    Object.assign(query, {
      stockId: [stockId],
      inStockId: [stockId],
      inStockName: stockName,
      [named('stockId')]: summary([stockName], true),
    })
  }
  if (supplier)
    Object.assign(query, { supplierId: [supplier.id], [named('supplierId')]: summary([supplier.name], true) })
  return query
}
