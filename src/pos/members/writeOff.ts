import { ReportedError } from '@/api'
import { isOpen } from '@/changes'
import {
  isBookedAfterwards,
  UpDateNLIntergral,
  UseMallCouponUsage,
  WriteOffFanCoupons,
  writesOffItself,
} from '@/members'
import { storedFamily } from '@/platform'
import { state } from '@/store'
import { sale } from '../sale/state'
import type { SalesOrder } from '../order/salesOrder'
import { saleTypes, till } from '../sale/sale'
import { benefitsInUse } from './benefitKinds'

/** Of what comes back nothing is used up. */
const returns = saleTypes.withSource
const withoutWriteOff = [...returns, 21, 404, 405, 406]

interface Row {
  couponCode: string
  platformCode?: string
}
const codesOf = (rows: Row[]) => rows.map(({ couponCode }) => couponCode)

/** Coupons that an order has used up, and whose system hasn't said that it knows. */
interface WriteOff {
  /** Those of the mall, or of fans and brands. */
  ofMall?: boolean
  coupons: string[]
  billCode: string
  billDate: string
  /** His card or phone number. */
  customer: string
}
const kept = storedFamily<WriteOff[]>('writeOffs:', { in: 'large', until: 'removed' })
const isSame = (one: WriteOff, other: WriteOff) =>
  one.billCode === other.billCode && one.coupons.join() === other.coupons.join()
/** Where this counter keeps them: an answer may come when another group has signed in. */
const ofCounter = () => kept.of(String(till().counterId)).here()

const underWay: WriteOff[] = []
async function tell(writeOff: WriteOff, own: ReturnType<typeof ofCounter>) {
  if (underWay.some((other) => isSame(other, writeOff))) return
  underWay.push(writeOff)
  const { ofMall, coupons, billCode, billDate, customer } = writeOff
  try {
    await (ofMall ? UseMallCouponUsage(coupons, billCode) : WriteOffFanCoupons(coupons, billDate, customer, billCode))
  } catch (error) {
    // Whoever brought the coupon could pay with it again: its system is told once more.
    if (isOpen(error) || error instanceof ReportedError) return
  } finally {
    underWay.splice(underWay.indexOf(writeOff), 1)
  }
  const left = own.get()?.filter((other) => !isSame(other, writeOff))
  own.set(left?.length ? left : undefined)
}
function tellOwed() {
  const own = ofCounter()
  own.get()?.forEach((writeOff) => void tell(writeOff, own))
}

/** Coupons that a return gives back are free: their system isn't told of their order any more. */
export function forgetWriteOffs(codes: string[]) {
  const own = ofCounter()
  const left = own
    .get()
    ?.map((writeOff) => ({ ...writeOff, coupons: writeOff.coupons.filter((code) => !codes.includes(code)) }))
    .filter(({ coupons }) => coupons.length)
  own.set(left?.length ? left : undefined)
}

const pause = 60_000
/** For as long as a till is open. */
export function followWriteOffs() {
  tellOwed()
  const timer = setInterval(tellOwed, pause)
  return () => clearInterval(timer)
}

/**
 * Tells the member systems what an order has used, where its hold doesn't say so. Nobody waits for it, and nothing that
 * fails undoes the order: each call stands in the chain's log.
 */
export function writeOffBenefits({ sdPosOrderInputDto: order }: SalesOrder) {
  const { billCode, billDate, mbCardCode, memberMobile, mbBrandCode, couponList, extList } = order as unknown as {
    billCode: string
    billDate: string
    mbCardCode: string
    memberMobile: string
    mbBrandCode: string
    couponList: Row[]
    extList: Record<string, unknown>
  }
  const type = sale.currentSalesType
  const isBooked = !withoutWriteOff.includes(type)
  const common = { billCode, billDate, customer: mbCardCode }
  const ofFans = benefitsInUse((kind) => kind.ofFans).map(({ benefit }) => benefit)
  const fans = codesOf(ofFans.filter((coupon) => !writesOffItself(coupon)))
  const ofPhone = Number(state.organizationParameter?.SD0012) === 3
  const used: WriteOff[] = [
    { ...common, coupons: returns.includes(type) ? [] : fans, customer: ofPhone ? memberMobile : mbCardCode },
    { ...common, coupons: isBooked ? codesOf(couponList.filter(isBookedAfterwards)) : [] },
    { ...common, coupons: isBooked ? codesOf(sale.marketCoupon) : [], ofMall: true },
  ].filter(({ coupons }) => coupons.length)
  const own = ofCounter()
  const earlier = own.get()?.filter((other) => !used.some((one) => isSame(one, other))) ?? []
  if (used.length) own.set([...earlier, ...used])
  tellOwed()
  // Points that are told of twice might go twice.
  if (isBooked && isBookedAfterwards({ platformCode: extList.dischargePlatformCode }))
    UpDateNLIntergral(
      mbBrandCode,
      extList[type === saleTypes.forPoints ? 'deductIntegral' : 'dischargeIntegral'] as number,
      billCode,
    ).catch((error) => console.warn('not written off', error))
}
