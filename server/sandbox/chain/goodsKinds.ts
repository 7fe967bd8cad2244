import type { Fields } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { brands, categories, type Sku } from '../world/goods'

/** How the chain sorts its goods: each style has a kind, a series and a project. */
const makeValues = (firstId: number, names: string[]) =>
  names.map((name, index) => ({ id: firstId + index, name, code: `P${firstId + index}` }))
export const series = makeValues(7101, ['基础', '都市', '户外'])
export const projects = makeValues(7201, ['春夏', '秋冬'])
export const goodsClasses = makeValues(7301, ['上装', '下装', '配饰'])
export const styles = makeValues(7401, ['圆领', '衬衫', '直筒', '宽松', '围巾'])
const sortingOfStyle = (styleIndex: number) => ({
  series: series[styleIndex % 3],
  project: projects[styleIndex % 2],
  kind: goodsClasses[[0, 0, 1, 1, 2][styleIndex]],
})

/** The kind, series and project of existing goods. */
export const classificationOf = ({ productId }: Pick<Sku, 'productId'>) => sortingOfStyle(productId % styles.length)

export function classificationRows(styleId: unknown) {
  const styleIndex = styles.findIndex(({ id }) => id === Number(styleId))
  if (styleIndex < 0) return []
  const { series: styleSeries, project, kind } = sortingOfStyle(styleIndex)
  return [
    {
      seriesId: styleSeries.id,
      seriesPropertyValueName: styleSeries.name,
      itemId: project.id,
      itemPropertyValueName: project.name,
      kindId: kind.id,
      kindPropertyValueName: kind.name,
    },
  ]
}

/** Values of a property, in the form of value lists. */
export const asValues = (entries: typeof series) =>
  entries.map(({ id, name, code }) => ({ id, propertyValueName: name, propertyValueCode: code, status: 1 }))

const property = (propertyCode: string, { id, name, code }: (typeof series)[number]) => ({
  id,
  propertyCode,
  propertyValueId: id,
  propertyValueName: name,
  propertyValueCode: code,
})

/** Goods that the chain has already, by barcode or product code. */
export function knownGoods(world: World, code: unknown) {
  const text = String(code ?? '').trim()
  const sku =
    catalogue(world).withCode(text) ??
    catalogue(world).skus.find(({ productCode }) => productCode.toLowerCase() === text.toLowerCase())
  return sku && view(sku)
}

function view({
  productId,
  productCode,
  productName,
  barcode,
  retailPrice,
  brandId,
  unitId,
  unitName,
  categoryId,
  colorName,
  sizeName,
}: Sku) {
  const styleIndex = productId % styles.length
  const { series: styleSeries, project, kind } = classificationOf({ productId })
  const spec = (specCode: string, name: string) => ({
    specCode,
    specValues: [{ specValueName: name, specValueCode: name }],
  })
  return {
    productId,
    qzUploadProductVo: {
      productCode,
      productName,
      barcode,
      retailPrice,
      brand: brands.find(({ id }) => id === brandId),
      unit: { id: unitId, unitCode: 'J', unitName },
      category: categories.find(({ id }) => id === categoryId),
      specs: [spec('Color', colorName), spec('Size', sizeName)],
    },
    productPropertyNameVos: [
      property('Model', styles[styleIndex]),
      property('Series', styleSeries),
      property('Item', project),
      property('Kind', kind),
    ],
  }
}

const field = (fieldName: string, displayName: string, controlType: number, itemType: number, more: Fields = {}) => ({
  fieldName,
  displayName,
  controlType,
  itemType,
  isShow: true,
  required: false,
  prompt: '',
  disabled: false,
  ...more,
})
const asDictionary = (rows: { id: number; name: string }[]) => ({
  ids: rows.map(({ id }) => id),
  paramName: rows.map(({ name }) => name),
})
const head = [
  field('productCode', '商品编码', 2, 0, { required: true, prompt: '输入或扫描商品编码' }),
  field('productName', '商品名称', 2, 0, { required: true }),
  field('brand', '品牌', 1, 0, {
    required: true,
    dictionaryJsonDto: asDictionary(brands.map(({ id, brandName }) => ({ id, name: brandName }))),
  }),
  field('unit', '单位', 1, 0, { required: true }),
  field('retailPrice', '零售价', 2, 0, { required: true }),
]

/** Each kind of goods has its own fields. */
export const goodsKinds = [
  {
    id: 81,
    kindName: '服装',
    remark: '上衣、裤装和外套',
    icon: 'goods/1001.svg',
    status: 1,
    seq: 1,
    categoryIds: '1,2,3',
    categoryName: ['全部尺码'],
    goodsFieldsList: [
      ...head,
      field('Model', '款型', 1, 1, { required: true, dictionaryJsonDto: asDictionary(styles) }),
      field('Kind', '类别', 1, 1),
      field('Series', '系列', 1, 1),
      field('Item', '项目', 1, 1),
      field('Season', '季节', 3, 1, { propertyId: 9501 }),
      field('Color', '颜色', 1, 1),
      field('Size', '尺寸', 1, 1),
      field('Weight', '重量(g)', 2, 1, { isShow: false }),
    ],
  },
  {
    id: 82,
    kindName: '洗护',
    remark: '护理液、喷雾和礼盒',
    icon: 'goods/1024.svg',
    status: 1,
    seq: 2,
    categoryIds: '5',
    categoryName: ['均码'],
    goodsFieldsList: head,
  },
  {
    id: 83,
    kindName: '食品',
    remark: '已停用',
    icon: '',
    status: 0,
    seq: 0,
    categoryIds: '7',
    categoryName: [],
    goodsFieldsList: head,
  },
]
