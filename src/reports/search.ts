import { stored } from '@/platform'

/** What a report's search page asks for. Each report has some of it. */
export interface SearchFields {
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
  opAreaIds: number[]
  opAreaIdsName: string
  shopStatus: number | null
  shopIds: number[]
  shopName: string
  productNameOrCode: string
  categoryIds: number[]
  categoryName: string
  barCode: string
  productCode: string
  productName: string
  barcode: string
}

/** What the report shows now, for the search page to begin with. */
export const searchShowVal = stored<Partial<SearchFields>>('searchShowVal', { in: 'session', until: 'signOut' })
/** What was asked for there: a report takes it when it is seen again. */
export const searchParams = stored<SearchFields>('searchParams', { in: 'session', until: 'signOut' })
