import { computed, ref } from 'vue'
import { showError } from '@/api'
import {
  couponKinds,
  SearchExchangeCouponCodeDetail,
  type CashRule,
  type Coupon,
  type FoundCoupon,
  type Member,
} from '@/members'
import { toast, withLoading } from '@/platform'
import { discountDecimals } from '@/pos/cart'
import { backTo, useTillTexts } from '@/pos/counter'
import {
  agreesToNewCoupon,
  agreesToRegularPrices,
  couponsFor,
  discountFault,
  exchangeCoupon,
  termsFault,
  toggled,
  VerifyCouponMinDiscount,
} from '@/pos/coupons'
import {
  applyBenefits,
  computingIntegral,
  couponsPay,
  couponsRefusal,
  dropBenefits,
  isProven,
  isReserved,
  isUsed,
  member,
  mostPoints,
  pointsFault,
  pointsRefusal,
  usedBenefits,
} from '@/pos/members'
import { cart, order, sale, saleTypes } from '@/pos/sale'

/** Converts a coupon that was looked up to the form of the member's own ones. */
const asCoupon = ({ couponTypeId, ...coupon }: FoundCoupon): Coupon => ({
  minDiscount: 1,
  isEnableMinDiscount: false,
  doubleDiscountMemberGradeList: [],
  ...coupon,
  couponTypeid: couponTypeId,
  isOccupied: 0,
  extraAmount: coupon.expdAmount,
})

/**
 * The benefits that a member uses in this sale. They are chosen here, and nothing else knows of them before the member
 * system reserves them.
 */
