import { money } from '../engine/views'
import { refuse, type Fields } from '../service'
import type { World } from '../world'
import { freePayment, spendOn } from '../till/gateway'
import { kindName } from '../till/takings'
import { paymentMethods } from '../till/tills'
import { shops } from '../world/shops'
import { balances, free } from './cards'
import { heldPoints } from './holds'
import { addPoints, members } from './people'
import { momentOf } from '../world/clock'

/** A movement on a member's account. `billTypeId`: 2 a top-up. */
export interface Recharge extends Fields {
  id: number
  billNo: string
  billTypeId: number
  channelId: number
  ouId: number
  rechargeTime: string
}
export const recharges = (world: Pick<World, 'keep'>) => world.keep('recharges', () => [] as Recharge[])

/** An amount that a till has taken for a service. The handover counts it beside the sales. */
type Service = Pick<Recharge, 'billTypeId' | 'channelId' | 'rechargeTime'> & Fields
const otherServices = (world: Pick<World, 'keep'>) => world.keep('otherServices', () => [] as Service[])
/** Everything that shops have taken for members' accounts, cards and vouchers. */
export const services = (world: Pick<World, 'keep'>): Service[] => [...recharges(world), ...otherServices(world)]
/** Gift cards and vouchers that were sold. */
export function recordServiceSale(world: World, { shopId, counterId, cashierId, posShiftId, payments }: Fields) {
  otherServices(world).push({
    billTypeId: 2,
    channelId: Number(shopId),
    rechargeTime: new Date().toISOString(),
    counterId,
    cashierId,
    posShiftId,
    payments: payments ?? [],
  })
}

/** 10 points for each 100. */
export const gradeRule = { depositAmount: 100, depositPresentIntegral: 10 }

const activities = [
  {
    activityId: 2,
    activityName: '充 1000 送 150',
    from: 1000,
    persentNote: '另送 100 积分和一张优惠券',
    persentAmount: 150,
    persentIntegral: 100,
    presentCouponAndCountList: [{ couponId: 1, couponQty: 1 }],
  },
  {
    activityId: 1,
    activityName: '充 500 送 50',
    from: 500,
    persentNote: '赠送金额当天可用',
    persentAmount: 50,
    persentIntegral: 0,
    presentCouponAndCountList: [],
  },
]
/** The bonus for a top-up, the best first. */
export const activitiesFor = (amount: number) =>
  activities
    .filter(({ from }) => amount >= from)
    .map(({ from: _from, ...activity }) => ({ ...activity, effectiveDays: 365 }))

export function recharge(world: World, input: Fields) {
  const amount = Number(input.rechargeAmount)
  const member = members(world).find(({ id }) => id === Number(input.memberId)) ?? refuse('会员不存在')
  if (!Number.isInteger(amount) || amount <= 0) refuse('充值金额必须是正整数')
  const payments = (input.rechargeTypes as Fields[] | undefined) ?? []
  if (payments.reduce((sum, { payAmount }) => sum + Number(payAmount), 0) !== amount) refuse('支付金额与充值金额不一致')
  const sentActivity = input.presentForActivityRecharge as Fields | null
  const activity =
    sentActivity &&
    (activitiesFor(amount).find(({ activityId }) => activityId === sentActivity.activityId) ??
      refuse('充值活动已结束或不适用于该金额'))
  const { depositAmount, depositPresentIntegral } = gradeRule
  const gradePoints = amount < depositAmount ? 0 : Math.round((amount / depositAmount) * depositPresentIntegral)
  const sentPoints = Number(input.presentIntegralForGrade ?? 0)
  if (
    // A till that couldn't load the offers gives nothing.
    ![0, gradePoints].includes(sentPoints) ||
    Number(sentActivity?.persentAmount ?? 0) !== (activity?.persentAmount ?? 0) ||
    Number(sentActivity?.persentIntegral ?? 0) !== (activity?.persentIntegral ?? 0)
  )
    refuse('赠送与充值活动不符')
  const outTradeNo = payments
    .map(({ payTypeId, payAmount, outTradeNo: number }) =>
      spendOn(world, '会员充值', Number(payTypeId), Math.round(Number(payAmount) * 100), number),
    )
    .join()
  const presentAmount = activity?.persentAmount ?? 0
  let account = balances(world).find(({ code }) => code === member.cardCode)
  if (!account) balances(world).push((account = { code: member.cardCode, name: '储值', balance: 0 }))
  const orgAmount = account.balance
  account.balance = money(orgAmount + amount + presentAmount)
  const presentIntegral = sentPoints + (activity?.persentIntegral ?? 0)
  addPoints(world, member, presentIntegral, '充值赠送')
  const all = recharges(world)
  const record: Recharge = {
    id: all.length + 1,
    billNo: `CZ${String(all.length + 1).padStart(6, '0')}`,
    billTypeId: 2,
    billTypeIdTValue: '充值',
    cardCode: member.cardCode,
    memberName: member.memberName,
    moblie: member.mobile,
    orgAmount,
    rechargeAmount: amount,
    presentAmount,
    presentIntegral,
    amount: account.balance,
    channelId: Number(input.channelId),
    ouId: Number(input.ouId),
    channelId_ShopName: shops().find(({ id }) => id === Number(input.channelId))?.shopName ?? '',
    rechargeTime: new Date().toISOString(),
    personnelId: input.personnelId,
    personnelName: input.personnelName,
    createBy: input.createBy,
    outTradeNo,
    // The number that the wallet itself gives the payment.
    transNo: outTradeNo && `W${outTradeNo}`,
    refBillNo: '',
    counterId: input.counterId,
    cashierId: input.cashierId,
    posShiftId: input.posShiftId,
    payments: payments.map(({ paymentId, payAmount }) => ({ paymentId, payAmount })),
    ...Object.fromEntries(payments.map(({ paymentId, payAmount }) => [paymentId, payAmount])),
  }
  all.unshift(record)
  return { billCode: record.billNo, channelId: record.channelId, ouId: record.ouId }
}

