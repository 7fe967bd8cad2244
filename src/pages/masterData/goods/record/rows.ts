import { serviceUrl, type Text } from '@/api'
import { headingRow, ouRow, selectPage, statusRow, treeRow, trees } from '@/masterData'
import { toast, wording } from '@/platform'
import type { RecordRow } from '@/records'
import type { TreeChoice } from '@/select'
import { chooseCategory } from './category'
import FoldRow from './FoldRow.vue'
import PicturesRow from './PicturesRow.vue'
import { goodsPropertyRows } from './properties'
import { skusOf, type Goods } from './record'
import { priceNames, sharedBarcode, type Price } from './skus'
import SkusRow from './SkusRow.vue'
import SpecsRow from './SpecsRow.vue'
import { conversionsOf, loadConversions } from './units'

type Row = RecordRow<Goods>
const always = () => true
const isSaved = ({ id }: Goods) => !!id
const hasCategory = ({ categoryId }: Goods) => !!categoryId

const textRow = (label: Text, field: string, more: Partial<Row> = {}) =>
  ({ kind: 'text', label, field, ...more }) as Row
const priceRow = (field: Price) =>
  textRow(priceNames[field], field, { number: { min: 0, decimalLen: 2 } } as Partial<Row>)
/** A row whose value follows from other fields. */
const derivedRow = (label: Text, field: string, name: (record: Goods) => string): Row => ({
  kind: 'pick',
  label,
  field,
  name,
  isLocked: always,
  isShown: (record) => !!name(record),
  request: () => undefined,
  take: () => ({}),
})
const switchRow = (label: Text, field: string): Row => ({ kind: 'switch', label, field })

const categoryRow: Row = {
  ...treeRow<Goods>({
    label: ['Category', '类目'],
    field: 'categoryId',
    name: 'categoryName',
    tree: () => trees.categories(),
    isRequired: always,
    isLocked: isSaved,
    missing: ['goodsApp001', '类目必填！'],
  }),
  take: (row: unknown, goods: Goods) => chooseCategory(row as TreeChoice, goods),
} as Row

/** A row that chooses from a dictionary, on a page that can be searched. */
const pickRow = (
  label: Text,
  field: string,
  name: string,
  makeRequest: (record: Goods) => object | undefined,
  more: Partial<Row> = {},
): Row =>
  ({
    ...more,
    kind: 'pick',
    label,
    field,
    name,
    request(record, t) {
      const request = makeRequest(record)
      return request && { key: field, title: t(...label), type: 'get', page: selectPage, multiple: false, ...request }
    },
    take: (row) =>
      ({ [field]: Number(row.id), [name]: row[name === 'codingRuleName' ? 'ruleName' : name] }) as Partial<Goods>,
  }) as Row

const brandRow = pickRow(['brand', '品牌'], 'brandId', 'brandName', ({ ouId }) =>
  ouId
    ? {
        leftProp: 'brandName',
        queryKey: 'SearchKey',
        url: serviceUrl('basicPort', 'BrandManagement/GetAllForSelect'),
        params: { routeName: 'goodsFiles', ouId, SkipCount: 0, MaxResultCount: 60, SearchKey: '' },
      }
    : void toast('请先选择业务组织'),
)
const unitRow = {
  ...pickRow(
    ['unit', '单位'],
    'unitId',
    'unitName',
    () => ({ leftProp: 'unitName', url: serviceUrl('basicPort', 'UnitManagement/GetUnitDropDownList') }),
    {
      isRequired: always,
      isLocked: ({ multiUnitEnabled }) => multiUnitEnabled,
      missing: ['goodsApp003', '单位必填！'],
    },
  ),
  take: async ({ id, unitName }: { id?: unknown; unitName?: unknown }) => ({
    unitId: Number(id),
    unitName: String(unitName),
    productUnit_ChildTable: await loadConversions(Number(id)),
  }),
} as Row

