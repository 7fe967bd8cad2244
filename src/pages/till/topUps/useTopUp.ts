import { computed, ref, shallowRef } from 'vue'
import { call, showError, useTexts } from '@/api'
import { orNothing } from '@/changes'
import { dialogs, toast, usePage, withLoading } from '@/platform'
import { maySell, useOpenTill } from '@/pos/counter'
import { member as memberOfSale } from '@/pos/members'
import { till } from '@/pos/sale'
import { serviceSalesman } from '@/tillServices'
import { state } from '@/store'
import { gradePoints, sumScore, wholeAmount, type GradeRule } from './bonus'
import type { Activity } from './keys'
import { beginTopUp, topUp } from './topUp'

interface Member {
  groupId: number
  id: number
  gradeId?: number
  gradeName?: string
  cardCode: string
  memberName: string
  moblie?: string
  moblieAreaCode?: string
}

const paymentPage = '/pages/mobilePOS/appMemberrecharge/payment'
const crm = <T>(method: string, query: object, timeout?: number) =>
  call.get<T>('crmPort', method, query, { quiet: true, timeout })

/**
 * A top-up: the member, the amount, and what comes on top of it. It begins with the member of the sale, but may be for
 * another one.
 */
export function useTopUp() {
  const { stack, isShown, onShow } = usePage()
  const t = useTexts('appMemberrecharge')
  const member = shallowRef<Member>()
  const tags = shallowRef<{ id: number; tagName: string }[]>([])
  const denominations = shallowRef<number[]>([])
  const amount = ref(0)
  const rule = shallowRef<GradeRule>()
  const activity = shallowRef<Activity>()
  const isLoadingActivity = ref(false)
  /** The request for the activities has failed. */
  const isBonusUnknown = ref(false)
  /** The rule for the points of the member's grade is being loaded. */
  const isLoadingRule = ref(false)
  const isLoadingBonus = computed(() => isLoadingActivity.value || isLoadingRule.value)
  const points = computed(() => gradePoints(amount.value, rule.value))

  async function getPageData(memberId = 0) {
    const reply = await crm<{ denomination: number }[] | null>('DenominationManagement/GetRechargeDenomination', {
      Platform: 2,
      memberCenterId: till().ouId,
      memberId,
    }).catch(() => null)
    if (memberId === (member.value?.id ?? 0))
      denominations.value = (reply ?? []).map(({ denomination }) => Number(denomination)).sort((a, b) => a - b)
  }

  let latestRequestNo = 0
  /** Asks for the activities of an amount. Only the answer for the present amount counts. */
  async function getActity(timeout?: number) {
    const requestNo = ++latestRequestNo
    activity.value = undefined
    isBonusUnknown.value = false
    isLoadingActivity.value = amount.value > 0 && !!member.value
    if (!amount.value || !member.value) return
    const { ouId, shopId, opAreaId } = till()
    const answer = crm<Activity[] | null>(
      'ActivityRechargeManagement/GetMemberActvityForRecharge',
      {
        MemberId: member.value.id,
        OuId: ouId,
        OpAreaId: opAreaId,
        ChannelTypeid: 1,
        Amount: amount.value,
        ChannelId: shopId,
        MemberCenterId: ouId,
      },
      timeout,
    )
    const offeredActivities = await orNothing(answer).then(
      (found) => found ?? [],
      () => undefined,
    )
    if (requestNo !== latestRequestNo) return
    activity.value = offeredActivities?.[0]
    isBonusUnknown.value = !offeredActivities
    isLoadingActivity.value = false
  }

  function setAmount(now: string | number) {
    amount.value = wholeAmount(now)
    void getActity()
  }

  let latestSearchNo = 0
  /** Forgets the member when another number is typed, even one whose answer is still on its way. */
  function forgetMember() {
    latestSearchNo++
    member.value = undefined
  }

  async function getDataList(text: string) {
    const info = text.trim()
    if (!info) return
    const searchNo = ++latestSearchNo
    try {
      const found = await withLoading(t('gettingMember', '会员获取中，请稍后'), () =>
        crm<Member | null>('MemberManagement/GetMemberInfo', { info, memberCenterId: till().ouId, isNormal: true }),
      )
      if (searchNo !== latestSearchNo) return
      member.value = found?.groupId ? found : undefined
    } catch (error) {
      return showError(error)
    }
    rule.value = undefined
    isLoadingRule.value = false
    tags.value = []
    void getActity()
    const foundMember = member.value
    if (!foundMember) return toast(t('memberUnknown', '没有找到该会员'))
    const isHere = () => member.value === foundMember
    void getPageData(foundMember.id)
    void crm<typeof tags.value | null>('CrmTagManagement/GetCrmMemberTagsByMemberId', {
      memberid: foundMember.id,
    }).then(
      (found) => isHere() && (tags.value = found ?? []),
      () => {},
    )
    if (!foundMember.gradeId) return
    isLoadingRule.value = true
    const found = await crm<GradeRule | null>('MemberGradeManagement/Get', { ID: foundMember.gradeId }).catch(
      () => null,
    )
    if (!isHere()) return
    rule.value = found ?? undefined
    isLoadingRule.value = false
  }

  let wentToPay = false
  useOpenTill(() => {
    // If the payment page is open above this one, it resumes the top-up itself.
    if (isShown.value && topUp.restore()) void stack.open(paymentPage)
    void getPageData()
    const card = memberOfSale()?.cardCode
    if (card) void getDataList(card)
  })
  // The last top-up has been booked: the next one begins anew.
  onShow(() => {
    if (wentToPay && !topUp.open.job) setAmount(0)
    wentToPay = false
  })

  async function confirm() {
    const currentMember = member.value
    if (!currentMember || !amount.value) return toast(t('pleaseCardAndAmount', '请输入充值用户卡号以及充值金额！'))
    if (!maySell('appMemberrecharge')) return toast(t('noRight', '没有权限'))
    const salesman = serviceSalesman.value
    if (!salesman) return toast(t('PersonnelName', '营业员') + t('required', '必填'))
    if (isLoadingBonus.value) return toast(t('bonusComing', '正在查询赠送，请稍候'))
    // The network is usually back by now. The customer is waiting, so this look-up has to be short.
    if (isBonusUnknown.value) await withLoading(t('bonusComing', '正在查询赠送，请稍候'), () => getActity(8_000))
    const withoutBonus = () =>
      dialogs.confirm({
        content: t('topUpWithoutBonus', '没有查到赠送，仍然充值？'),
        confirmText: t('topUpPlain', '充值，不赠送'),
      })
    if (isBonusUnknown.value && !(await withoutBonus())) return
    const { ouId, shopId, counterId, cashierId, cashierName, shiftId } = till()
    const { terminalNo = '', allinpayTerminalNumber = '' } = state.posLogin ?? {}
    const request = {
      groupId: 0,
      billNo: '',
      billTypeId: 2,
      rechargeTypeid: 1,
      rechargeSource: 1,
      memberId: currentMember.id,
      rechargeAmount: amount.value,
      currenctyID: 0,
      presentIntegralForGrade: points.value,
      rechargeDiscount: 1,
      ouId,
      ouCode: '',
      ouName: '',
      shopCode: '',
      shopName: '',
      remark: '',
      channelTypeId: 1,
      channelId: shopId,
      counterId,
      terminalNo,
      allinpayTerminalNumber,
      createBy: cashierName,
      personnelId: salesman.id,
      personnelName: salesman.employeeName,
      rechargeTypes: [],
      presentForActivityRecharge: activity.value ?? null,
      cashierId,
      posShiftId: shiftId,
    }
    try {
      await withLoading(t('loading', '加载中'), () => beginTopUp(request, currentMember))
      wentToPay = true
      await stack.open(paymentPage)
    } catch (error) {
      showError(error)
    }
  }
  return {
    member,
    tags,
    denominations,
    amount,
    activity,
    isLoadingBonus,
    isBonusUnknown,
    getActity,
    points: computed(() => sumScore(points.value, activity.value)),
    setAmount,
    getDataList,
    forgetMember,
    confirm,
  }
}
