import { showError, type Text } from '@/api'
import type { BillListKind, ListedBill } from '@/bills/list'
import type { ListContext, PickFilter } from '@/lists'
import { GET_DAY } from '@/common'
import { toast } from '@/platform'
import { namesOf, type SelectRow } from '@/select'
import { kept, type Scope } from '@/store'
import type { PurchaseHeader, PurchaseKind, SourceFilter, SupplierTerm } from './kind'
import { dictionary } from './headerRows'
import { kindOf } from './kinds'
import { withoutNameFields, named, summary, type Query } from './listQuery'
import { types } from './recordTypes'
import { currencyOfOu, termsOfSupplier } from './terms'

export interface ListedSource extends ListedBill {
  billCode: string
  createdTime: string
  status: number
  supplierName: string
  stockName: string
  qty: number
  /** The pieces that no other bill has taken yet. */
  surplusQty?: number
}

interface Field {
  label: Text
  field: keyof PurchaseHeader
  type: number
  name: string
  id?: string
  /** The filter takes several. */
  isList?: boolean
  /** The name that is sent with the id. */
  sentName?: keyof PurchaseHeader
  /** Fields that are set together with this one, and have no filter of their own. */
  settles?: string[]
  /** The only values of its dictionary that the filter offers. */
  offered?: { dictName: string; values: number[] }
}

const fields: Record<SourceFilter, Field> = {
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
    sentName: 'priceModeName',
    settles: ['taxComputationModeId'],
    offered: { dictName: 'BAS_PriceMode', values: [21, 12, 23, 24] },
  },
  currency: {
    label: ['purchaseOrderCurrencyName', '货币'],
    field: 'currencyId',
    type: types.currency,
    name: 'currencyName',
    sentName: 'currencyName',
  },
  computation: {
    label: ['AmountComputationModeName', '计算方式'],
    field: 'amountComputationModeId',
    type: types.computation,
    name: 'itemName',
    id: 'itemValue',
    sentName: 'amountComputationModeName',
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
    sentName: 'billTypeName',
  },
}

async function rowsOf({ dictName, values }: NonNullable<Field['offered']>) {
  const items = await dictionary(dictName).catch(showError)
  return items?.filter(({ itemValue }) => values.includes(Number(itemValue)))
}

/**
 * Notes whether the chain may also sell the chosen supplier's goods without buying them. Only in that case are there
 * two types of bills.
 */
const mayConsign = named('isConsignment')

/** The terms of a supplier by which bills are filtered. */
async function supplierFilters(supplierId: number, purchaseOuId: number, wantedTerms: SupplierTerm[]): Promise<Query> {
  if (!wantedTerms.length) return {}
  const supplierTerms = await termsOfSupplier(
    supplierId,
    { purchaseOuId },
    {},
    { keepsTax: wantedTerms.includes('ownPrices') },
  )
  const fieldsOf: Record<SupplierTerm, (keyof PurchaseHeader)[]> = {
    billType: ['billType'],
    prices: ['priceModeId', 'taxComputationModeId'],
    ownPrices: ['priceModeId', 'taxComputationModeId'],
    currency: ['amountComputationModeId', 'currencyId'],
  }
  const knownFields = wantedTerms
    .flatMap((term) => fieldsOf[term])
    .filter((field) => supplierTerms[field] !== undefined)
  const query = wantedTerms.includes('billType') ? { [mayConsign]: supplierTerms.isConsignment } : {}
  return Object.assign(query, ...knownFields.map((field) => withName(field, supplierTerms)))
}

/** A term of the bill as a field of the sources' query, with its name for the filter. */
function withName(field: keyof PurchaseHeader, terms: Partial<PurchaseHeader>): Query {
  const sentName = Object.values(fields).find((filter) => filter.field === field)?.sentName
  return { [field]: terms[field], ...(sentName && { [sentName]: terms[sentName], [named(field)]: terms[sentName] }) }
}

/** Orders in the organisation's own currency, until a supplier has another. */
async function ownCurrency(ouId: number): Promise<Query> {
  return withName('currencyId', await currencyOfOu(ouId))
}

