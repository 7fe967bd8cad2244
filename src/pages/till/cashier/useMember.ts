import { thousandFilter } from '@/common'
import { ref, watch } from 'vue'
import { useAlone, useLoaded } from '@/components'
import { hasMemberSystem } from '@/members'
import { toast, usePage, withLoading } from '@/platform'
import { DigitalTypeParameters, useTillTexts } from '@/pos/counter'
import { enterExchange } from '@/pos/coupons'
import {
  automaticMemberCouponIntegralUse,
  benefitsFault,
  mayTakeMember,
  member,
  pendingWishes,
  returnAssociateCardMember,
  searchMemberInfo,
  useWishes,
} from '@/pos/members'
import { lastSale } from '@/pos/orders'
import { offerAgain } from '@/pos/promotions'
import { cart, order, salesman } from '@/pos/sale'

/** Everything about the till's customer: known by card or phone, new, or none at all; with benefits and wishes. */
export function useMember() {
  const { stack, isShown } = usePage()
  const t = useTillTexts()
  const asks = ref<'member' | 'exchange' | 'wish'>()
  const code = ref('')
  const remark = ref('')
  const { busy, alone } = useAlone()

  /** Opens the member, or asks for one. The till asks by itself only where the shop wants each customer to be asked. */
  function tapSearchMember(force = false) {
    if (!mayTakeMember()) return
    if (member()) return void stack.open('/pages/mobilePOS/member/membershipInformation')
    if (!salesman()) return toast(t('PleaseChooseASalesperson', '请选择营业员'))
    if (!force && (DigitalTypeParameters('SD0182') === 0 || !hasMemberSystem())) return
    asks.value = 'member'
  }

  function getToMemberBenefits() {
    const refusal = benefitsFault(t)
    if (refusal) toast(refusal)
    else void stack.open('/pages/mobilePOS/memberCoupons/memberCoupons')
  }

  /**
   * Everything that is scanned while the till asks for a code. A cashier may go on with the goods: codes that were no
   * card or coupon belong in the cart.
   */
  let scannedCodes: string[] = []
  /** The last code that was looked up. The next scan takes its place in the field. */
  let triedCode = ''
  /** What this sale has looked up as a card or a coupon. */
  const lookedUpCodes = new Set<string>()
  watch(order, () => lookedUpCodes.clear(), { flush: 'sync' })
  /**
   * Closes the question and forgets all scans of the code that answered it. Nothing seems to happen when a card is
   * scanned, so many are scanned twice.
   */
  function answeredBy(text: string) {
    scannedCodes = scannedCodes.filter((other) => other !== text)
    asks.value = undefined
  }

  const find = (text: string) =>
    alone(() =>
      withLoading(t('gettingMember', '会员获取中，请稍后'), async () => {
        lookedUpCodes.add(text)
        const found = await searchMemberInfo(text).finally(() => (triedCode = text))
        if (!found) return toast(t('memberUnknown', '没有找到该会员'))
        await returnAssociateCardMember(found)
        await offerAgain(t)
        answeredBy(text)
      }),
    )

  /** Passes on an unknown phone number, so that it needn't be typed again. */
  function register() {
    asks.value = undefined
    void stack.open('/pages/mobilePOS/memberRegistration/memberRegistration', { handed: { mobile: code.value.trim() } })
  }

  const exchange = (text: string) =>
    alone(async () => {
      lookedUpCodes.add(text)
      const refusal = await withLoading(t('BeingQueried', '正在查询，请稍候'), () => enterExchange(text, t))
      if (refusal) toast(refusal)
      else answeredBy(text)
    })

  /** Notes goods that are out of stock for the member, instead of selling them. */
  function wish() {
    if (!member()) toast(t('wishNeedsMember', '请先录入会员，再登记缺货'))
    else if (cart().some(({ qty }) => qty < 0)) toast(t('noWishBesideReturn', '这一单有退回的商品，不能登记缺货'))
    else if (cart().length) asks.value = 'wish'
  }
  const registration = useWishes(t)
  const sendWish = () =>
    alone(async () => {
      if (!(await registration.returnShortageRegistrationRemarks(remark.value))) return
      remark.value = ''
      asks.value = undefined
      toast(t('wishSaved', '已登记'), { icon: 'success' })
    })

  // Goods that the new member waits for may have come.
  const { result: wishes, load: loadWishes } = useLoaded(
    async () => {
      const { cardCode } = member() ?? {}
      return cardCode ? pendingWishes({ cardCode }) : []
    },
    () => {},
  )
  watch(
    () => member()?.cardCode,
    () => {
      // The remark and the wishes were the last customer's.
      remark.value = ''
      wishes.value = []
      void loadWishes()
    },
  )
  // Points can't pay more than the goods are worth, nor than their rule allows.
  watch(
    () => order().payamount,
    () => {
      const usedPoints = automaticMemberCouponIntegralUse(t)
      if (usedPoints !== undefined)
        toast(
          usedPoints
            ? t('pointsFollow', '使用的积分已随商品调整为 {0}', thousandFilter(usedPoints))
            : t('pointsGone', '应付金额不足，已取消使用积分'),
        )
    },
  )
  // Asks for the next customer's card.
  watch(
    () => lastSale.value?.billCode,
    // After a restart the member may be known already. Without a salesperson, the page asks once one is chosen.
    (sold) => sold && salesman() && !cart().length && !member() && tapSearchMember(),
  )

  /** A code that is scanned while the till asks for one. The camera isn't needed any more. */
  function take(scannedCode: string) {
    if (!isShown.value) void stack.back()
    // A scanned card replaces a number that was begun by hand, and goods scanned after it don't replace the card.
    const hasUntriedScan = code.value !== triedCode && scannedCodes.includes(code.value)
    scannedCodes.push(scannedCode)
    if (asks.value === 'exchange') void exchange(scannedCode)
    else if (hasUntriedScan) return
    code.value = scannedCode
  }
  return {
    asks,
    code,
    remark,
    wishes,
    busy,
    tapSearchMember,
    getToMemberBenefits,
    find,
    register,
    exchange,
    wish,
    sendWish,
    takeScanned() {
      triedCode = ''
      return scannedCodes.splice(0)
    },
    /** Whether a code was looked up as a card or a coupon. If it isn't goods either, the cart lacks no piece. */
    wasCard: (text: string) => lookedUpCodes.has(text),
    takesCode: () => (asks.value === 'member' || asks.value === 'exchange' ? take : undefined),
  }
}
export type Customer = ReturnType<typeof useMember>
