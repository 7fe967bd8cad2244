import { pageAddress, type PageQuery } from '@/platform'
import { biBounds, dateTypeOf, readDays, type BiQuestion } from '@/reports/bi'
import { useScope } from '@/store'

/** The query for a ranking: of companies, of one of their areas, or of a shop. */
export interface RankingQuestion extends BiQuestion {
  area?: { id: number; name: string }
  shop?: { id: number; name: string }
  /** The goods whose sales are ranked. */
  productId?: number
  /**
   * For wholesale: 1 orders, 2 paid orders, 3 returns. `classId` is one class of goods, or 0 for all; `adAreaId` narrows an
   * area to one province.
   */
  contentType?: number
  classId?: number
  adAreaId?: number
  /** For shops: 1 open, 2 being set up, 3 closed. */
  shopKind?: number
}

const listOf = (value: unknown): number[] => [value ?? []].flat().map(Number).filter(Boolean)

/**
 * Reads the parameters of a ranking, some of which are in the address and some in one record. With `takesDays` it uses
 * the opening page's period, even if the address doesn't name that by its number.
 */
export function questionOf(query: PageQuery, { takesDays = false } = {}): RankingQuestion {
  const record = query.json<Record<string, unknown>>('obj') ?? {}
  const readParameter = (name: string) => (query.has(name) ? query.text(name) : record[name])
  const { ouId, ouName } = useScope()
  const companies = listOf(query.json('ouIds') ?? record.ouIds ?? readParameter('ouId'))
  const numbers = {
    productId: 'productId',
    contentType: 'contentType',
    classId: 'classId',
    adAreaId: 'adAreaId',
    shopKind: query.has('id') ? 'id' : 'searchType',
  } as const
  const [topIndex, areaId, shopId] = [
    readParameter('topIndex') ?? readParameter('parentTime'),
    Number(readParameter('opAreaId') ?? readParameter('areaId')),
    Number(readParameter('shopID')),
  ]
  return {
    // When the address doesn't name a period by its number, there are no custom days either.
    days:
      topIndex === undefined && !takesDays
        ? 'today'
        : readDays({
            topIndex,
            dateTimeStart: readParameter('dateTimeStart'),
            dateTimeEnd: readParameter('dateTimeEnd'),
          }),
    ouIds: companies.length || !ouId ? companies : [ouId],
    ouName: String(readParameter('ouName') ?? ouName),
    ...(areaId && { area: { id: areaId, name: String(readParameter('content') ?? readParameter('titleName') ?? '') } }),
    ...(shopId && { shop: { id: shopId, name: String(readParameter('shopName') ?? '') } }),
    ...Object.fromEntries(
      Object.entries(numbers).flatMap(([name, parameter]) =>
        Number(readParameter(parameter)) ? [[name, Number(readParameter(parameter))]] : [],
      ),
    ),
  }
}

const period = ({ days }: BiQuestion) => ({ ...biBounds(days), topIndex: dateTypeOf(days) - 1 })

/** The shops of an area, by their targets and by their sales. */
export const shopTargetsAddress = (
  area: { id: number; name: string },
  { ouIds, ouName, ...question }: RankingQuestion,
) =>
  pageAddress('/pages/BI/ShopRanking/ShopRanking', {
    obj: { ouIds, ouName, ...period({ ouIds, ouName, ...question }), opAreaId: area.id, content: area.name },
  })
export const shopSalesAddress = (
  { ouId, ouName, areaId, areaName }: { ouId: number; ouName: string; areaId: number; areaName: string },
  question: BiQuestion,
) =>
  pageAddress('/pages/BI/seRetailOfflineDetail/seRetailOfflineDetail', {
    ouName: `${ouName}-${areaName}`,
    ouId,
    areaId,
    ...period(question),
  })

/** The shops that sold the goods: all of them, or those of an area. */
export const goodsShopsAddress = (
  productId: number,
  { ouIds, ouName, days }: RankingQuestion,
  area = { id: 0, name: '' },
) =>
  pageAddress('/pages/BI/CommodityDetails/CommodityDetails', {
    obj: { ouIds, ouName, ...biBounds(days), opAreaId: area.id, content: area.name, productId },
  })
