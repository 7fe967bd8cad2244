import type { Text, Translate } from '@/api'
import { dialogs, hasPage, stored, type PageStack } from '@/platform'
import { clearMailboxes } from '../messages/mailboxes'
import { guide } from '../guide/session'

/** A function for guides, offered in their menu and as a shortcut on their home page. */
export interface GuiderFunction {
  label: string
  language: string
  /** The code of the right that it needs. Those without one are for managers. */
  perssion: string
  address: () => string
}

const makeEntry = (
  language: string,
  label: string,
  perssion: string,
  address: string | (() => string),
): GuiderFunction => ({
  label,
  language,
  perssion,
  address: typeof address === 'string' ? () => `/pages/guider/${address}` : address,
})

const functions: GuiderFunction[] = [
  makeEntry('myorders', '我的订单', 'guider_order', 'myorder/myorder'),
  makeEntry('mycardscoupons', '我的卡券', 'guider_card', 'mycard/mycard'),
  makeEntry('myevents', '我的活动', 'guider_activity', 'myactivity/myactivity'),
  makeEntry('myperformance', '我的业绩', 'guider_performance', 'myperformance/myperformance?id=1'),
  makeEntry('marketingeffect', '营销效果', 'guider_marketing', 'marketcampaign/marketcampaign'),
  makeEntry('SalesPitchLibrary', '话术宝典', 'guider_storytelling', 'wordBook/wordBook?NoApp=true'),
  makeEntry('newgroupsending', '新建群发', 'guider_group', 'newMassDistribution/newMassDistribution'),
  makeEntry('TaskManagement', '任务管理', 'guider_task', 'taskManage/taskManage'),
  makeEntry('mycommission', '我的佣金', 'guider_earnings', 'myEarnings/myEarnings'),
  makeEntry('MyPoints', '我的积分', 'mypoints', 'mypoints/mypoints'),
  makeEntry('MyGrouping', '我的分组', 'guider_mygroup', 'customerGrouping/customerGrouping'),
  makeEntry('MemberAnalysis', '会员分析', 'guider_analysisConsumption', 'consumptionAnalysis/consumptionAnalysis'),
  makeEntry('InvitationCode', '邀请码', '', 'recruitTo/recruitToShare'),
  makeEntry('GradeCenter', '等级中心', '', 'gradeCenter/gradeCenter'),
  makeEntry('MyTeam', '我的团队', '', 'gradeCenter/myTeam'),
  makeEntry('ActivityCodeWriteoff', '活动码核销', 'guider_codeScanningVerification', 'activeScanning/activeScanning'),
  makeEntry(
    'VoucherWriteoff',
    '优惠券核销',
    'guider_promotionalCodeVerification',
    'promotionalCodeVerification/promotionalCodeVerification?isshop=0',
  ),
  makeEntry('MyAppointment', '我的预约', 'guider_booking', 'myBooking/myBooking'),
  makeEntry(
    'Wechat_Moments',
    '朋友圈',
    'guider_WechatMoments',
    () => `/pages/guider/wechatMoments/wechatMoments?employeeCode=${encodeURIComponent(guide.record.userId ?? '')}`,
  ),
]

/** The functions that the guide may use and that have a page. */
export const guiderFunctions = () =>
  functions.filter(
    ({ perssion, address }) => (perssion ? guide.can(perssion) : !!guide.record.isManager) && hasPage(address()),
  )
/** Some of them start a new message, which must not contain anything of the last one. */
export function openFunction(stack: PageStack, { address }: GuiderFunction) {
  clearMailboxes()
  return stack.open(address())
}
/** Opens a function if the guide has the right to it, and otherwise says so. */
export function openAllowed(stack: PageStack, perssion: string, address: string, t: Translate) {
  if (!perssion || guide.can(perssion)) return stack.open(address)
  return dialogs.alert({ title: t('Tips', '提示'), content: t('FeatureNoEnabled', '功能尚未启用') })
}
/** Functions for managers have no code of their own. */
export const codeOf = ({ perssion, language }: GuiderFunction) => perssion || language
export const functionText = ({ language, label }: GuiderFunction): Text => [language, label]

/** The shortcuts on the home page, in the guide's order. They belong to the device: the next guide finds them. */
const entrance = stored<Pick<GuiderFunction, 'label'>[]>('entrance', { in: 'local', until: 'removed' })

export const shortcuts = {
  get() {
    const offered = guiderFunctions()
    return (entrance.get() ?? []).flatMap(({ label }) => offered.find((entry) => entry.label === label) ?? [])
  },
  /** Keeps other guides' shortcuts, to which this guide has no right. */
  set(chosen: GuiderFunction[]) {
    const offered = guiderFunctions().map(({ label }) => label)
    const others = (entrance.get() ?? []).filter(({ label }) => !offered.includes(label))
    entrance.set([...chosen, ...others].map(({ label }) => ({ label })))
  },
}
