import { askSection, familyOf, type LowRow, type RoleType } from '@/dashboards'
import { kept } from '@/store'

/** 1 looks at cans, 2 at new customers. */
export type Dimension = 1 | 2
export type Order = 'asc' | 'desc'

export const dimensions = {
  1: {
    title: '低罐数',
    coreType: 'low_milk',
    count: 'coreMilkQty',
    share: 'coreMilkProportion',
    countTitle: '本年罐数',
  },
  2: {
    title: '低新客',
    coreType: 'low_newcustomer',
    count: 'coreMilkNum',
    share: 'coreMilkNumProportion',
    countTitle: '本年新客',
  },
} as const

/** The four ways to sort. The first is the one that each dimension begins with. */
export const sortings = ([1, 2] as const).reduce(
  (all, dimension) => {
    const { count, share, countTitle } = dimensions[dimension]
    const ways = [
      [count, countTitle],
      [share, '份额'],
    ].flatMap(([field, title]) => [
      { field, order: 'asc' as Order, name: `${title}-升序` },
      { field, order: 'desc' as Order, name: `${title}-降序` },
    ])
    return { ...all, [dimension]: ways }
  },
  {} as Record<Dimension, { field: string; order: Order; name: string }[]>,
)

export interface LowQuestion {
  dimension: Dimension
  /** Its place among the sortings. */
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
