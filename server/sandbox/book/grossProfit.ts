// Answers 零售毛利分析.
import { mustHaveMenu } from '../engine/menus'
import { paged, refuse, type Fields, type Request } from '../service'
import { dateOf, dayOf, dayText } from '../world/clock'
import { conditionsAsked } from './conditions'
import type { Sale, SoldLine } from './sale'
import { sumsBy } from './sums'
import { quotient, yuan } from './ratios'

interface Split {
  keyOf: (sale: Sale, line: SoldLine) => string | number
  fieldsOf: (sale: Sale, line: SoldLine) => Fields
}
const day = (sale: Sale) => dayText(dayOf(sale.at))
const month = (sale: Sale) => {
  const { year, month: number } = dateOf(dayOf(sale.at))
  return `${year}-${String(number).padStart(2, '0')}`
}
const brand = ({ sku }: SoldLine) => ({ brand_id: sku.brandId, brand_name: sku.brandName })
const category = ({ sku }: SoldLine) => ({ category_id: sku.categoryId, category_name: sku.categoryName })

/** The groupings of the report, from 1: date, product, brand, category, brand and category, shop. */
const splits = (byMonth: boolean): Split[] => [
  { keyOf: byMonth ? month : day, fieldsOf: (sale) => ({ date: byMonth ? month(sale) : day(sale) }) },
  {
    keyOf: (_sale, { sku }) => sku.productId,
    fieldsOf: (_sale, { sku }) => ({ product_id: sku.productId, product_name: sku.productName }),
  },
  { keyOf: (_sale, { sku }) => sku.brandId, fieldsOf: (_sale, line) => brand(line) },
  { keyOf: (_sale, { sku }) => sku.categoryId, fieldsOf: (_sale, line) => category(line) },
  {
    keyOf: (_sale, { sku }) => sku.brandId * 1000 + sku.categoryId,
    fieldsOf: (_sale, line) => ({ ...brand(line), ...category(line) }),
  },
  { keyOf: ({ shop }) => shop.id, fieldsOf: ({ shop }) => ({ shop_id: shop.id, shop_name: shop.shopName }) },
]

/** Sales less the cost of the goods. Prices include no tax. */
export const grossProfitReport = {
  rows(request: Request) {
    mustHaveMenu(request, 'retail_gros_profit_analysis')
    const { asked: conditions, idsOf, shops, from, until } = conditionsAsked(request)
    if (until < from) refuse('结束时间必须大于开始时间')
    const among = (name: string) => {
      const wanted = idsOf(name)
      return (id: number) => !wanted.length || wanted.includes(id)
    }
    const [fitsBrand, fitsCategory, fitsProduct] = ['brand_id', 'category_id', 'product_id'].map(among)
    const { keyOf, fieldsOf } =
      splits(conditions.time_type === '1')[Number(conditions.show_type) - 1] ?? refuse('统计维度不存在')
    const names = new Map<string | number, Fields>()
    const sums = sumsBy(request.world, { shops, from, until }, (sale, line) => {
      const { brandId, categoryId, productId } = line.sku
      if (!fitsBrand(brandId) || !fitsCategory(categoryId) || !fitsProduct(productId)) return undefined
      const key = keyOf(sale, line)
      if (!names.has(key)) names.set(key, fieldsOf(sale, line))
      return key
    })
    const rows = [...sums].map(
      ([key, { amount, cost }]) =>
        ({
          ...names.get(key),
          notax_amount: yuan(amount),
          cost_amount: yuan(cost),
          ml_amount: yuan(amount - cost),
          mll: quotient((amount - cost) * 100, amount, 2),
        }) as Fields,
    )
    const inOrder =
      conditions.show_type === '1'
        ? rows.sort((one, other) => String(one.date).localeCompare(other.date))
        : rows.sort((one, other) => other.ml_amount - one.ml_amount)
    return { data: paged(inOrder, request.input).items }
  },
  totals: () => ({}),
}
