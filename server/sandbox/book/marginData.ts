// Answers 毛利.
import { isHeadOffice } from '../engine/ownership'
import { mustHaveMenu } from '../engine/menus'
import { Plain, refuse, type Fields, type Request } from '../service'
import { shopsAsked } from './requestedShops'
import { dateOf, dayOf, monthsLater } from '../world/clock'
import { seriesOf } from './goods'
import { monthOf } from './spans'
import { sumOf, sumsBy, type Sums } from './sums'
import { yuan } from './ratios'

const figures = ({ amount, cost }: Sums) => ({ actualPayamount: yuan(amount), costPrice: yuan(cost) })
const months = 12
const cardTypes = ['', 'A', 'B', 'C']

/** Sales and costs of an organisation: by shop and month, or by category and brand of one month. Only for the head office. */
export function marginData(request: Request) {
  const { input, user, world } = request
  mustHaveMenu(request, 'GrossMargin')
  if (!isHeadOffice(user)) refuse('您没有查看权限')
  const shops = shopsAsked({ ...request, input: { ouId: input.ou_id, shopId: input.shop_id } as Fields })
  if (input.cost_type === 'shop') {
    const today = dayOf(Date.now())
    const data = Array.from({ length: months }, (_, index) => dateOf(monthsLater(today, index + 1 - months))).flatMap(
      ({ year, month }) =>
        shops
          .map((shop) => ({
            billYear: year,
            billMonth: month,
            shopId: shop.id,
            shopName: shop.shopName,
            ...figures(sumOf(world, { shops: [shop], ...monthOf(year, month) })),
          }))
          .filter(({ actualPayamount }) => actualPayamount),
    )
    return new Plain({ data })
  }
  const names = new Map<number, Fields>()
  const sums = sumsBy(
    world,
    { shops, ...monthOf(Number(input.bill_year), Number(input.bill_month)) },
    (_sale, { sku }) => {
      const series = seriesOf(sku)
      if (Number(input.series_id) && series.seriesId !== Number(input.series_id)) return undefined
      const isKind = input.cost_type === 'kind'
      const key = isKind ? sku.categoryId : sku.brandId * 100 + series.seriesId
      names.set(
        key,
        isKind
          ? { propertyValueName: sku.categoryName }
          : {
              brandId: sku.brandId,
              brandName: sku.brandName,
              cardType: cardTypes[sku.brandId] ?? '',
              ...series,
              seriesName: series.seriesName || '未分系列',
            },
      )
      return key
    },
  )
  return new Plain({
    data: [...sums]
      .sort(([, one], [, other]) => other.amount - one.amount)
      .map(([key, own]) => ({ ...names.get(key), ...figures(own) })),
  })
}
