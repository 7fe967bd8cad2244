import { call } from '@/api'
import type { Text } from '@/bills'
import type { Scope } from '@/store'
import { spans } from '../spans'

/** What the report is asked, spelt as it wants it. */
export interface Conditions {
  /** 0 by brand, 1 by category, 2 by the property that `propertyValueId` names. */
  queryType: number
  propertyValueId: number
  startTime: Date | string
  emdTime: Date | string
  ouNames: string[]
  ouids: number[]
  customerSupplierIds: number[]
  productCode: string
  isDtl: boolean
  id: number
  sorting: string
}

export function firstConditions({ ouId, ouName }: Scope, contactId = 0): Conditions {
  const [startTime, emdTime] = spans.today()
  return {
    queryType: 2, propertyValueId: 0, startTime, emdTime, ouNames: [ouName], ouids: [ouId], customerSupplierIds: contactId > 0 ? [contactId] : [], productCode: '',
    isDtl: false, id: 0, sorting: '',
  }
}

/** What the goods can be counted by. All but the first two are properties, which each company numbers for itself. */
export const dimensions: { value: number; text: Text; code?: string }[] = [
  { value: 2, text: ['Item', '项目'], code: 'Item' },
  { value: 0, text: ['Brand', '品牌'] },
  { value: 1, text: ['Category', '类目'] },
  { value: 3, text: ['Series', '系列'], code: 'Series' },
  { value: 4, text: ['Year', '年份'], code: 'Year' },
  { value: 5, text: ['Season', '季节'], code: 'Season' },
]

/** The numbers of the properties by their codes. */
export async function propertyIds() {
  const properties = await call.get<{ id: number; propertyCode: string }[]>('basicPort', 'PropertyManagement/GetAllBasPropertyByCurrent')
  return new Map(properties.map(({ id, propertyCode }) => [propertyCode, id]))
}

/** The part of the question that a dimension stands for. */
export function byDimension(value: number, ids: Map<string, number>): Pick<Conditions, 'queryType' | 'propertyValueId'> {
  const { code } = dimensions.find((dimension) => dimension.value === value)!
  return code ? { queryType: 2, propertyValueId: ids.get(code) ?? 0 } : { queryType: value, propertyValueId: 0 }
}