const dailyRows: Row[] = [
  categoryRow,
  textRow(['Name', '名称'], 'productName', { isRequired: always, missing: ['goodsApp002', '名称必填！'] }),
  textRow(['Code', '编码'], 'productCode', {
    isRequired: ({ codingRuleId, id }) => !codingRuleId || !!id,
    drops: /[^A-Za-z0-9_-]/g,
    missing: ['goodsApp004', '编码必填！'],
    placeholder: ({ codingRuleId }: Goods) => (codingRuleId ? ['codeByRule', '留空则按规则生成'] : undefined),
  } as Partial<Row>),
  brandRow,
  unitRow,
  priceRow('retailPrice'),
  statusRow(),
  {
    kind: 'own',
    label: ['specification', '规格'],
    field: 'productSpec_ChildTable',
    view: SpecsRow,
    textOf: ({ productSpec_ChildTable: specs }) =>
      specs.flatMap((spec) => spec.productSpecValue_GrandTable.map(({ specValueName }) => specValueName)).join('、'),
    isShown: hasCategory,
    // Goods may come in colours only, so one specification with values is enough.
    faultOf({ productSpec_ChildTable: specs }) {
      const isEmpty = specs.length && specs.every(({ productSpecValue_GrandTable: values }) => !values.length)
      return isEmpty ? ['specWithoutValues', '{0}还没有选择规格值', specs[0].specName] : undefined
    },
  },
  {
    kind: 'own',
    label: ['picture', '图片'],
    field: 'productPicture_ChildTable',
    view: PicturesRow,
    isShown: hasCategory,
  },
  {
    kind: 'own',
    label: ['sku', 'SKU'],
    field: 'sku.typed',
    view: SkusRow,
    textOf(record, t) {
      const skus = skusOf(record)
      return t(
        'skusWithBarcode',
        '{0} 个 SKU · {1} 个有条码',
        skus.length,
        skus.filter(({ barcode }) => barcode).length,
      )
    },
    isShown: hasCategory,
    faultOf(record) {
      const code = sharedBarcode(skusOf(record))
      return code ? ['barcodeTwice', '条码 {0} 用在两个 SKU 上', code] : undefined
    },
  },
]

const rareRows: Row[] = [
  derivedRow(['unitConversion', '单位换算'], 'productUnit_ChildTable', conversionsOf),
  ouRow('ouName'),
  derivedRow(['usedBy', '使用组织'], 'productOu_ChildTable', ({ productOu_ChildTable: ous }) =>
    ous
      .map(({ ouId_OuName, statusTValue }) => [ouId_OuName, wording.value(statusTValue)].filter(Boolean).join(' '))
      .join('、'),
  ),
  pickRow(['codingRule', '编码规则'], 'codingRuleId', 'codingRuleName', () => ({
    leftProp: 'ruleName',
    url: serviceUrl('basicPort', 'ProductCodeRuleManagement/GetAllProductCodeRule'),
  })),
  headingRow(['otherPrices', '其他价格']),
  priceRow('purchasePrice'),
  priceRow('vipPrice'),
  priceRow('costPrice'),
  priceRow('wholePrice'),
  priceRow('discount'),
  headingRow(['otherData', '其他资料']),
  textRow(['englishName', '英文名称'], 'englishName'),
  textRow(['mnemonic', '助记码'], 'mnemonic'),
  textRow(['factoryProductCode', '厂家货号'], 'factoryProductCode'),
  switchRow(['serviceProduct', '服务商品'], 'serviceProductEnabled'),
  switchRow(['uniqueMgt', '唯一码管理'], 'uniqueMgt'),
  switchRow(['lotMgt', '批次管理'], 'lotMgt'),
  switchRow(['validityMgt', '效期管理'], 'validityMgt'),
  textRow(['validDays', '有效天数'], 'validDays', {
    number: { min: 0, decimalLen: 0 },
    isShown: ({ validityMgt }) => !!validityMgt,
  } as Partial<Row>),
  textRow(['remark', '备注'], 'remark', { long: true } as Partial<Row>),
]

/** The rows of the form: those that are needed each day stand first, the rest unfolds. */
export function goodsRows(record: Goods, isOpen: boolean, toggle: () => void): Row[] {
  const folded = [...goodsPropertyRows<Goods>(record.productProperty_ChildTable), ...rareRows]
  // All rows are open while the organisation is missing, since it is one of the folded ones.
  const isFolded = !isOpen && !!record.ouId
  return [
    ...dailyRows,
    {
      kind: 'own',
      label: ['moreData', '更多资料'],
      field: 'fold.more',
      view: FoldRow,
      props: () => ({ isOpen, toggle }),
    },
    ...folded.map((row) => ({ ...row, isFolded: () => isFolded })),
  ]
}
