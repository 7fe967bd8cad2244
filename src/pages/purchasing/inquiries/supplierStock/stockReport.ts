import { call, rowsFrom, showError, type Text } from '@/api'
import type { PageOfRows } from '@/components'
import type { ListKind } from '@/lists'
import { ouRequest } from '@/select'
import { kept } from '@/store'

/** The request of the report, with its own spelling. */
interface Query {
  /** The field by which the goods are grouped. */
  dimension: number
  startTime?: Date
  emdTime?: Date
  ouNames: string[]
  ouids: number[]
  customerSupplierIds: number[]
  productCode: string
  isDtl: boolean
  id: number
  sorting: string
}
export interface Figures {
  invQty: number
  /** Missing for users who may not see it. */
  invAmount?: number
  saleQty: number
  saleAmount: number
}
/** One of these fields is assumed to contain a group's name. They are tried in turn. */
const nameFields = ['name', 'propertyValueName', 'brandName', 'categoryName', 'productName'] as const
export type StockRow = Figures & { turnoverRate: number; invSaleRate: number } & Partial<
    Record<(typeof nameFields)[number], string>
  >
export const nameOf = (row: StockRow) => nameFields.map((field) => row[field]).find(Boolean) ?? ''

/** The possible groupings. All but the first two are properties, whose ids differ between companies. */
const dimensions: { value: number; text: Text; code?: string }[] = [
  { value: 2, text: ['Item', '项目'], code: 'Item' },
  { value: 0, text: ['Brand', '品牌'] },
  { value: 1, text: ['Category', '类目'] },
  { value: 3, text: ['Series', '系列'], code: 'Series' },
  { value: 4, text: ['Year', '年份'], code: 'Year' },
  { value: 5, text: ['Season', '季节'], code: 'Season' },
]

/** The numbers of the properties by their codes. */
async function propertyIds() {
  const properties = rowsFrom<{ id: number; propertyCode: string }>(
    await call.get('basicPort', 'PropertyManagement/GetAllBasPropertyByCurrent'),
  )
  return new Map(properties.map(({ id, propertyCode }) => [propertyCode, id]))
}

/** The part of the request for a grouping: 0 by brand, 1 by category, 2 by the property in `propertyValueId`. */
function byDimension(value: number, ids: Map<string, number>) {
  const { code } = dimensions.find((dimension) => dimension.value === value)!
  return code ? { queryType: 2, propertyValueId: ids.get(code) ?? 0 } : { queryType: value, propertyValueId: 0 }
}

/** The stock and the sales of a supplier's goods. */
export function stockReport(): ListKind<Query, StockRow, Figures, Figures & { saleLits: PageOfRows<StockRow> }> {
  let ids = new Map<string, number>()
  /** The groupings to choose from, with only those properties that the chain has. */
  const offeredDimensions = [...dimensions]
  return {
    texts: 'supplierInventoryInquiryReport',
    service: 'invrePort',
    url: 'InvSaleManagement/InvSaleQuery',
    pageFields: ['skipCount', 'maxResultCount'],
    pageSize: 20,
    query({ ouId, ouName }) {
      const contactId = kept.USER_INFO.get()?.contactId ?? 0
      return {
        dimension: 2,
        ouNames: [ouName],
        ouids: [ouId],
        customerSupplierIds: contactId > 0 ? [contactId] : [],
        productCode: '',
        isDtl: false,
        id: 0,
        sorting: '',
      }
    },
    parameters: {},
    // The request needs the id of a property, which is loaded first.
    async presets(query) {
      ids = (await propertyIds().catch(showError)) ?? ids
      offeredDimensions.splice(0, offeredDimensions.length, ...dimensions.filter(({ code }) => !code || ids.has(code)))
      query.dimension = offeredDimensions[0].value
    },
    sentFields: ({ dimension = 2, ...query }) => ({ ...query, ...byDimension(dimension, ids) }),
    rows: ({ saleLits, ...totals }) => ({ ...saleLits, totals }),
    period: {
      offers: [
        'today',
        'yesterday',
        'thisWeek',
        'thisMonth',
        'lastMonth',
        ['last7days', ['NearlySevenDays', '近七天']],
        'oneMonth',
        'threeMonths',
        'halfYear',
      ],
      first: 'today',
      custom: true,
      fields: ([startTime, emdTime]) => ({ startTime, emdTime }),
    },
    filters: [
      { kind: 'choice', label: ['dimension', '统计维度'], field: 'dimension', options: offeredDimensions },
      {
        kind: 'pick',
        key: 'ouids',
        label: ['OuName', '组织'],
        ids: 'ouids',
        names: 'ouNames',
        request: () => ouRequest('ouids', { multiple: true }),
        take: (rows) => ({
          ouids: rows.map(({ id }) => Number(id)),
          ouNames: rows.map(({ ouName }) => String(ouName)),
        }),
      },
      { kind: 'text', label: ['ProductCode', '商品编码'], field: 'productCode' },
    ],
  }
}
