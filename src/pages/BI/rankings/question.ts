import { pageAddress, type PageQuery } from '@/platform'
import { biBounds, dateTypeOf, daysHanded, type BiQuestion } from '@/reports'
import { useScope } from '@/store'

/** Who is ranked: in companies, in one of their areas, or in a shop. */
export interface RankingQuestion extends BiQuestion {
  area?: { id: number; name: string }
  shop?: { id: number; name: string }
  /** The goods whose places are ranked. */
  productId?: number
}

const listOf = (value: unknown): number[] => [value ?? []].flat().map(Number).filter(Boolean)

/** What a ranking is opened with: some of it stands in the address, some in one record. One without a period of its own always takes that of its opener. */
export function questionOf(query: PageQuery, { takesDays = false } = {}): RankingQuestion {
  const record = query.json<Record<string, unknown>>('obj') ?? {}
  const given = (name: string) => (query.has(name) ? query.text(name) : record[name])
  const { ouId, ouName } = useScope()
  const companies = listOf(query.json('ouIds') ?? record.ouIds ?? given('ouId'))
  const [topIndex, areaId, shopId, productId] = [given('topIndex') ?? given('parentTime'), Number(given('opAreaId') ?? given('areaId')), Number(given('shopID')), Number(given('productId'))]
  return {
    // Who doesn't name the period by its number has none of his own.
    days: topIndex === undefined && !takesDays ? 'today' : daysHanded({ topIndex, dateTimeStart: given('dateTimeStart'), dateTimeEnd: given('dateTimeEnd') }),
    ouIds: companies.length ? companies : [ouId], ouName: String(given('ouName') ?? ouName),
    ...(areaId && { area: { id: areaId, name: String(given('content') ?? '') } }), ...(shopId && { shop: { id: shopId, name: String(given('shopName') ?? '') } }),
    ...(productId && { productId }),
  }
}

const period = ({ days }: BiQuestion) => ({ ...biBounds(days), topIndex: dateTypeOf(days) - 1 })

/** The shops of an area, by their targets and by their sales. */
export const shopTargetsOf = (area: { id: number; name: string }, { ouIds, ouName, ...question }: RankingQuestion) =>
  pageAddress('/pages/BI/ShopRanking/ShopRanking', { obj: { ouIds, ouName, ...period({ ouIds, ouName, ...question }), opAreaId: area.id, content: area.name } })
export const shopSalesOf = ({ ouId, ouName, areaId, areaName }: { ouId: number; ouName: string; areaId: number; areaName: string }, question: BiQuestion) =>
  pageAddress('/pages/BI/seRetailOfflineDetail/seRetailOfflineDetail', { ouName: `${ouName}-${areaName}`, ouId, areaId, ...period(question) })

/** The shops that sold the goods: all of them, or those of an area. */
export const shopsOfGoods = (productId: number, { ouIds, ouName, days }: RankingQuestion, area = { id: 0, name: '' }) =>
  pageAddress('/pages/BI/CommodityDetails/CommodityDetails', { obj: { ouIds, ouName, ...biBounds(days), opAreaId: area.id, content: area.name, productId } })
