import type { BillListKind, ListContext, ListedBill, PickFilter, Text } from '@/bills'
import { GET_DAY } from '@/common'
import type { SelectRow } from '@/select'
import type { Scope } from '@/store'
import type { PurchaseHeader, PurchaseKind, SourceFilter, SourceRules } from './kind'
import { kindOf } from './kinds'
import { isUnnamed, named, summary, type Query } from './listQuery'
import { types } from './recordTypes'
import { currencyOfOu, termsOfSupplier } from './terms'

export interface ListedSource extends ListedBill {
  billCode: string
  createdTime: string
  status: number
  supplierName: string
  stockName: string
  qty: number
  /** What nobody has taken yet. */
  surplusQty?: number
}

interface Field {
  label: Text
  field: string
  type: number
  name: string
  id?: string
  /** The filter takes several. */
  isList?: boolean
}

const fields: Record<Exclude<SourceFilter, 'currency'>, Field> = {
  ou: { label: ['purchaseOuName', '采购组织'], field: 'purchaseOuId', type: types.ou, name: 'ouName', isList: true },
  supplier: {
    label: ['isSupplierBool', '供应商'],
    field: 'supplierId',
    type: types.supplier,
    name: 'contactName',
    isList: true,
  },
  stock: { label: ['stockName', '仓库名称'], field: 'stockId', type: types.stock, name: 'stockName', isList: true },
  priceMode: {
    label: ['PriceMode', '取价方式'],
    field: 'priceModeId',
    type: types.priceMode,
    name: 'itemName',
    id: 'itemValue',
  },
  computation: {
    label: ['AmountComputationModeName', '计算方式'],
    field: 'amountComputationModeId',
    type: types.computation,
    name: 'itemName',
    id: 'itemValue',
  },
  purchaseType: {
    label: ['purchaseOrderPurchaseTypeName', '采购类型'],
    field: 'purchaseTypeId',
    type: types.purchaseType,
    name: 'itemName',
    id: 'itemValue',
  },
  billType: {
    label: ['BillType', '单据类型'],
    field: 'billType',
    type: types.billType,
    name: 'itemName',
    id: 'itemValue',
  },
}

/** The terms under which a supplier sells, as far as his bills are asked for by them. */
async function terms(supplierId: number, purchaseOuId: number, { follows }: SourceRules): Promise<Query> {
  const found = await termsOfSupplier(supplierId, { purchaseOuId }, {})
  const {
    billType,
    billTypeName,
    taxComputationModeId,
    priceModeId,
    priceModeName,
    currencyId,
    currencyName,
    amountComputationModeId,
    amountComputationModeName,
  } = found
  return {
    ...(billType && { billType, billTypeName, [named('billType')]: billTypeName }),
    ...(follows.includes('prices') &&
      priceModeId !== undefined && {
        taxComputationModeId,
        priceModeId,
        priceModeName,
        [named('priceModeId')]: priceModeName,
      }),
    ...(follows.includes('currency') &&
      amountComputationModeId !== undefined && {
        amountComputationModeId,
        amountComputationModeName,
        [named('amountComputationModeId')]: amountComputationModeName,
      }),
    ...(follows.includes('currency') &&
      currencyId && { currencyId, currencyName, [named('currencyId')]: currencyName }),
  }
}

/** Orders in the organisation's own currency, until a supplier has another. */
async function ownCurrency(ouId: number): Promise<Query> {
  const { currencyId, currencyName } = await currencyOfOu(ouId)
  return { currencyId, currencyName, [named('currencyId')]: currencyName }
}

