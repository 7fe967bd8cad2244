import { call } from '@/api'
import type { Member } from '@/members'
import { searchMemberInfo } from '@/pos/members'
import { till, type Payment } from '@/pos/sale'
import { createService } from '@/tillServices'
import { kept } from '@/store'
import { totalsOf, type Offer, type OfferKind } from './offer'

/** An unfinished exchange of points for vouchers. */
export interface Exchange {
  kind: OfferKind
  offers: Offer[]
  member: Pick<Member, 'id' | 'cardCode' | 'memberName'> & { ouId: unknown; platformCode: string }
  /** The salesperson. */
  personalid: number
  /** The number under which the points are held. */
  guid: string
  /** The member's coupons before the exchange: any others come from it. */
  known: string[]
}

export const exchange = createService<Exchange>({
  name: 'voucherExchange',
  due: ({ offers }) => totalsOf(offers).totalMoney,
  refundOf: '领券中心',
  refundReason: (t) => t('VoucherIssuanceFailed', '发券失败'),
})

const groupId = () => kept.USER_INFO.get()?.groupId
const ouId = () => kept.ouId.get()

/** The till's data, as both kinds of exchange need it. */
function counter({ personalid }: Exchange) {
  const { shopId, counterId, cashierId, shiftId, shiftCode } = till()
  return {
    channelType: 1,
    channelId: shopId,
    plantformId: 2,
    isCheck: true,
    counterid: counterId,
    cashierid: cashierId,
    personalid,
    classCode: shiftCode,
    posShiftId: shiftId,
  }
}
const paidBy = (payment?: Payment) => payment && { paymentId: payment.paymentId, payTypeid: payment.payTypeid }

const couponsOf = ({ offers }: Exchange, payment?: Payment) =>
  offers.map(({ number, extraAmount, groupId: group, tacticId, couponId, integral }) => ({
    qty: number,
    amount: extraAmount,
    groupId: group,
    tacticId,
    couponId,
    integral,
    ...paidBy(payment),
  }))
const bagsOf = ({ offers }: Exchange, payment?: Payment) =>
  offers.map(({ number, extraAmount, tacticId, couponBagId, integral }) => ({
    qty: number,
    amount: extraAmount,
    groupId: groupId(),
    tacticId,
    couponBagId,
    integral,
    ...paidBy(payment),
  }))

interface Checked {
  isSuccess: boolean
  guid?: string
  message?: string
  /** 1: the held points have been released. */
  msgCode?: number
}

/** Holds the points of an exchange; with a `guid` it asks whether they are held still. */
export function checkExchange(job: Exchange) {
  const { member, kind, guid } = job
  const common = {
    ...(guid && { guid }),
    groupId: groupId(),
    ouId: ouId(),
    memberId: member.id,
    isOccupy: true,
    plantformCode: member.platformCode,
  }
  return kind === 1
    ? call.post<Checked>(
        'crmPort',
        'CrmCouponSend/IntegralExchtacticCouponCheck',
        { ...common, memberCenterOuId: member.ouId, coupons: couponsOf(job) },
        { quiet: true },
      )
    : call.post<Checked>(
        'crmPort',
        'CrmIntegralExchangeManagement/ExchangeCouponBagForTacticCheck',
        { ...common, ...counter(job), couponBags: bagsOf(job) },
        { quiet: true },
      )
}

/** Gives the vouchers, and takes the points. */
export async function redeem(job: Exchange, payment?: Payment) {
  const { member, kind, guid } = job
  const common = { guid, ouId: ouId(), memberId: member.id, ...counter(job), plantformCode: member.platformCode }
  if (kind === 1) {
    const body = {
      ...common,
      groupId: groupId(),
      memberCenterOuId: member.ouId,
      createBy: 'string',
      coupons: couponsOf(job, payment),
    }
    await call.post('crmPort', 'CrmIntegralExchangeManagement/IntegralExchange', body, { quiet: true })
  } else {
    await call.post(
      'crmPort',
      'CrmIntegralExchangeManagement/ExchangeCouponBagForTactic',
      { ...common, isOccupy: true, couponBags: bagsOf(job, payment) },
      { quiet: true },
    )
  }
  return true
}

/** Whether the member has got new coupons: of each kind as many as were asked for, or one for each bag. */
export async function isRedeemed({ kind, offers, member, known }: Exchange) {
  const newCoupons = ((await searchMemberInfo(member.cardCode))?.coupons ?? []).filter(
    ({ couponCode }) => !known.includes(couponCode),
  )
  const hasAll =
    kind === 1
      ? offers.every(
          ({ couponId, number }) => newCoupons.filter((coupon) => coupon.couponId === couponId).length >= number,
        )
      : newCoupons.length >= totalsOf(offers).totalCardNumber
  return hasAll || undefined
}

export const pointRelease = ({ member, guid }: Exchange) =>
  call.post(
    'crmPort',
    `CrmIntegralExchangeManagement/IntegralInfoReleaseByGuId?memberId=${encodeURIComponent(member.id)}&respondCode=${encodeURIComponent(guid)}`,
    {},
    { quiet: true },
  )
