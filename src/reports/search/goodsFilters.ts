import { serviceUrl, type Text } from '@/api'
import type { PickFilter } from '@/lists'
import type { SelectRow } from '@/select'

/** The part of a question that selects goods: a list of ids for each filter, with their names beside it. */
export interface GoodsQuery {
  categoryIds: number[]
  categoryName: string
  brandIds: number[]
  brandName: string
  unitIds: number[]
  unitName: string
  yearPropertyValueCode: string[]
  yearPropertyValueName: string
  seasonPropertyValueCode: string[]
  seasonPropertyValueName: string
}

export const noGoodsFilters = (): GoodsQuery => ({
  categoryIds: [],
  categoryName: '',
  brandIds: [],
  brandName: '',
  unitIds: [],
  unitName: '',
  yearPropertyValueCode: [],
  yearPropertyValueName: '',
  seasonPropertyValueCode: [],
  seasonPropertyValueName: '',
})

const property = (propertyCode: string) => ({
  propertyId: '',
  propertyCode,
  propertyName: '',
  controlType: 1,
  required: '',
  status: 1,
  isBottom: '',
  sorting: '',
})

/** Filters for goods: category, brand, unit, year and season. `routeName` is the back end's name for the report. */
export function goodsFilters<Q extends Partial<GoodsQuery>>(routeName: string): PickFilter<Q>[] {
  const row = (
    key: string,
    label: Text,
    name: string,
    method: string,
    params: object,
    [ids, names, id = 'id']: string[],
  ): PickFilter<Q> => ({
    kind: 'pick',
    key,
    label,
    ids: ids as keyof Q,
    names: names as keyof Q,
    request: () => ({
      key,
      title: `选${label[1]}`,
      titleLangKey: label[0],
      type: 'get',
      url: serviceUrl('basicPort', method),
      leftProp: id,
      rightProp: name,
      selectKey: id,
      queryKey: key === 'category' || key === 'brand' ? 'SearchKey' : undefined,
      params: params as Record<string, unknown>,
    }),
    take: ([chosen]: SelectRow[]) => ({ [ids]: [chosen[id]], [names]: chosen[name] }) as Partial<Q>,
  })
  const values = 'PropertyManagement/GetListPropertyAndValue'
  return [
    row(
      'category',
      ['CommodityCategories', '商品类目'],
      'categoryName',
      'CategoryManagement/GetListByCondition',
      { SearchKey: '', Status: 1 },
      ['categoryIds', 'categoryName'],
    ),
    row('brand', ['Brand', '品牌'], 'brandName', 'BrandManagement/GetAllForSelect', { routeName }, [
      'brandIds',
      'brandName',
    ]),
    row('unit', ['CurrencyUnitId', '单位'], 'unitName', 'UnitManagement/GetUnitDropDownList', { routeName }, [
      'unitIds',
      'unitName',
    ]),
    row('year', ['Yeares', '年份'], 'propertyValueName', values, property('Year'), [
      'yearPropertyValueCode',
      'yearPropertyValueName',
      'propertyValueCode',
    ]),
    row('season', ['Season', '季节'], 'propertyValueName', values, property('Season'), [
      'seasonPropertyValueCode',
      'seasonPropertyValueName',
      'propertyValueCode',
    ]),
  ]
}
