import { call, type Translate } from '@/api'
import { guide } from '@/guider/guide'
import { guideRateForm } from '@/guider/requests'
import type { Figure } from '@/reports/shown'
import { kept } from '@/store'

/** The guide's figures, as the guide service returns them. */
export interface HomeData {
  todaySaleAmount: number
  todayBillCount: number
  todayPerformanceAmount: number
  estimatedAmount: number
  todayNewFanQty: number
  todayNewMemberQty: number
  todayNewMemberFanChgRate: number
  todayMemberSaleRate: number
  todayMemberSaleAmoutRate: number
  monthNewMemberCompletionRate: number
  monthDefeatRate: number
}

const ask = () => call.post<HomeData>('wx', 'GuiderV2/HomePage', { shopId: guide.shopId })
/** Stored with the token of the request, since another account may sign in meanwhile. */
let earlyRequest: { token?: string; data: Promise<HomeData> } | undefined
const token = () => kept.Authorization.get()

/** Loaded together with the guide's rights, since every guide needs them right after signing in. */
export function askHomeAhead() {
  const data = ask()
  earlyRequest = { token: token(), data }
  data.catch(() => {})
}
export function askHome() {
  const earlyData = earlyRequest?.token === token() ? earlyRequest?.data : undefined
  earlyRequest = undefined
  return earlyData ?? ask()
}

export const todayFigures = (data: HomeData | undefined, t: Translate): Figure[] => [
  { text: t('salesAmount', '销售额'), value: data?.todaySaleAmount, form: 'money' },
  { text: t('billCount', '单数'), value: data?.todayBillCount },
  { text: t('performanceAmount', '业绩'), value: data?.todayPerformanceAmount, form: 'money' },
  { text: t('estimatedCommission', '预估佣金'), value: data?.estimatedAmount, form: 'money' },
]

export const monthFigures = (data: HomeData | undefined, t: Translate): Figure[] => [
  { text: t('newMembersToday', '今日新增会员'), value: data?.todayNewMemberQty },
  { text: t('newFansToday', '今日新增粉丝'), value: data?.todayNewFanQty },
  { text: t('newCustomersChange', '新增较昨日'), value: data?.todayNewMemberFanChgRate, form: guideRateForm },
  { text: t('memberBillsRate', '会员单数占比'), value: data?.todayMemberSaleRate, form: guideRateForm },
  { text: t('memberAmountRate', '会员销售占比'), value: data?.todayMemberSaleAmoutRate, form: guideRateForm },
  { text: t('newMemberTarget', '本月拉新完成率'), value: data?.monthNewMemberCompletionRate, form: guideRateForm },
  { text: t('outperformed', '本月超过的同事'), value: data?.monthDefeatRate, form: guideRateForm },
]