/** The bills that one of this kind can still be made from, or those whose lines fit into one that is there. */
export function sourceList(kind: PurchaseKind, target?: PurchaseHeader): BillListKind<Query, ListedSource> {
  const source = kind.source!
  const [start, end] = source.days
  const query = ({ ouId, ouName }: Scope): Query => ({
    billCode: '',
    purchaseOuId: [ouId],
    purchaseTypeId: '',
    stockOuId: source.stockOu ? [ouId] : [],
    financeOuId: [ouId],
    supplierId: [],
    stockId: [],
    modifiedBy: [],
    status: [],
    businessStatus: [],
    createdTimeStart: '',
    createdTimeEnd: '',
    deliveryTimeStart: '',
    deliveryTimeEnd: '',
    mainSkipCount: 0,
    dtlSkipCount: 0,
    billType: 0,
    billTypeName: '',
    [start]: GET_DAY(-6, 'begin'),
    [end]: GET_DAY(0, 'end'),
    [named('purchaseOuId')]: ouName,
  })

  function pick(key: Exclude<SourceFilter, 'currency'>): PickFilter<Query> {
    const { label, field, type, name, id = 'id', isList = false } = fields[key]
    const isOwn = ({ scope }: ListContext) =>
      (scope.isStore && ['ou', 'stock'].includes(key)) || (!!scope.supplier && ['ou', 'supplier'].includes(key))
    return {
      kind: 'pick',
      key,
      label,
      names: named(field),
      // What the bill has settled is settled for its sources.
      isLocked: (context) => isOwn(context) || (!!target && (key !== 'billType' || target.billType === 1)),
      request: () => ({
        key,
        control: String(type),
        title: `选${label[1]}`,
        multiple: isList,
        ...(id !== 'id' && { selectKey: id }),
        params: { url: kind.pageKey, routeName: kind.pageKey },
      }),
      async take(rows: SelectRow[], { scope }) {
        const ids = rows.map((row) => row[id])
        const taken = {
          [field]: isList ? ids : (ids[0] ?? ''),
          [named(field)]: summary(rows.map((row) => row[name])),
          ...(key === 'ou' && source.stockOu === 'chosen' && { stockOuId: ids }),
        }
        if (key === 'supplier' && ids.length) return { ...taken, ...(await terms(Number(ids[0]), scope.ouId, source)) }
        return key === 'ou' && source.follows.includes('currency') && ids.length
          ? { ...taken, ...(await ownCurrency(Number(ids[0]))) }
          : taken
      },
    }
  }

  return {
    pageKey: kind.pageKey,
    texts: kind.pageKey,
    service: kindOf(source.of).service,
    url: source.query,
    pageSize: source.pageSize,
    pageFields: ['skipCount', 'maxResultCount'],
    query,
    sent: isUnnamed,
    async presets(asked, { scope }) {
      const { shop, supplier } = scope
      if (source.follows.includes('currency') && !target) Object.assign(asked, await ownCurrency(scope.ouId))
      if (shop)
        Object.assign(asked, {
          stockId: [shop.stockId],
          inStockId: [shop.stockId],
          inStockName: shop.stockName,
          [named('stockId')]: shop.stockName,
        })
      if (supplier)
        Object.assign(
          asked,
          { supplierId: [supplier.id], [named('supplierId')]: supplier.name },
          await terms(supplier.id, scope.ouId, source),
        )
      if (!target) return
      for (const field of ['purchaseOuId', 'stockOuId', 'financeOuId', 'supplierId', 'stockId'])
        asked[field] = target[field] ? [target[field]] : []
      for (const field of source.settles) asked[field] = target[field]
      if (source.namesSource) asked.billCode = target.sourceBillNo ?? ''
      Object.assign(asked, {
        [named('purchaseOuId')]: target.purchaseOuName,
        [named('supplierId')]: target.supplierName,
        [named('stockId')]: target.stockName,
        [named('billType')]: target.billTypeName,
        [named('priceModeId')]: target.priceModeName,
        [named('amountComputationModeId')]: target.amountComputationModeName,
      })
    },
    asksAtOnce: source.asksAtOnce,
    needs(asked) {
      const lacking = source.required.find(
        (key) => key !== 'currency' && ![asked[fields[key].field]].flat().filter(Boolean).length,
      )
      return lacking && lacking !== 'currency' ? fields[lacking].label : undefined
    },
    tabs: [{ text: ['byWholeRectipt', '按整单'], fields: {} }],
    search: [{ field: 'billCode', text: ['BillCode', '单号'] }],
    filters: [
      {
        kind: 'dates',
        label: start.startsWith('delivery') ? ['deliveryDate', '交货日期'] : ['CreatedDate', '创建日期'],
        from: start,
        to: end,
      },
      ...source.filters.filter((key) => key !== 'currency').map(pick),
    ],
    detail: (id) => String(id),
    opensFirst: false,
  }
}
