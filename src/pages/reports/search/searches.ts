import { emptySearch, type SearchFields } from '@/reports/search'
import { asker, placeFilters } from '@/reports/whose'
import * as goods from './goods'
import type { Report, Row } from './picks'
import * as places from './places'

/** The organisations of a report, with their areas and shops. */
function placesOf({ type }: Report): Row[] {
  const asking = { routeName: type, areaEndsShops: true, ouEndsAreas: true }
  const [companies, shops, areas] = placeFilters<SearchFields>(asking)
  return [companies, areas, shops]
}

const ofOpenShops = { shopStatus: 1 }
type Rows = (Row | ((report: Report) => Row))[]
const peopleAndAreas: Rows = [places.manager, places.leader, places.customer, places.theatres, places.areas]
/** Not shown to a shop's own users, who have nothing to choose here. */
const shopFilters: Rows = [...peopleAndAreas, places.status, places.shops]
/**
 * The filters of each report. With `hasNoPeriod` the report asks for its period itself, with `ofYear` the period is a year at
 * most, and 重置 restores `fieldsAfterReset`.
 */
const searches: Record<
  string,
  { rows: Rows | typeof placesOf; hasNoPeriod?: boolean; ofYear?: boolean; fieldsAfterReset?: Partial<SearchFields> }
> = {
  biReportDayList: { rows: peopleAndAreas },
  orderTrackingReport: { rows: peopleAndAreas },
  changesInStoreInventory: { rows: [...shopFilters, goods.goods], fieldsAfterReset: ofOpenShops },
  storeInventoryInquiry: {
    rows: [...shopFilters, goods.goods, goods.categories, goods.colours, goods.sizes, goods.barCode],
    fieldsAfterReset: ofOpenShops,
  },
  biStoreProfitReport: { rows: [...peopleAndAreas, places.status], hasNoPeriod: true },
  Performancetargets: { rows: placesOf },
  ProductAnalysis: {
    rows: [
      places.shops,
      goods.category,
      goods.brands,
      goods.seasons,
      goods.properties,
      goods.colours,
      goods.sizes,
      goods.specs,
    ],
    ofYear: true,
  },
  retail_gros_profit_analysis: {
    rows: [places.shops, goods.category, goods.brands, goods.products],
    ofYear: true,
  },
  shopbiReportDayDetail: { rows: [goods.barcode, goods.productName, goods.productCode], hasNoPeriod: true },
}

export function searchOf(report: Report) {
  const { rows, hasNoPeriod, ofYear, fieldsAfterReset: firstFields } = searches[report.type] ?? { rows: [] }
  const { isStore } = asker()
  const isOffered = (row: Rows[number]) =>
    (row !== goods.barcode || report.goodsType === 1) && !(isStore && shopFilters.includes(row))
  return {
    filters: (typeof rows === 'function' ? rows(report) : rows.filter(isOffered)).map((row) =>
      typeof row === 'function' ? row(report) : row,
    ),
    hasPeriod: !hasNoPeriod,
    ofYear,
    empty: (): SearchFields => ({ ...emptySearch(), ...firstFields }),
  }
}
