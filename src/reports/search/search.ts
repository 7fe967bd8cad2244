import type { Text } from '@/api'
import { wholeDays, type ChosenDays, type Period } from '@/lists'
import { stored } from '@/platform'
import { utcBounds } from '../question/bounds'
import type { PlaceQuery } from '../whose/place'

/** The fields of a report's search page. Each report uses some of them. */
export interface SearchFields extends PlaceQuery {
  /** The number of the chosen period on that page; 9 means custom days. */
  timeindex: number
  startTime: string
  endTime: string
  theaterGeneralManager: string
  marketLeader: string
  customerIds: number[]
  customerIdName: string
  /** The sales region, and business areas in it. */
  areaParentIds: number[]
  areaParentIdName: string
  opAreaIdsName: string
  shopStatus: number | null
  productNameOrCode: string
  categoryIds: number[]
  categoryName: string
  /** Codes of colours and sizes; the product analysis has ids instead. */
  colorIds: (string | number)[]
  colorNames: string
  sizeIds: (string | number)[]
  sizeNames: string
  seasonIds: number[]
  seasonNames: string
  /** All other properties, and specifications beside colour and size. */
  propertyValueIds: number[]
  propertyValueName: string
  specValueIds: number[]
  specValueName: string
  brandIds: number[]
  brandName: string
  productIds: number[]
  productIdName: string
  barCode: string
  productCode: string
  productName: string
  barcode: string
}

export const emptySearch = (): SearchFields => ({
  timeindex: 1,
  startTime: '',
  endTime: '',
  theaterGeneralManager: '',
  marketLeader: '',
  customerIds: [],
  customerIdName: '',
  areaParentIds: [],
  areaParentIdName: '',
  opAreaIds: [],
  opAreaIdsName: '',
  shopStatus: null,
  shopIds: [],
  shopName: '',
  productNameOrCode: '',
  categoryIds: [],
  categoryName: '',
  colorIds: [],
  colorNames: '',
  sizeIds: [],
  sizeNames: '',
  seasonIds: [],
  seasonNames: '',
  propertyValueIds: [],
  propertyValueName: '',
  specValueIds: [],
  specValueName: '',
  brandIds: [],
  brandName: '',
  productIds: [],
  productIdName: '',
  barCode: '',
  productCode: '',
  productName: '',
  barcode: '',
  ouIds: [],
  ouName: '',
  opAreaName: '',
})

/** The report's present filters, with which the search page begins. */
export const searchShowVal = stored<Partial<SearchFields>>('searchShowVal', { in: 'session', until: 'signOut' })
/** The filters that were chosen on the search page. The report takes them when it is shown again. */
export const searchParams = stored<SearchFields>('searchParams', { in: 'session', until: 'signOut' })

/** The periods of the search page, by their numbers from 1. */
export const searchPeriods: (Period | readonly [Period, Text])[] = [
  'today',
  'yesterday',
  'thisWeek',
  'thisMonth',
  ['last7days', ['NearlySevenDays', '近七天']],
  'oneMonth',
  'threeMonths',
  'halfYear',
]
const ownDays = 9
const nameOf = (index: number) => [searchPeriods[index - 1]].flat()[0] as ChosenDays | undefined

/** Converts a report's period for the search page, and back. Named periods are only used where the report offers them itself. */
export function searchPeriodFields(days: ChosenDays) {
  const [startTime, endTime] = utcBounds(days)
  return {
    startTime,
    endTime,
    timeindex: searchPeriods.findIndex((_period, index) => nameOf(index + 1) === days) + 1 || ownDays,
  }
}
export function daysSearched(
  { timeindex, startTime, endTime }: Pick<SearchFields, 'timeindex' | 'startTime' | 'endTime'>,
  offeredPeriods?: readonly ChosenDays[],
): ChosenDays {
  const name = nameOf(timeindex)
  return name && (!offeredPeriods || offeredPeriods.includes(name))
    ? name
    : startTime
      ? wholeDays(startTime, endTime)
      : 'today'
}