/** The bills from which one of this kind can be made or, with `target`, those whose lines can be added to it. */
export function sourceList(kind: PurchaseKind, target?: PurchaseHeader): BillListKind<Query, ListedSource> {
  const source = kind.source!
  const hidesOu = !!kind.isReturn && kept.USER_INFO.get()?.versionType !== 1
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
    ...source.conditions,
    [start]: GET_DAY(-6, 'begin'),
    [end]: GET_DAY(0, 'end'),
    [named('purchaseOuId')]: ouName,
  })

  const hasCurrency = source.filters.includes('currency')
  function pick(key: SourceFilter): PickFilter<Query> {
    const { label, field, type, name, id = 'id', isList = false, sentName, settles = [], offered } = fields[key]
    const isOwn = ({ scope }: ListContext) =>
      (scope.isStore && ['ou', 'stock'].includes(key)) || (!!scope.supplier && ['ou', 'supplier'].includes(key))
    return {
      kind: 'pick',
      key,
      label,
      ids: field,
      names: named(field),
      formatNames: (names) => summary(names),
      // Without an organisation it is the user's own.
      isOwnWhenEmpty: () => key === 'ou',
      required: key !== 'ou' && source.required.includes(key),
      fills: [...(sentName ? [sentName] : []), ...settles],
      // Terms that are fixed in the bill also apply to its sources.
      isLocked: (context) =>
        isOwn(context) || (!!target && (!!kind.isReturn || key !== 'billType' || target.billType === 1)),
      async request(filterValues, { t }) {
        if (key === 'billType' && kind.isReturn && filterValues[mayConsign] === false)
          return void toast(t('comesWithSupplier', '选供应商后带出'))
        const offeredRows = offered && (await rowsOf(offered))
        if (offered && !offeredRows) return undefined
        return {
          key,
          control: String(type),
          title: `选${label[1]}`,
          multiple: isList,
          ...(id !== 'id' && { selectKey: id }),
          params: { url: kind.pageKey, routeName: kind.pageKey },
          ...(offeredRows && { defaultStocks: offeredRows }),
        }
      },
      async take(rows: SelectRow[], { scope }, filterValues) {
        const ids = rows.map((row) => row[id])
        const chosenFields = {
          [field]: isList ? ids : ids[0],
          [named(field)]: namesOf(rows, name),
          ...(sentName && { [sentName]: rows[0][name] }),
          ...(key === 'ou' && source.stockOu === 'chosen' && { stockOuId: ids }),
        }
        if (key !== 'ou' && key !== 'supplier') return chosenFields
        // A supplier's terms differ between organisations.
        const { purchaseOuId, supplierId }: Query = { ...filterValues, ...chosenFields }
        const [ou, supplier] = [purchaseOuId, supplierId].map((chosen) => Number([chosen].flat()[0]) || 0)
        return {
          ...chosenFields,
          ...(key === 'ou' && hasCurrency && (await ownCurrency(ou))),
          ...(supplier && (await supplierFilters(supplier, ou || scope.ouId, source.follows.chosen))),
        }
      },
    }
  }

  return {
    pageKey: kind.pageKey,
    texts: kind.pageKey,
    service: kindOf(source.pageKey).service,
    url: source.query,
    pageSize: source.pageSize,
    pageFields: ['skipCount', 'maxResultCount'],
    query,
    sentFields: withoutNameFields,
    async presets(filterValues, { scope }) {
      const { shop, supplier } = scope
      if (hasCurrency && !target) Object.assign(filterValues, await ownCurrency(scope.ouId).catch(showError))
      if (shop)
        Object.assign(filterValues, {
          stockId: [shop.stockId],
          inStockId: [shop.stockId],
          inStockName: shop.stockName,
          [named('stockId')]: shop.stockName,
        })
      if (supplier)
        Object.assign(
          filterValues,
          { supplierId: [supplier.id], [named('supplierId')]: supplier.name },
          await supplierFilters(supplier.id, scope.ouId, source.follows.own),
        )
      if (!target) return
      for (const field of ['purchaseOuId', 'stockOuId', 'financeOuId', 'supplierId', 'stockId'] as const)
        filterValues[field] = target[field] ? [target[field]] : []
      for (const field of source.settles) filterValues[field] = target[field]
      Object.assign(filterValues, {
        [named('purchaseOuId')]: target.purchaseOuName,
        [named('supplierId')]: target.supplierName,
        [named('stockId')]: target.stockName,
        [named('billType')]: target.billTypeName,
        [named('currencyId')]: target.currencyName,
        ...(source.settles.includes('priceModeId') && { [named('priceModeId')]: target.priceModeName }),
        [named('amountComputationModeId')]: target.amountComputationModeName,
      })
    },
    asksAtOnce: source.asksAtOnce,
    needs(filterValues) {
      const lacking = source.required.find((key) => ![filterValues[fields[key].field]].flat().filter(Boolean).length)
      return lacking && fields[lacking].label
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
      ...source.filters.filter((key) => key !== 'ou' || !hidesOu).map(pick),
    ],
    detail: (id) => String(id),
    opensFirst: false,
  }
}
