import type { Text, Translate } from '@/api'
import { askSection, familyOf, type LowRow, type RoleType } from '@/dashboards'
import { kept } from '@/store'

/** 1 looks at cans, 2 at new customers. */
export type Dimension = 1 | 2
export type Order = 'asc' | 'desc'

interface Looked {
  title: Text
  coreType: string
  count: 'coreMilkQty' | 'coreMilkNum'
  share: 'coreMilkProportion' | 'coreMilkNumProportion'
  countTitle: Text
}
export const dimensions: Record<Dimension, Looked> = {
  1: {
    title: ['fewCans', '低罐数'],
    coreType: 'low_milk',
    count: 'coreMilkQty',
    share: 'coreMilkProportion',
    countTitle: ['cansThisYear', '本年罐数'],
  },
  2: {
    title: ['fewNew', '低新客'],
    coreType: 'low_newcustomer',
    count: 'coreMilkNum',
    share: 'coreMilkNumProportion',
    countTitle: ['newThisYear', '本年新客'],
  },
}

export interface Sorting {
  field: string
  order: Order
  title: Text
}
export const nameOf = ({ title, order }: Sorting, t: Translate) =>
  order === 'asc' ? t('sortedUp', '{0}-升序', t(...title)) : t('sortedDown', '{0}-降序', t(...title))

/** The four ways to sort. The first is the one that each dimension begins with. */
export const sortings = ([1, 2] as const).reduce(
  (all, dimension) => {
    const { count, share, countTitle } = dimensions[dimension]
    const columns: [field: string, title: Text][] = [
      [count, countTitle],
      [share, ['theShare', '份额']],
    ]
    const ways = columns.flatMap(([field, title]): Sorting[] => [
      { field, order: 'asc', title },
      { field, order: 'desc', title },
    ])
    return { ...all, [dimension]: ways }
  },
  {} as Record<Dimension, Sorting[]>,
)

export interface LowQuestion {
  dimension: Dimension
  /** The position in the list of sortings. */
  sorting: number
  places: number[]
}

export async function askLow(role: RoleType, { dimension, sorting, places }: LowQuestion, signal: AbortSignal) {
  const { field, order } = sortings[dimension][sorting]
  const body = {
    userId: kept.userId.get(),
    opAreaId: places,
    OuIds: role === 'salesman' ? places : [],
    isDtl: true,
    appFirstScreenHeader: 'appFirstScreen',
    coreType: dimensions[dimension].coreType,
    isSort: { [field]: order },
  }
  return (await askSection<LowRow[]>(`${familyOf[role]}/coreLowYield`, body, signal)) ?? []
}
