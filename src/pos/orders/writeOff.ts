import {
  isBookedAfterwards,
  UpDateNLIntergral,
  UseMallCouponUsage,
  WriteOffFanCoupons,
  writesOffItself,
} from '@/members'
import { isRefusal } from '@/changes'
import { state } from '@/store'
import { useTillTexts } from '../counter/texts'
import { createOutbox } from '../counter/outbox'
import { noteSaleProblem } from './lastSale'
import { checkout } from '../sale/checkout'
import { sale } from '../sale/state'
import type { OrderPayment, SalesOrder } from './salesOrder'
import { salesWith, saleTypes } from '../sale/sale'
import { benefitsInUse } from '../cart/benefitKinds'

interface Row {
  couponCode: string
  platformCode?: string
}
const codesOf = (rows: Row[]) => rows.map(({ couponCode }) => couponCode)

/** Coupons that an order has used up, and whose system hasn't said that it knows. */
interface WriteOff {
  /** Vouchers of the mall; without it, coupons of fans and brands. */
  ofMall?: boolean
  coupons: string[]
  billCode: string
  billDate: string
  /** The customer's card or phone number. */
  customer: string
}
const nameOf = ({ billCode, coupons }: WriteOff) => [billCode, ...coupons].join()
/** Coupons that are reported for the first time. Later a refusal may only mean that they are known. */
const justUsed = new Set<string>()

async function send(writeOff: WriteOff) {
  const { ofMall, coupons, billCode, billDate, customer } = writeOff
  const isNew = justUsed.delete(nameOf(writeOff))
  try {
    await (ofMall ? UseMallCouponUsage(coupons, billCode) : WriteOffFanCoupons(coupons, billDate, customer, billCode))
  } catch (error) {
    // Nobody reserves these coupons: another till may have taken one in the same moment.
    if (isNew && isRefusal(error)) {
      const t = useTillTexts()
      const why = (error as Error).message
      noteSaleProblem(
        billCode,
        t('couponNotWrittenOff', '优惠券 {0} 没有核销，请向顾客核实：{1}', coupons.join('、'), why),
      )
    }
    throw error
  }
}
/** Sent until there is an answer: a coupon whose system doesn't know of the sale could pay a second time. */
const writeOffs = createOutbox<WriteOff>('writeOffs:', send)
export const sendWriteOffs = writeOffs.sendAll

/** Removes the reports of coupons that a return gives back: they can be used again. */
export const forgetWriteOffs = (codes: string[]) =>
  writeOffs.change((all) =>
    all
      .map((writeOff) => ({ ...writeOff, coupons: writeOff.coupons.filter((code) => !codes.includes(code)) }))
      .filter(({ coupons }) => coupons.length),
  )

/**
 * Tells the member systems which benefits an order has used, unless their reservation does that. Runs in the background. A
 * failure doesn't undo the order, but each call is in the chain's log. Returns a message if the cashier has to check
 * something.
 */
export function writeOffBenefits({ sdPosOrderInputDto: order }: SalesOrder) {
  const { billCode, billDate, mbCardCode, memberMobile, mbBrandCode, couponList, scPayList, extList } =
    order as unknown as {
      billCode: string
      billDate: string
      mbCardCode: string
      memberMobile: string
      mbBrandCode: string
      couponList: Row[]
      scPayList: OrderPayment[]
      extList: Record<string, unknown>
    }
  const type = sale.currentSalesType
  const isBooked = !salesWith.noWriteOff.includes(type)
  const common = { billCode, billDate, customer: mbCardCode }
  const ofFans = benefitsInUse((kind) => kind.ofFans).map(({ benefit }) => benefit)
  const fans = codesOf(ofFans.filter((coupon) => !writesOffItself(coupon)))
  // What was entered after a voucher may have left nothing for it to pay: then the customer keeps it.
  const hasPaid = (code: string) => scPayList.some(({ balanceNumber, amount }) => balanceNumber === code && amount > 0)
  const ofPhone = Number(state.organizationParameter?.SD0012) === 3
  const used: WriteOff[] = [
    {
      ...common,
      coupons: salesWith.sourceOrder.includes(type) ? [] : fans,
      customer: ofPhone ? memberMobile : mbCardCode,
    },
    {
      ...common,
      coupons: isBooked ? codesOf(couponList.filter(isBookedAfterwards)).filter((code) => !fans.includes(code)) : [],
    },
    { ...common, coupons: isBooked ? codesOf(sale.marketCoupon).filter(hasPaid) : [], ofMall: true },
  ].filter(({ coupons }) => coupons.length)
  for (const writeOff of used) justUsed.add(nameOf(writeOff))
  writeOffs.add(...used)
  const points = Number(extList[type === saleTypes.forPoints ? 'deductIntegral' : 'dischargeIntegral'])
  // The order names a member's rule for points also where none have paid.
  if (!isBooked || !points || !isBookedAfterwards({ platformCode: extList.dischargePlatformCode })) return ''
  const warning = useTillTexts()('pointsMayBeOpen', '积分可能没有核销，请在会员系统中核对 {0}', billCode)
  // Points that are reported twice might be deducted twice: a sale that ended before a restart may have reported them.
  if (checkout.order?.wasForgotten) return warning
  // Nobody reserves them: another till may have taken them in the same moment.
  UpDateNLIntergral(mbBrandCode, points, billCode).catch(() => noteSaleProblem(billCode, warning))
  return ''
}
