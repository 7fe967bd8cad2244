import { thousandFilter } from '@/common'
import { ref, watch } from 'vue'
import { useAlone, useAsked } from '@/components'
import { hasMemberSystem } from '@/members'
import { toast, usePage, withLoading } from '@/platform'
import { DigitalTypeParameters, useTillTexts } from '@/pos/counter'
import { enterExchange } from '@/pos/coupons'
import {
  automaticMemberCouponIntegralUse,
  benefitsFault,
  mayTakeMember,
  member,
  openWishes,
  returnAssociateCardMember,
  searchMemberInfo,
  useWishes,
} from '@/pos/members'
import { lastSale } from '@/pos/orders'
import { offerAgain } from '@/pos/promotions'
import { cart, order, salesman } from '@/pos/sale'

/** The till's way to its customer: known by card or phone, new, or nobody; with benefits, and with wishes. */
export function useMember() {
  const { stack, shown } = usePage()
  const t = useTillTexts()
  const asks = ref<'member' | 'exchange' | 'wish'>()
  const code = ref('')
  const remark = ref('')
  const { busy, alone } = useAlone()

  /** Opens the member, or asks for one. Unasked only where the shop wants each customer to be asked. */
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

  /** Everything that is scanned while the till asks for a code. A cashier may go on with the goods: what was no card or coupon belongs into the cart. */
  let scanned: string[] = []
  /** The last code that was looked up. The next scan takes its place in the field. */
  let tried = ''
  /** What this sale has looked up as a card or a coupon. */
  const lookedUp = new Set<string>()
  watch(order, () => lookedUp.clear(), { flush: 'sync' })
  /** Closes the question by the code that has answered it. Nothing seems to happen when a card is scanned, so many are scanned twice. */
  function answeredBy(text: string) {
    scanned = scanned.filter((other) => other !== text)
    asks.value = undefined
  }

  const find = (text: string) =>
    alone(() =>
      withLoading(t('gettingMember', '会员获取中，请稍后'), async () => {
        lookedUp.add(text)
        const found = await searchMemberInfo(text).finally(() => (tried = text))
        if (!found) return toast(t('memberUnknown', '没有找到该会员'))
        await returnAssociateCardMember(found)
        await offerAgain(t)
        answeredBy(text)
      }),
    )

  /** A phone number that isn't found needn't be entered again. */
  function register() {
    asks.value = undefined
    void stack.open('/pages/mobilePOS/memberRegistration/memberRegistration', { handed: { mobile: code.value.trim() } })
  }

  const exchange = (text: string) =>
    alone(async () => {
      lookedUp.add(text)
      const refusal = await withLoading(t('BeingQueried', '正在查询，请稍候'), () => enterExchange(text, t))
      if (refusal) toast(refusal)
      else answeredBy(text)
    })

  /** Goods that aren't there are noted for the member, in place of a sale. */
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
  const { found: wishes, load: loadWishes } = useAsked(
    async () => {
      const { cardCode } = member() ?? {}
      return cardCode ? openWishes({ cardCode }) : []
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
      const left = automaticMemberCouponIntegralUse(t)
      if (left !== undefined)
        toast(
          left
            ? t('pointsFollow', '使用的积分已随商品调整为 {0}', thousandFilter(left))
            : t('pointsGone', '应付金额不足，已取消使用积分'),
        )
    },
  )
  // The next customer.
  watch(
    () => lastSale.value?.billCode,
    // After a restart the member may be here already; and while nobody sells yet, the page asks once somebody does.
    (sold) => sold && salesman() && !cart().length && !member() && tapSearchMember(),
  )

  /** A code that is scanned while the till asks for one. The camera isn't needed any more. */
  function take(next: string) {
    if (!shown.value) void stack.back()
    // A scanned card replaces a number that was begun by hand, and goods behind it don't replace the card.
    const isOpen = code.value !== tried && scanned.includes(code.value)
    scanned.push(next)
    if (asks.value === 'exchange') void exchange(next)
    else if (isOpen) return
    code.value = next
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
      tried = ''
      return scanned.splice(0)
    },
    /** Whether a code was meant for a card or a coupon: where it is no goods either, no piece is missing. */
    wasCard: (text: string) => lookedUp.has(text),
    takesCode: () => (asks.value === 'member' || asks.value === 'exchange' ? take : undefined),
  }
}
export type Customer = ReturnType<typeof useMember>
