import type { Text } from '@/api'
import { wholeDays, type ChosenDays, type Period } from '@/lists'
import { stored } from '@/platform'
import { utcBounds } from './bounds'
import type { PlaceQuery } from './place'

/** What a report's search page asks for. Each report has some of it. */
export interface SearchFields extends PlaceQuery {
  /** The chosen period by its number on that page; 9 are days of the user's own. */
  timeindex: number
  startTime: string
  endTime: string
  theaterGeneralManager: string
  marketLeader: string
  customerIds: number[]
  customerIdName: string
  /** The theatre, and business areas in it. */
  areaParentIds: number[]
  areaParentIdName: string
  opAreaIdsName: string
  shopStatus: number | null
  productNameOrCode: string
  categoryIds: number[]
  categoryName: string
  /** Codes; the product analysis has ids. */
  colorIds: (string | number)[]
  colorNames: string
  sizeIds: (string | number)[]
  sizeNames: string
  seasonIds: number[]
  seasonNames: string
  /** Of all other properties, and of specifications beside colour and size. */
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

/** What the report shows now, for the search page to begin with. */
export const searchShowVal = stored<Partial<SearchFields>>('searchShowVal', { in: 'session', until: 'signOut' })
/** What was asked for there: a report takes it when it is seen again. */
export const searchParams = stored<SearchFields>('searchParams', { in: 'session', until: 'signOut' })

/** What the search page offers, by their numbers from 1. */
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

/** A report's days on their way to the search page, and back. A report takes by their names only those that it has itself. */
export function searchedBy(days: ChosenDays) {
  const [startTime, endTime] = utcBounds(days)
  return {
    startTime,
    endTime,
    timeindex: searchPeriods.findIndex((_period, index) => nameOf(index + 1) === days) + 1 || ownDays,
  }
}
export function daysSearched(
  { timeindex, startTime, endTime }: Pick<SearchFields, 'timeindex' | 'startTime' | 'endTime'>,
  known?: readonly ChosenDays[],
): ChosenDays {
  const name = nameOf(timeindex)
  return name && (!known || known.includes(name)) ? name : startTime ? wholeDays(startTime, endTime) : 'today'
}
