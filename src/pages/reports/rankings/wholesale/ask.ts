import { biBounds, dateTypeOf, type BiQuestion } from '@/reports/bi'
import { askReport } from '@/reports/question'

export interface GoodsClass {
  classId: number
  className: string
}
export interface ChannelQuestion extends BiQuestion {
  /** 0 is all goods. */
  classId?: number
}
const plate = 'BossExclusivePlateManagement'

export const askClasses = async ({ ouIds }: Pick<BiQuestion, 'ouIds'>, signal: AbortSignal) =>
  (await askReport<GoodsClass[] | null>(
    'report',
    `${plate}/SearchClass`,
    { ouIds, route: 'channelPages' },
    { signal },
  )) ?? []

/** Orders by their state. Missing figures are 0. */
export const askChannel = async ({ ouIds, days, classId = 0 }: ChannelQuestion, signal: AbortSignal) =>
  (await askReport<Record<string, number> | null>(
    'report',
    `${plate}/SearchWholesaleSalesDetails`,
    { ouIds, ...biBounds(days), classId, route: 'channelPages', dateType: dateTypeOf(days) },
    { signal },
  )) ?? {}
