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
  isMemberVerified,
  isReserved,
  hasBenefits,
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
  const benefitsBefore = usedBenefits()
  const salesType = sale.currentSalesType
  const customer = member() ?? ({ coupons: [], integral: 0 } as unknown as Member)
  /** What the goods cost. The answer about their promotions may come while the member chooses. */
  const payamount = computed(() => Number(order().payamount))

  const ownCoupons = ref<Coupon[]>([...(customer.coupons ?? [])])
  const brandCoupons = ref<Coupon[]>([...(customer.thirdMemberDetail?.coupons ?? [])])
  const allCoupons = computed(() => [...ownCoupons.value, ...brandCoupons.value])
  const chosenCodes = ref(benefitsBefore.coupons.map(({ couponCode }) => couponCode))
  const foundCode = ref('')

  const rules = (customer.integralExchtacticCash ?? []).filter((rule) => rule.exchCashEnabled)
  const rule = ref<CashRule | null>(benefitsBefore.rule ?? rules[0] ?? null)
  const points = ref(benefitsBefore.points ? String(benefitsBefore.points) : '')
  const available = computed(
    () =>
      (rule.value?.platformCode
        ? customer.thirdMemberDetail?.integral
        : (customer.backupsAvailableIntegral ?? customer.integral)) ?? 0,
  )
  const pointsAmount = computed(() => (rule.value ? computingIntegral(Number(points.value), rule.value).amount : 0))
  const maxPoints = computed(() => (rule.value ? mostPoints(rule.value, payamount.value, available.value) : 0))
  const tab = ref<'own' | 'points' | 'brand'>(couponsPay() ? 'own' : 'points')
  const verifying = ref(false)

  const isExchange = ({ couponTypeid }: Coupon) => couponTypeid === couponKinds.exchange
  /** A coupon for goods that is in no member's list: it holds until another one takes its place. */
  const unlistedCoupons = benefitsBefore.coupons.filter(
    (coupon) =>
      coupon === exchangeCoupon() && !allCoupons.value.some(({ couponCode }) => couponCode === coupon.couponCode),
  )
  const selection = computed(() => {
    const coupons = allCoupons.value.filter(({ couponCode }) => chosenCodes.value.includes(couponCode))
    return {
      coupons: coupons.some(isExchange) ? coupons : [...coupons, ...unlistedCoupons],
      points: Number(points.value) || 0,
      rule: rule.value,
    }
  })
  const usesOwn = ({ coupons, points: used }: typeof benefitsBefore) =>
    used > 0 || coupons.some((coupon) => !unlistedCoupons.includes(coupon))

  function switchingOffers(newTab: typeof tab.value) {
    const refusal = newTab === 'points' ? pointsRefusal(customer, t) : couponsRefusal(t)
    if (refusal) toast(refusal)
    else tab.value = newTab
  }

  function toggle(coupon: Coupon) {
    chosenCodes.value = toggled(chosenCodes.value, coupon, allCoupons.value)
  }

  function take(coupon: Coupon, isBrand: boolean) {
    foundCode.value = coupon.couponCode
    tab.value = isBrand ? 'brand' : 'own'
    if (!couponsFor([coupon], salesType).length) return toast(t('couponOtherSale', '该券不适用于当前销售类型'))
    if (!chosenCodes.value.includes(coupon.couponCode)) toggle(coupon)
  }

  /** A coupon by its code. It has to be this member's. */
  async function searchCouponClick(code: string) {
    if (!code) return
    // The coupon would be used up, and pay for nothing.
    const refusal = couponsRefusal(t)
    if (refusal) return toast(refusal)
    const known = allCoupons.value.find(({ couponCode }) => String(couponCode).toLowerCase() === code.toLowerCase())
    if (known) return take(known, brandCoupons.value.includes(known))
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
      if (!allCoupons.value.some(({ couponCode }) => couponCode === coupon.couponCode))
        (isBrand ? brandCoupons : ownCoupons).value.push(asCoupon(coupon))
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
        applyBenefits(selection.value, { coupons: ownCoupons.value, brandCoupons: brandCoupons.value }, t),
      )
      await backTo()
    } catch (error) {
      showError(error)
    }
  }

  async function cleanActivities() {
    const chosenBenefits = selection.value
    if (isReserved(chosenBenefits) || (!usesOwn(chosenBenefits) && !usesOwn(benefitsBefore))) return backTo()
    if (!hasBenefits(chosenBenefits)) {
      dropBenefits()
      return backTo()
    }
    if (salesType !== saleTypes.forCoupon && chosenBenefits.points > available.value)
      return toast(t('InsufficientPointsAvailable', '可用积分不足'))
    if (chosenBenefits.coupons.some((coupon) => coupon.regularSaleEnabled) && !(await agreesToRegularPrices(t))) return
    const fault =
      (chosenBenefits.points > 0 &&
        chosenBenefits.rule &&
        pointsFault(
          chosenBenefits.points,
          chosenBenefits.rule,
          { payamount: payamount.value, coupons: chosenBenefits.coupons },
          t,
        )) ||
      (salesType !== saleTypes.forCoupon && termsFault(chosenBenefits.coupons, t)) ||
      VerifyCouponMinDiscount(chosenBenefits.coupons, cart(), discountDecimals(), t) ||
      discountFault(chosenBenefits.coupons, cart(), t)
    if (fault) return toast(fault)
    const exchanged = chosenBenefits.coupons.find(isExchange)
    if (exchanged && !(await agreesToNewCoupon(exchanged.couponCode, t))) return
    if (isMemberVerified()) return seMemberBenefitsu()
    verifying.value = true
  }

  return {
    customer,
    tab,
    ownCoupons: computed(() => couponsFor(ownCoupons.value, salesType)),
    brandCoupons: computed(() => couponsFor(brandCoupons.value, salesType)),
    chosenCodes,
    foundCode,
    selection,
    rules,
    rule,
    points,
    available,
    pointsAmount,
    maxPoints,
    payamount,
    verifying,
    switchingOffers,
    toggle,
    searchCouponClick,
    seMemberBenefitsu,
    cleanActivities,
  }
}
