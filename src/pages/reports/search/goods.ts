import type { Text } from '@/api'
import { useSpecs } from '@/reports/search'
import { listPick, treePick, type Choice, type Report, type Row } from './picks'
import { propertyValues, specValues, valuesRequest } from './values'

/* The filters for goods. */

export const goods: Row = { kind: 'text', label: ['productNameOrCode', '商品名称或编码'], field: 'productNameOrCode' }
export const barCode: Row = { kind: 'text', label: ['BarCode', '条码'], field: 'barCode' }
export const productName: Row = {
  kind: 'text',
  label: ['ProductName', '商品名称'],
  field: 'productName',
  maxLength: 20,
}
export const productCode: Row = {
  kind: 'text',
  label: ['ProductCode', '商品编码'],
  field: 'productCode',
  maxLength: 20,
}
export const barcode: Row = { kind: 'text', label: ['BarCode', '条码'], field: 'barcode', maxLength: 20 }

const ofCategory: Omit<Choice, 'params'> = {
  key: 'category',
  label: ['CommodityCategories', '商品类目'],
  title: ['chooseCategory', '选商品类目'],
  ids: 'categoryIds',
  names: 'categoryName',
  path: 'CategoryManagement/GetListByCondition',
}
export const categories = treePick(
  { ...ofCategory, params: () => ({ SearchKey: '', Status: 1, SkipCount: 0, MaxResultCount: 99_999_999 }) },
  { type: 'get', queryKey: 'SearchKey', label: 'categoryName', childrenKey: 'children', multiple: true },
)
/** The filter for reports that take a single category. */
export const category = listPick(
  { ...ofCategory, params: () => ({ SearchKey: '', Status: 1 }) },
  { type: 'get', queryKey: 'SearchKey', leftProp: 'categoryCode', rightProp: 'categoryName' },
)

export const brands = ({ type }: Report) =>
  listPick(
    {
      key: 'brand',
      label: ['Brand', '品牌'],
      title: ['chooseBrand', '选品牌'],
      ids: 'brandIds',
      names: 'brandName',
      path: 'BrandManagement/GetAllForSelect',
      params: () => ({ routeName: type }),
    },
    { type: 'get', queryKey: 'SearchKey', leftProp: 'brandCode', rightProp: 'brandName', multiple: true },
  )

export const seasons = listPick(
  {
    key: 'season',
    label: ['Season', '季节'],
    title: ['chooseSeason', '选季节'],
    ids: 'seasonIds',
    names: 'seasonNames',
    path: 'PropertyManagement/GetListPropertyAndValue',
    params: () => ({
      propertyId: '',
      propertyCode: 'Season',
      propertyName: '',
      controlType: 1,
      required: '',
      status: 1,
      isBottom: '',
      sorting: '',
    }),
  },
  { type: 'get', leftProp: 'propertyValueCode', rightProp: 'propertyValueName', multiple: true },
)

export const products = listPick(
  {
    key: 'product',
    label: ['goods', '商品'],
    title: ['chooseGoods', '选商品'],
    ids: 'productIds',
    names: 'productIdName',
    path: 'ProductManagement/GetListByCondition',
    params: () => ({ searchKey: '', status: 1 }),
  },
  { type: 'post', queryKey: 'searchKey', leftProp: 'productCode', rightProp: 'productName', multiple: true },
)

const spec =
  (
    key: 'colour' | 'size',
    label: Text,
    field: 'colorIds' | 'sizeIds',
    names: 'colorNames' | 'sizeNames',
  ): ((report: Report) => Row) =>
  ({ type }) => {
    // The product analysis knows them by their ids, the reports on stock by their codes.
    const selectKey = type === 'ProductAnalysis' ? 'id' : 'specValueCode'
    return {
      kind: 'pick',
      key,
      label,
      ids: field,
      names,
      request(_draft, { t }) {
        const { request, requestOfGoods } = useSpecs()
        return selectKey === 'id' ? request(key, label, t, selectKey) : requestOfGoods(key, label, t)
      },
      take: (chosen) => ({
        [field]: chosen.map((value) => (selectKey === 'id' ? Number(value.id) : String(value[selectKey]))),
        [names]: chosen.map(({ specValueName }) => specValueName).join(),
      }),
    }
  }
export const colours = spec('colour', ['Colour', '颜色'], 'colorIds', 'colorNames')
export const sizes = spec('size', ['goodsSize', '尺码'], 'sizeIds', 'sizeNames')

const values = (
  names: 'propertyValueName' | 'specValueName',
  label: Text,
  field: 'propertyValueIds' | 'specValueIds',
  load: typeof propertyValues,
): Row => ({
  kind: 'pick',
  key: names,
  label,
  ids: field,
  names,
  request: (_draft, { t }) => valuesRequest(names, label, t, load),
  take: (chosen) => ({
    [field]: chosen.map(({ id }) => Number(id)),
    [names]: chosen.map(({ name }) => name).join(),
  }),
})
export const properties = values(
  'propertyValueName',
  ['otherProperties', '其他属性'],
  'propertyValueIds',
  propertyValues,
)
export const specs = values('specValueName', ['otherSpecs', '其他规格'], 'specValueIds', specValues)
