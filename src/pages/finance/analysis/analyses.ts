import { call, type Text } from '@/api'
import { dateText, FLOAT_CALC, fullDayText, serverTime, type FigureForm } from '@/common'
import type { PageOfRows } from '@/components'
import { commissionTypeData } from '@/finance'
import { daysOf, type ChosenDays } from '@/lists'
import { askOfShops } from '@/reports/question'
import type { ReportColumn } from '@/reports/shown'

export interface Question {
  days: ChosenDays
  ouIds: number[]
  ouName: string
  shopIds: number[]
  shopName: string
}
export interface Activity {
  tacticId: number
  tacticName: string
  timeData: string
  grantModeName?: string
  commissionAmount: number
}
export interface Sums {
  figures: { text: Text; value: number; form: FigureForm }[]
  slices: { text: Text; value: number; color: string }[]
  /** Set if the activities come together with the totals. */
  activities?: Activity[]
}
/** The details that a ranking may give of its activity. */
export interface Details {
  activityDescription: string
  ouCount: number
  signUpOuCount: number
}
export interface RankRow {
  seq: number
  ouName: string
  shopName?: string
  employeeName?: string
  [amount: string]: unknown
}
type Page = { skip: number; take: number; signal: AbortSignal }

/** Two pages that differ in their service, in the numbers of its levels, and in what is earned. */
export interface Analysis {
  title: Text
  /** The back end's name for the page, which also decides the rights. */
  routeName: string
  /** The levels of its rankings: organisations, shops, employees. */
  levels: [number, number, number]
  sums: (question: Question, signal: AbortSignal) => Promise<Sums>
  activities?: (question: Question, page: Page) => Promise<PageOfRows<Activity>>
  activityColumns: ReportColumn<Activity>[]
  ranks: (
    question: Question,
    level: number,
    tacticId: number,
    page: Page,
  ) => Promise<PageOfRows<RankRow> & { details?: Details }>
  /** Requests an activity's details before its ranking, if that doesn't contain them. */
  details?: (tacticId: number) => Promise<Details>
  rankColumns: (ofActivity: boolean) => ReportColumn<RankRow>[]
}

/** Local days, as both services want them. */
function bounds(days: ChosenDays) {
  const [from, until] = daysOf(days, serverTime())
  return [dateText(from, 'Y/n/j H:i:s'), dateText(until, 'Y/n/j H:i:s')]
}
type Sent = Omit<Activity, 'tacticId'> & {
  id?: number
  tacticId?: number
  effectiveStart: string
  effectiveEnd: string
}
const activityOf = ({ effectiveStart, effectiveEnd, ...row }: Sent): Activity => ({
  ...row,
  tacticId: row.tacticId ?? row.id ?? 0,
  timeData: `${fullDayText(effectiveStart)}~${fullDayText(effectiveEnd)}`,
})
const numbered = (rows: Omit<RankRow, 'seq'>[] | null | undefined, skip: number) =>
  (rows ?? []).map((row, index) => ({ ...row, seq: skip + index + 1 }) as RankRow)

const amount = (key: string, ...text: Text): ReportColumn<RankRow> => ({ key, text, form: 'number' })
const activityColumns: ReportColumn<Activity>[] = [
  { key: 'tacticName', text: ['ActivityProject', '活动方案'] },
  { key: 'timeData', text: ['ACeffectiveTime', '活动周期'] },
]

