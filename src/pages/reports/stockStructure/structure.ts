import { call, type Text } from '@/api'
import { FLOAT_CALC } from '@/common'
import { rptGetAll } from '@/reports/question'
import { placeConditions, lock, type StockPlace } from './useStockPlace'

export interface StructureQuestion extends StockPlace {
  /** The number that identifies the split. */
  tab: number
  /** The code of the property or specification, if one is needed. */
  code: string
}
interface StructureRow {
  inv_qty?: number | null
  product_qty?: number | null
  retail_amount?: number | null
  sku_qty?: number | null
  [name: string]: unknown
}

interface Dimension {
  text: Text
  ranking: Text
  /** The splits by their codes; the first is the default. */
  choices?: { code: string; text: Text }[]
  idOf?: (code: string) => Promise<number | undefined>
}

interface Found {
  items?: { id: number; propertyCode?: string }[] | null
}
const propertyId = async (code: string) => {
  const { items } = await call.get<Found>('basicPort', 'PropertyManagement/GetListByCondition', { PropertyCode: code })
  return (items?.length === 1 ? items[0] : items?.find(({ propertyCode }) => propertyCode === code))?.id
}
const specId = async (code: string) =>
  (await call.get<Found>('basicPort', 'SpecManagement/GetAllSpecForBasPara', { PrecisionKey: code })).items?.[0]?.id

/** The splits of the stock; the report identifies them by their position, from 1. */
export const dimensions: Dimension[] = [
  { text: ['warehouse', '仓库'], ranking: ['invStrucAnalysis005', '仓库排行'] },
  { text: ['Brand', '品牌'], ranking: ['invStrucAnalysis006', '品牌排行'] },
  { text: ['Category', '类目'], ranking: ['invStrucAnalysis007', '类目排行'] },
  {
    text: ['micro_23', '属性'],
    ranking: ['invStrucAnalysis008', '属性排行'],
    idOf: propertyId,
    choices: [
      { code: 'Year', text: ['Yeares', '年份'] },
      { code: 'Season', text: ['Season', '季节'] },
      { code: 'Model', text: ['Models', '款型'] },
      { code: 'Sex', text: ['Sex', '性别'] },
    ],
  },
  {
    text: ['specification', '规格'],
    ranking: ['invStrucAnalysis009', '规格排行'],
    idOf: specId,
    choices: [
      { code: 'Color', text: ['Colour', '颜色'] },
      { code: 'Size', text: ['goodsSize', '尺码'] },
    ],
  },
]

/** The colours of the rows, by their position. */
const colours = ['#ff9900', '#9FC2EB', '#F7A377', '#8679FF', '#8679FF']
const figures = ['inv_qty', 'product_qty', 'retail_amount', 'sku_qty']
/** The name of a row, under whichever field the report returns it. */
const nameOf = (row: StructureRow) =>
  Object.entries(row)
    .filter(([field, value]) => typeof value === 'string' && value && !figures.includes(field))
    .map(([, value]) => value)
    .join(' ')

/** The total stock, and the warehouses with most of it. */
export async function askStructure({ tab, code, ...place }: StructureQuestion, signal: AbortSignal) {
  const emptyAnswer = {
    totals: { inv_qty: 0, product_qty: 0, retail_amount: 0, sku_qty: 0 } as StructureRow,
    ranking: [] as { name: string; qty: number; share: number; colour: string }[],
  }
  if (!place.stockIds.length) return emptyAnswer
  const { idOf } = dimensions[tab]
  const p_value_id = idOf ? await idOf(code) : 0
  // The chain has no such property, so the figures are unknown, not 0.
  if (p_value_id === undefined)
    return { ...emptyAnswer, totals: { inv_qty: null, product_qty: null, retail_amount: null, sku_qty: null } }
  const [totals = emptyAnswer.totals, ...rows] = await rptGetAll<StructureRow>(
    {
      apiCode: 'APPBIInventoryStructureStock',
      queryCondition: { ...placeConditions(place), p_type: tab + 1, p_value_id },
      skipCount: 0,
      maxResultCount: 20,
    },
    { signal, lock },
  )
  const totalQty = Number(totals.inv_qty)
  const ranking = rows.slice(0, colours.length).map((row, index) => {
    const qty = Number(row.inv_qty ?? 0)
    return {
      name: nameOf(row),
      qty,
      share: totalQty ? Math.trunc(FLOAT_CALC.multiply(FLOAT_CALC.divide(qty, totalQty), 100)) : 0,
      colour: colours[index],
    }
  })
  return { totals, ranking }
}