/** Reverses a top-up with its bonus, once, if the member hasn't spent it. */
export function reverse(world: World, { billNo, ...till }: Fields, createBy: string) {
  const all = recharges(world)
  const record = all.find((one) => one.billNo === billNo) ?? refuse('充值记录不存在')
  if (record.billTypeId !== 2 || record.refBillNo) refuse(`${record.billNo} 不能红冲`)
  const account = balances(world).find(({ code }) => code === record.cardCode)!
  const creditedAmount = money(Number(record.rechargeAmount) + Number(record.presentAmount))
  // Money that is held for a sale counts as spent.
  if (free(world, account) < creditedAmount) refuse('会员余额不足，不能红冲')
  const member = members(world).find(({ cardCode }) => cardCode === record.cardCode)!
  const points = Number(record.presentIntegral)
  if (member.integral - heldPoints(world, member) < points) refuse('赠送积分已使用，不能红冲')
  const orgAmount = account.balance
  account.balance = money(orgAmount - creditedAmount)
  addPoints(world, member, -points, '充值红冲')
  freePayment(world, record.outTradeNo)
  record.refBillNo = `CZ${String(all.length + 1).padStart(6, '0')}`
  all.unshift({
    ...record,
    // The refund counts for the current shift.
    counterId: till.counterId ?? record.counterId,
    cashierId: till.cashierId ?? record.cashierId,
    posShiftId: till.posShiftId ?? record.posShiftId,
    id: all.length + 1,
    billNo: record.refBillNo as string,
    refBillNo: record.billNo,
    billTypeId: 3,
    billTypeIdTValue: '充值红冲',
    orgAmount,
    amount: account.balance,
    rechargeAmount: -Number(record.rechargeAmount),
    presentAmount: -Number(record.presentAmount),
    presentIntegral: -points,
    rechargeTime: new Date().toISOString(),
    createBy,
  })
  return true
}

/** The amounts for members' accounts, cards and vouchers of a shop's tills, by payment method. */
export function depositTotals(world: World, input: Fields) {
  const from = momentOf(input.beginDate)
  const end = momentOf(input.endDate)
  // The last second of the period is included.
  const until = end % 1000 ? end : end + 1000
  const shop = shops().find(({ shopCode }) => shopCode === input.shopCode)
  const fits = (asked: unknown, value: unknown) => !Number(asked) || Number(asked) === Number(value)
  const records = services(world).filter((record) => {
    const at = Date.parse(record.rechargeTime)
    return (
      record.channelId === shop?.id &&
      at >= from &&
      at < until &&
      fits(input.posShiftId, record.posShiftId) &&
      fits(input.counterid, record.counterId) &&
      fits(input.cashierid, record.cashierId)
    )
  })
  // Reversed top-ups were refunded to the customer, so they count negative.
  const paid = records.flatMap(({ payments, billTypeId }) =>
    (payments as Fields[]).map((one) => ({ ...one, payAmount: billTypeId === 2 ? one.payAmount : -one.payAmount })),
  )
  return paymentMethods.flatMap(({ id, payTypeid, paymentName, currencyId, currencyName }) => {
    const amount = paid
      .filter(({ paymentId }: Fields) => Number(paymentId) === id)
      .reduce((sum, { payAmount }) => money(sum + Number(payAmount)), 0)
    return amount
      ? [
          {
            payType: payTypeid,
            payTypeName: kindName(payTypeid),
            paywayId: id,
            paywayName: paymentName,
            currencyId,
            currencyName,
            amount,
          },
        ]
      : []
  })
}