export function useBenefits() {
  const t = useTillTexts()
  const before = usedBenefits()
  const salesType = sale.currentSalesType
  const customer = member() ?? ({ coupons: [], integral: 0 } as unknown as Member)
  /** What the goods cost. The answer about their promotions may come while the member chooses. */
  const payamount = computed(() => Number(order().payamount))

  const own = ref<Coupon[]>([...(customer.coupons ?? [])])
  const brand = ref<Coupon[]>([...(customer.thirdMemberDetail?.coupons ?? [])])
  const all = computed(() => [...own.value, ...brand.value])
  const chosen = ref(before.coupons.map(({ couponCode }) => couponCode))
  const found = ref('')

  const rules = (customer.integralExchtacticCash ?? []).filter((rule) => rule.exchCashEnabled)
  const rule = ref<CashRule | null>(before.rule ?? rules[0] ?? null)
  const points = ref(before.points ? String(before.points) : '')
  const available = computed(
    () =>
      (rule.value?.platformCode
        ? customer.thirdMemberDetail?.integral
        : (customer.backupsAvailableIntegral ?? customer.integral)) ?? 0,
  )
  const worth = computed(() => (rule.value ? computingIntegral(Number(points.value), rule.value).amount : 0))
  const most = computed(() => (rule.value ? mostPoints(rule.value, payamount.value, available.value) : 0))
  const tab = ref<'own' | 'points' | 'brand'>(couponsPay() ? 'own' : 'points')
  const verifying = ref(false)

  const isExchange = ({ couponTypeid }: Coupon) => couponTypeid === couponKinds.exchange
  /** A coupon for goods that is in no member's list: it holds until another one takes its place. */
  const brought = before.coupons.filter(
    (coupon) => coupon === exchangeCoupon() && !all.value.some(({ couponCode }) => couponCode === coupon.couponCode),
  )
  const selection = computed(() => {
    const coupons = all.value.filter(({ couponCode }) => chosen.value.includes(couponCode))
    return {
      coupons: coupons.some(isExchange) ? coupons : [...coupons, ...brought],
      points: Number(points.value) || 0,
      rule: rule.value,
    }
  })
  const usesOwn = ({ coupons, points: used }: typeof before) =>
    used > 0 || coupons.some((coupon) => !brought.includes(coupon))

  function switchingOffers(to: typeof tab.value) {
    const refusal = to === 'points' ? pointsRefusal(customer, t) : couponsRefusal(t)
    if (refusal) toast(refusal)
    else tab.value = to
  }

  function toggle(coupon: Coupon) {
    chosen.value = toggled(chosen.value, coupon, all.value)
  }

  function take(coupon: Coupon, isBrand: boolean) {
    found.value = coupon.couponCode
    tab.value = isBrand ? 'brand' : 'own'
    if (!couponsFor([coupon], salesType).length) return toast(t('couponOtherSale', '该券不适用于当前销售类型'))
    if (!chosen.value.includes(coupon.couponCode)) toggle(coupon)
  }

  /** A coupon by its code. It has to be this member's. */
  async function searchCouponClick(code: string) {
    if (!code) return
    // The coupon would be used up, and pay for nothing.
    const refusal = couponsRefusal(t)
    if (refusal) return toast(refusal)
    const known = all.value.find(({ couponCode }) => String(couponCode).toLowerCase() === code.toLowerCase())
    if (known) return take(known, brand.value.includes(known))
    try {
      // It is assumed that kind 0 finds coupons of every kind.
      const coupon = await withLoading(t('BeingQueried', '正在查询，请稍候'), () =>
        SearchExchangeCouponCodeDetail(code, customer.cardCode, 0),
      )
      if (!coupon) return toast(t('couponUnknown', '没有找到该优惠券'))
      const isBrand = !!coupon.platformCode
      if (
        isBrand ? customer.thirdMemberDetail?.cardCode !== coupon.memberCode : customer.cardCode !== coupon.cardCode
      ) {
        return toast(t('InconsistentCardVoucher', '卡券绑定会员卡号与当前会员卡号不一致'))
      }
      // It may have been found by another code than its number.
      if (!all.value.some(({ couponCode }) => couponCode === coupon.couponCode))
        (isBrand ? brand : own).value.push(asCoupon(coupon))
      take(asCoupon(coupon), isBrand)
    } catch (error) {
      showError(error)
    }
  }

  /** Reserves everything that was chosen, and goes back to the goods. */
  async function seMemberBenefitsu() {
    verifying.value = false
    try {
      await withLoading(t('holdingBenefits', '正在锁定优惠，请稍候'), () =>
        applyBenefits(selection.value, { coupons: own.value, brandCoupons: brand.value }, t),
      )
      await backTo()
    } catch (error) {
      showError(error)
    }
  }

  async function cleanActivities() {
    const wanted = selection.value
    if (isReserved(wanted) || (!usesOwn(wanted) && !usesOwn(before))) return backTo()
    if (!isUsed(wanted)) {
      dropBenefits()
      return backTo()
    }
    if (salesType !== saleTypes.forCoupon && wanted.points > available.value)
      return toast(t('InsufficientPointsAvailable', '可用积分不足'))
    if (wanted.coupons.some((coupon) => coupon.regularSaleEnabled) && !(await agreesToRegularPrices(t))) return
    const fault =
      (wanted.points > 0 &&
        wanted.rule &&
        pointsFault(wanted.points, wanted.rule, { payamount: payamount.value, coupons: wanted.coupons }, t)) ||
      (salesType !== saleTypes.forCoupon && termsFault(wanted.coupons, t)) ||
      VerifyCouponMinDiscount(wanted.coupons, cart(), discountDecimals(), t) ||
      discountFault(wanted.coupons, cart(), t)
    if (fault) return toast(fault)
    const exchanged = wanted.coupons.find(isExchange)
    if (exchanged && !(await agreesToNewCoupon(exchanged.couponCode, t))) return
    if (isProven()) return seMemberBenefitsu()
    verifying.value = true
  }

  return {
    customer,
    tab,
    own: computed(() => couponsFor(own.value, salesType)),
    brand: computed(() => couponsFor(brand.value, salesType)),
    chosen,
    found,
    selection,
    rules,
    rule,
    points,
    available,
    worth,
    most,
    payamount,
    verifying,
    switchingOffers,
    toggle,
    searchCouponClick,
    seMemberBenefitsu,
    cleanActivities,
  }
}
