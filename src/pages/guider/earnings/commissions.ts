import { call, type Text } from '@/api'
import { guide } from '@/guider/guide'
import type { Found } from '@/lists'

export interface Days {
  startDate: string
  endDate: string
}
export interface Stage {
  completionAmountStart: number
  completionAmountEnd: number
  completionRateStart: number
  completionRateEnd: number
}
/** One person's target in a rule. The name of the field for the progress is assumed. */
export interface ByPerson {
  isCompletionAmount?: boolean
  isCompletionRate?: boolean
  /** 0 means that there is no target. */
  constraintType?: number
  bypersonDtlList?: Stage[] | null
  completionAmount?: number
  completionRate?: number
}
export interface Tactic {
  id: number
  tacticName: string
  grantModeName: string
  effectiveStart: string
  effectiveEnd: string
  commissionAmount: number
  byPerson?: ByPerson | null
}
export interface Commission {
  sumCommissionAmount: number
  daybCommissionAmount: number
  estimateCommissionAmount: number
  cashedAmount: number
  dtl: { commissionTypeid: number; commissionTypeName: string; commissionAmount: number }[] | null
  tacticList: Tactic[] | null
}
export interface RankRow {
  rankNum: number
  employeeId: number
  employeeName: string
  sumCommissionAmount: number
}
export interface Flow {
  billCode: string
  billDate: string
  billAmount?: number
  commissionAmount?: number
  isSettled?: boolean
}

export { commissionTypeData } from '@/finance'
export const periodTexts: Text[] = [
  ['onToDay', '今日'],
  ['thisMonth', '本月'],
  ['threeMonth', '近三月'],
  ['sixMonth', '近六月'],
  ...Array.from({ length: 12 }, (_, index): Text => ['monthNumber', '{0}月', index + 1]),
]

const RouteName = 'guider_earnings'
const service = 'ScCommissionEnquiryManagement'
const guideFields = () => ({
  ouId: guide.record.employeeOuId,
  shopId: guide.record.shopIdList,
  employeeId: guide.record.employeeId,
  RouteName,
})

export const myCommission = (days: Days, signal: AbortSignal) =>
  call.post<Commission>(
    'settlementPort',
    `${service}/GetMyCommission`,
    { ...guideFields(), ...days, skipCount: 0, maxResultCount: 10 },
    { signal },
  )

export interface FlowQuestion {
  type: number
  commissionTypeid: number
  billCode: string
  days: Days
}
export const myFlow = (
  { type, commissionTypeid, billCode, days }: FlowQuestion,
  skipCount: number,
  signal: AbortSignal,
) =>
  call.post<Found<Flow>>(
    'settlementPort',
    `${service}/GetMyCommissionFlowing`,
    { ...guideFields(), ...days, type, commissionTypeids: [commissionTypeid], billCode, skipCount, maxResultCount: 10 },
    { signal },
  )

const askRanks = (days: Days, more: object, signal?: AbortSignal) =>
  call.post<{ dtl: RankRow[] | null; activityDescription?: string }>(
    'settlementPort',
    `${service}/GetCommissionTypeRank`,
    {
      ouIds: [guide.record.employeeOuId],
      shopIds: guide.record.shopIdList,
      ...days,
      RouteName,
      rankType: 2,
      skipCount: 0,
      maxResultCount: 10,
      ...more,
    },
    { signal },
  )

/** The guide's own rank and commission; undefined without a rank. */
export const ownRank = async (days: Days, signal?: AbortSignal) =>
  (await askRanks(days, { employeeIds: [guide.record.employeeId], isReturnRank: true }, signal)).dtl?.[0]

/**
 * The first ten guides, by total commission or by one rule, and the guide's own rank. For a single rule, only the first
 * ten have a rank.
 */
export async function loadRanking(days: Days, tacticId?: number, signal?: AbortSignal) {
  const { dtl, activityDescription } = await askRanks(
    days,
    { employeeIds: [], isReturnRank: false, ...(tacticId !== undefined && { tacticId }) },
    signal,
  )
  const rows = dtl ?? []
  return {
    rows,
    activityDescription,
    own:
      rows.find(({ employeeId }) => employeeId === guide.record.employeeId) ??
      (tacticId === undefined ? await ownRank(days, signal) : undefined),
  }
}

/** The progress in a rule, by amount or by rate, and what is missing to the next stage. */
export function progressOf({ bypersonDtlList, completionAmount = 0, completionRate = 0 }: ByPerson, isRate: boolean) {
  const reached = isRate ? completionRate : completionAmount
  const bounds = (bypersonDtlList ?? []).map((stage) =>
    isRate
      ? [stage.completionRateStart, stage.completionRateEnd]
      : [stage.completionAmountStart, stage.completionAmountEnd],
  )
  const lastBound = bounds[bounds.length - 1]?.[1] ?? 0
  const nextBound = bounds.map(([, end]) => end).find((end) => end > reached)
  return {
    reached,
    next: nextBound ?? lastBound,
    missing: nextBound === undefined ? 0 : Math.round((nextBound - reached) * 100) / 100,
    /** In percent of the whole target, up to 100. */
    percent: lastBound ? Math.min(100, Math.max(0, (reached / lastBound) * 100)) : 0,
    marks: bounds.length ? [bounds[0][0], ...bounds.map(([, end]) => end)] : [],
  }
}