const [commissionRoute, incentiveRoute] = ['commissionanalysis', 'incentiveAnalysis']
const askCommission = <T>(method: string, { days, ouIds, shopIds }: Question, more: object, signal: AbortSignal) => {
  const [startDate, endDate] = bounds(days)
  return askOfShops<T>(
    'settlementPort',
    `ScCommissionEnquiryManagement/${method}`,
    { ouIds, shopIds, startDate, endDate, ...more, RouteName: commissionRoute },
    signal,
  )
}
interface CommissionSums {
  sumCommissionAmount: number
  daybCommissionAmount: number
  estimateCommissionAmount: number
  dtl: { commissionTypeid: number; commissionTypeName: string; commissionAmount: number }[] | null
}
export const commission: Analysis = {
  routeName: commissionRoute,
  title: ['commissionanalysis', '佣金分析'],
  levels: [0, 1, 2],
  async sums(question, signal) {
    const { sumCommissionAmount, daybCommissionAmount, estimateCommissionAmount, dtl } =
      await askCommission<CommissionSums>('GetActivityCommissionType', question, {}, signal)
    return {
      figures: [
        { text: ['commissionQueryListAomt', '总佣金'], value: sumCommissionAmount, form: 'amount' },
        { text: ['SettlementCommission', '结算佣金'], value: daybCommissionAmount, form: 'amount' },
        { text: ['estimatedCommission', '预估佣金'], value: estimateCommissionAmount, form: 'amount' },
      ],
      slices: (dtl ?? []).flatMap(({ commissionTypeid, commissionTypeName, commissionAmount }) => {
        const type = commissionTypeData.find(({ id }) => id === commissionTypeid)
        return type ? [{ text: ['', commissionTypeName] as Text, value: commissionAmount, color: type.color }] : []
      }),
    }
  },
  async activities(question, { skip, take, signal }) {
    const found = await askCommission<{ tacticList: Sent[] | null; tacticNum: number }>(
      'GetActivityTacticCommission',
      question,
      { skipCount: skip, maxResultCount: take },
      signal,
    )
    return { items: (found.tacticList ?? []).map(activityOf), totalCount: found.tacticNum }
  },
  activityColumns: [...activityColumns, { key: 'commissionAmount', text: ['commission', '佣金'], form: 'number' }],
  async ranks(question, rankType, tacticId, { skip, take, signal }) {
    const found = await askCommission<{
      dtl: Omit<RankRow, 'seq'>[] | null
      count: number
      activityDescription?: string
      ouSumNum?: number
      ouNum?: number
    }>(
      'GetCommissionTypeRank',
      question,
      { employeeIds: [], tacticId: tacticId || null, rankType, skipCount: skip, maxResultCount: take },
      signal,
    )
    return {
      items: numbered(found.dtl, skip),
      totalCount: found.count,
      details: {
        activityDescription: found.activityDescription ?? '',
        ouCount: found.ouSumNum ?? 0,
        signUpOuCount: found.ouNum ?? 0,
      },
    }
  },
  rankColumns: (ofActivity) =>
    ofActivity
      ? [
          amount('sumCommissionAmount', 'Totalcommission', '总提成'),
          amount('daybCommissionAmount', 'Hasbeensettled', '已结算'),
          amount('estimateCommissionAmount', 'Nosettlement', '未结算'),
        ]
      : [
          amount('sumCommissionAmount', 'commissionQueryListAomt', '总佣金'),
          amount('daybCommissionAmount', 'SettlementCommission', '结算佣金'),
          amount('estimateCommissionAmount', 'estimatedCommission', '预估佣金'),
        ],
}

const service = 'ScRewardTacticRptAppSerivice'
const askIncentive = <T>(method: string, { days, ouIds, shopIds }: Question, more: object, signal: AbortSignal) => {
  const [startTime, endTime] = bounds(days)
  return askOfShops<T>(
    'settlementPort',
    `${service}/${method}`,
    { ouIds, shopIds, startTime, endTime, ...more, RouteName: incentiveRoute },
    signal,
  )
}
type Settled = Record<
  'integralAmountSettlement' | 'integralAmountEstimated' | 'commissionAmountSettlement' | 'commissionAmountEstimated',
  number
>
export const incentive: Analysis = {
  routeName: incentiveRoute,
  title: ['incentiveAnalysis', '激励分析'],
  levels: [1, 2, 3],
  async sums(question, signal) {
    const sums = await askIncentive<
      Settled & {
        rateCommissionAmount?: { integralAmount: number; commissionAmount: number }
        activities: Sent[] | null
      }
    >('GetAppSumData', question, {}, signal)
    const share = sums.rateCommissionAmount
    return {
      figures: [
        {
          text: ['commission', '佣金'],
          value: FLOAT_CALC.add(sums.commissionAmountSettlement, sums.commissionAmountEstimated),
          form: 'amount',
        },
        { text: ['commissionSettled', '佣金已结算'], value: sums.commissionAmountSettlement, form: 'amount' },
        { text: ['commissionOpen', '佣金未结算'], value: sums.commissionAmountEstimated, form: 'amount' },
        {
          text: ['integral', '积分'],
          value: FLOAT_CALC.add(sums.integralAmountSettlement, sums.integralAmountEstimated),
          form: 'number',
        },
        { text: ['integralSettled', '积分已结算'], value: sums.integralAmountSettlement, form: 'number' },
        { text: ['integralOpen', '积分未结算'], value: sums.integralAmountEstimated, form: 'number' },
      ],
      slices: share
        ? [
            { text: ['integral', '积分'], value: share.integralAmount, color: '#AADEA6' },
            { text: ['commission', '佣金'], value: share.commissionAmount, color: '#FBAE66' },
          ]
        : [],
      activities: (sums.activities ?? []).map(activityOf),
    }
  },
  activityColumns: [
    ...activityColumns,
    { key: 'grantModeName', text: ['grantModeName', '发放方式'] },
    { key: 'commissionAmount', text: ['commissionMoney', '提成'], form: 'number' },
  ],
  async ranks(question, type, tacticId, { skip, take, signal }) {
    const found = await askIncentive<{ items: Omit<RankRow, 'seq'>[] | null; totalCount: number }>(
      'GetAppDtlData',
      question,
      { tacticId, type, skipCount: skip, maxResultCount: take },
      signal,
    )
    return { items: numbered(found.items, skip), totalCount: found.totalCount }
  },
  details: (Id) => call.get<Details>('settlementPort', `${service}/GetAppRptDtlOuActivity`, { Id }),
  rankColumns: () => [
    amount('commissionAmountSettlement', 'commissionSettled', '佣金已结算'),
    amount('commissionAmountEstimated', 'commissionOpen', '佣金未结算'),
    amount('integralAmountSettlement', 'integralSettled', '积分已结算'),
    amount('integralAmountEstimated', 'integralOpen', '积分未结算'),
  ],
}
