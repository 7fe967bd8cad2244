import type { Text } from '@/api'
import { type ListContext, type PickFilter, creatorFilter } from '@/lists'
import { namesOf } from '@/select'
import type { Scope } from '@/store'
import { named, summary, type Query } from './listQuery'
import { types } from './recordTypes'

interface PickRules {
  label: Text
  field: string
  type: number
  name: string
  id?: string
  /** Lists begin with the user's own organisation, which also applies when none is ticked. */
  isOwn?: boolean
  isLocked?: (scope: Scope) => boolean
}

const isBound = (scope: Scope) => !!scope.supplier
const ou = {
  label: ['purchaseOuName', '采购组织'],
  field: 'purchaseOuId',
  type: types.ou,
  name: 'ouName',
  isOwn: true,
} satisfies PickRules
const picks = {
  /** Another organisation may buy what a shop gets. */
  ou: { ...ou, isLocked: isBound },
  /** What comes into a shop's stock, or leaves it, belongs to its own organisation. */
  movingOu: { ...ou, isLocked: (scope) => scope.isStore || isBound(scope) },
  /** In inquiries, users may choose all organisations that buy from a supplier. */
  inquiredOu: ou,
  supplier: {
    label: ['isSupplierBool', '供应商'],
    field: 'supplierId',
    type: types.supplier,
    name: 'contactName',
    isLocked: isBound,
  },
  stockOu: { ...ou, label: ['stockOuName', '库存组织'], field: 'stockOuId', isOwn: false },
  stock: {
    label: ['stockName', '仓库名称'],
    field: 'stockId',
    type: types.stock,
    name: 'stockName',
    isLocked: (scope) => scope.isStore,
  },
  dept: { label: ['invDeptName', '部门'], field: 'deptIds', type: types.dept, name: 'deptName' },
  financeOu: { label: ['financeOuName', '财务组织'], field: 'financesOuId', type: types.ou, name: 'ouName' },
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

const isBoundHere = ({ scope }: ListContext) => isBound(scope)
const person = (field: string, more: Partial<Parameters<typeof creatorFilter<Query>>[0]> = {}) =>
  creatorFilter<Query>({ field, names: named(field), formatNames: (names) => summary(names, true), ...more })
/** Who made or changed a bill. Inquiries know its author by name. */
export const people = {
  modifier: person('modifiedBy', { label: ['modifiedBy', '修改人'], isLocked: isBoundHere }),
  creator: person('modifiedBy'),
  author: person('createdBy', { as: 'name', isLocked: isBoundHere }),
}

export type ListFilter = keyof typeof picks | 'modifier' | 'creator' | 'status'

/** A filter of the list of this page. Its records may go into another field than usual. */
export function purchaseFilter(
  key: keyof typeof picks,
  pageKey: string,
  field: string = picks[key].field,
): PickFilter<Query> {
  const { label, type, name, id = 'id', isOwn, isLocked }: PickRules = picks[key]
  /** Users compare what several organisations get from one supplier. */
  const keepsSupplier = key === 'inquiredOu' || pageKey === 'purchaseDelivery'
  return {
    kind: 'pick',
    key,
    label,
    ids: field,
    names: named(field),
    formatNames: (names) => summary(names, true),
    isOwnWhenEmpty: () => !!isOwn,
    isLocked: ({ scope }: ListContext) => !!isLocked?.(scope),
    request: () => ({
      key,
      control: String(type),
      title: `选${label[1]}`,
      multiple: true,
      ...(id !== 'id' && { selectKey: id }),
      params: { url: pageKey, routeName: pageKey },
    }),
    take: (rows, { scope }) => ({
      [field]: rows.map((row) => row[id]),
      [named(field)]: namesOf(rows, name),
      // Another organisation has other suppliers; but a supplier's own user sees nobody else's bills.
      ...(field === ou.field && !keepsSupplier && !isBound(scope) && { supplierId: [], [named('supplierId')]: '' }),
    }),
  }
}

/** Sets the filters that the user may not take back: a shop's own warehouse, and a supplier's own name. */
export function restrict(query: Query, { shop, supplier }: Scope) {
  if (shop) {
    const { stockId, stockName = '' } = shop
    Object.assign(query, {
      stockId: [stockId],
      inStockId: [stockId],
      inStockName: stockName,
      [named('stockId')]: stockName,
    })
  }
  if (supplier) Object.assign(query, { supplierId: [supplier.id], [named('supplierId')]: supplier.name })
  return query
}
