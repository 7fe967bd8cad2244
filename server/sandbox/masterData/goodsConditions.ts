import { projects, series, classificationOf } from '../chain/goodsKinds'
import type { Fields } from '../service'
import { brandBook, categoryBook } from './dictionaries'
import type { World } from '../world'
import type { Sku } from '../world/goods'

/** How the values of a condition are given: from a list, as a text, or as a range. */
const list = 2
const text = 6
const range = 8

interface Condition {
  fieldName: string
  infoName: string
  optionTypeid: number
  skuValue: (sku: Sku) => unknown
  items?: (world: World) => { id?: number; value: string; displayValue: string }[]
}

const asItems = (entries: typeof series) =>
  entries.map(({ id, name }) => ({ id, value: String(id), displayValue: name }))
const seasons = () => ['春季', '夏季', '秋季', '冬季'].map((value) => ({ value, displayValue: value }))

/** The conditions by which goods can be chosen, in groups. */
export const conditionGroups: { flterGroupCode: string; conditions: Condition[] }[] = [
  {
    flterGroupCode: 'General',
    conditions: [
      {
        fieldName: 'BrandId',
        infoName: '品牌',
        optionTypeid: list,
        skuValue: (sku) => sku.brandId,
        items: (world) =>
          brandBook.rows(world).map(({ id, brandName }) => ({ value: String(id), displayValue: brandName })),
      },
      {
        fieldName: 'CategoryId',
        infoName: '类目',
        optionTypeid: list,
        skuValue: (sku) => sku.categoryId,
        items: (world) =>
          categoryBook.rows(world).map(({ id, categoryName }) => ({ value: String(id), displayValue: categoryName })),
      },
      { fieldName: 'ProductName', infoName: '商品名称', optionTypeid: text, skuValue: (sku) => sku.productName },
      { fieldName: 'ProductCode', infoName: '商品编码', optionTypeid: text, skuValue: (sku) => sku.productCode },
      { fieldName: 'RetailPrice', infoName: '零售价', optionTypeid: range, skuValue: (sku) => sku.retailPrice },
    ],
  },
  {
    flterGroupCode: 'Property',
    conditions: [
      {
        fieldName: 'Season',
        infoName: '季节',
        optionTypeid: list,
        skuValue: (sku) =>
          sku.basProductPropertyRpcDtos.find((property) => property.propertyId_PropertyName === '季节')
            ?.propertyValueName,
        items: seasons,
      },
      {
        fieldName: 'Series',
        infoName: '系列',
        optionTypeid: list,
        skuValue: (sku) => classificationOf(sku).series.id,
        items: () => asItems(series),
      },
      {
        fieldName: 'Item',
        infoName: '项目',
        optionTypeid: list,
        skuValue: (sku) => classificationOf(sku).project.id,
        items: () => asItems(projects),
      },
    ],
  },
]

const conditionsByField = new Map(
  conditionGroups.flatMap((group) => group.conditions).map((condition) => [condition.fieldName, condition]),
)

function fits(skuValue: unknown, optionTypeid: number, values: unknown[]) {
  if (optionTypeid === range) return Number(skuValue) >= Number(values[0]) && Number(skuValue) <= Number(values[1])
  if (optionTypeid === text) return String(skuValue).includes(String(values[0]))
  return values.map(String).includes(String(skuValue))
}

/** Tests goods against the conditions that an order stores as text. Without conditions all goods fit. */
export function conditionsOf(productFilterJson: unknown): (sku: Sku) => boolean {
  const groups: Fields[] = productFilterJson ? JSON.parse(String(productFilterJson)) : []
  const askedConditions = groups.flatMap((group) => (group.configOutPutDtos ?? []) as Fields[])
  return (sku) =>
    askedConditions.every(({ fieldName, crmFlterConfigItems = [], isDel }) => {
      const condition = conditionsByField.get(fieldName)
      const values = (crmFlterConfigItems as Fields[]).map((item) => item.value)
      if (!condition || !values.length) return true
      const skuValue = condition.skuValue(sku)
      return fits(skuValue, condition.optionTypeid, values) !== !!isDel
    })
}
