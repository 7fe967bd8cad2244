import type { Text } from '@/api'
import { noGoodsFilters, type GoodsQuery } from '@/reports/search'
import { useScope } from '@/store'
import type { SpecChoice } from './specs'

export const routeName = 'availableInventoryReport'

/** Where to search: in the user's own shop, in other shops, or in the central warehouses. */
export const scopes: { text: Text; stockTypeId: number }[] = [
  { text: ['Ourstore', '本店'], stockTypeId: 1 },
  { text: ['AdjacentStore', '邻店'], stockTypeId: 1 },
  { text: ['CentralWarehouse', '总仓'], stockTypeId: 0 },
]
/** The kinds of text that can be searched for: a barcode, a product code or a name. */
export const byBarcode = 1
export const byCode = 2
export const searchKinds: { value: number; text: Text }[] = [
  { value: byBarcode, text: ['BarCode', '条码'] },
  { value: byCode, text: ['ProductCode', '商品编码'] },
  { value: 3, text: ['ProductName', '商品名称'] },
]

/** The user's choice. The colours and sizes narrow both the goods and their quantities. */
export interface Chosen extends GoodsQuery {
  ouids: number[]
  ouName: string
  stockIds: number[]
  stockName: string
  colours: SpecChoice[]
  colourNames: string
  sizes: SpecChoice[]
  sizeNames: string
}
export function firstChoice(): Chosen {
  const { ouId, ouName } = useScope()
  return {
    ouids: [ouId],
    ouName,
    stockIds: [],
    stockName: '',
    ...noGoodsFilters(),
    colours: [],
    colourNames: '',
    sizes: [],
    sizeNames: '',
  }
}

export interface Asked {
  scope: number
  code: string
  kind: number
  chosen: Chosen
}

/**
 * The fields of the request that contain the code: texts for the user's own shop, lists for other places. For all sizes, the
 * product code is sent twice.
 */
function codesOf({ scope, code, kind }: Asked, productCode?: string) {
  const noCodes = { allCode: '', barCode: '', productName: '', barAndSkuList: [] as string[] }
  const nameField = kind === 3 ? { productName: code } : {}
  if (!scope)
    return {
      ...noCodes,
      productCode: kind === byCode ? code : '',
      ...(kind === byBarcode && { barCode: code }),
      ...nameField,
    }
  if (kind === byBarcode && !productCode) return { ...noCodes, productCode: [], barAndSkuList: [code] }
  return {
    ...noCodes,
    productCode: productCode ? [productCode, productCode] : kind === byCode ? [code] : [],
    ...nameField,
  }
}

interface Spec {
  id: number
  specName: string
}
/** Colours and sizes as the service expects them: a JSON text, empty when none are chosen. */
export function specFilter(
  { colours, sizes }: Pick<Chosen, 'colours' | 'sizes'>,
  specs: { colour?: Spec; size?: Spec },
  groupName: string,
) {
  const entry = (items: SpecChoice[], totalCount: number, spec?: Spec) =>
    items.length && spec
      ? [
          {
            crmFlterConfigItems: items,
            fieldName: 'SpecId',
            filterItemFieldName: 'SpecValueCode',
            infoFliterValue: spec.id,
            infoName: spec.specName,
            isContainItself: true,
            isDel: false,
            optionTypeid: 2,
            totalCount,
          },
        ]
      : []
  const configOutPutDtos = [...entry(colours, 0, specs.colour), ...entry(sizes, 147, specs.size)]
  return configOutPutDtos.length
    ? JSON.stringify([{ id: 3, flterGroupCode: 'Spec', flterGroupName: groupName, sourceTypeId: 1, configOutPutDtos }])
    : ''
}

export function bodyOf(question: Asked, { filerJson, productCode }: { filerJson: string; productCode?: string }) {
  const {
    colours: _colours,
    colourNames: _colourNames,
    sizes: _sizes,
    sizeNames: _sizeNames,
    ...chosen
  } = question.chosen
  return {
    RouteName: routeName,
    ...codesOf(question, productCode),
    ...chosen,
    ouId: chosen.ouids,
    stockId: chosen.stockIds,
    invInventoryType: 1,
    isTransportation: 1,
    isZeroInventory: false,
    isNegativeInventory: false,
    isApp: true,
    isRetailPrice: 1,
    filerJson,
  }
}

/** Goods of the user's own shop, with their colours and sizes. */
export interface ShopGoods {
  id: number | string
  productCode: string
  productName: string
  image?: string
  retailPrice?: number
  invByProductColorDtos?: { colorCode: string; invByProductSizes: { size: string; nowQty: number }[] }[] | null
  qty?: number
}

/** The goods with only the chosen colours and sizes, and the stock of these. */
export function narrowed(goods: ShopGoods, { colours, sizes }: Pick<Chosen, 'colours' | 'sizes'>): ShopGoods {
  if (!goods.invByProductColorDtos) return goods
  const invByProductColorDtos = goods.invByProductColorDtos
    .filter(({ colorCode }) => !colours.length || colours.some(({ code }) => code === colorCode))
    .map((colour) => ({
      ...colour,
      invByProductSizes: colour.invByProductSizes.filter(
        ({ size }) => !sizes.length || sizes.some(({ displayValue }) => displayValue === size),
      ),
    }))
  const qty = invByProductColorDtos
    .flatMap((colour) => colour.invByProductSizes)
    .reduce((sum, { nowQty }) => sum + Number(nowQty), 0)
  return { ...goods, invByProductColorDtos, qty }
}

/** The stock of one colour and size in a warehouse. */
export interface StockLine {
  id: number | string
  stockName: string
  image?: string
  productName: string
  productCode: string
  barCode: string
  specValueName: string
  retailPrice?: number
  nowQty: number
  occupyQty: number
  availableQty: number
  transportQty: number
  retailAmount: number
  storageLocation?: string
}
export type AvailableRow = ShopGoods | StockLine
