import { ref, watch } from 'vue'
import { showError } from '@/api'
import { toast, usePage, withLoading } from '@/platform'
import { automaticMemberCouponIntegralUse, benefitsRefusal, DigitalTypeParameters, isLocked, lastSale, member, order, returnAssociateCardMember, salesman, searchMemberInfo, useTillTexts } from '@/pos'
import { state } from '@/store'

/** Who is served in these is known from the order that comes back, or doesn't matter. */
const withoutSearch = [9, 11, 16, 19, 406]

/** The till's way to its customer: known by card or phone, new, or nobody. */
export function useMember() {
  const { stack } = usePage()
  const t = useTillTexts()
  const searching = ref(false)
  const busy = ref(false)

  /** Opens the member, or asks for one. Unasked only where the shop wants each customer to be asked. */
  function tapSearchMember(force = false) {
    const type = state.currentSalesType
    if (isLocked() || withoutSearch.includes(type) || (type === 5 && state.returnGoodsDatas)) return
    if (member()) return void stack.open('/pages/mobilePOS/member/membershipInformation')
    if (!salesman()) return toast(t('PleaseChooseASalesperson', '请选择营业员'))
    searching.value = force || DigitalTypeParameters('SD0182') !== 0
  }

  function getToMemberBenefits() {
    const refusal = isLocked() ? t('orderStillOpen', '上一单的结果还没有确认，请先完成收款') : benefitsRefusal(t)
    if (refusal) toast(refusal)
    else void stack.open('/pages/mobilePOS/memberCoupons/memberCoupons')
  }

  async function find(code: string) {
    if (busy.value) return
    busy.value = true
    try {
      await withLoading(t('gettingMember', '会员获取中，请稍后'), async () => {
        const found = await searchMemberInfo(code)
        if (!found) return toast(t('memberUnknown', '没有找到该会员'))
        await returnAssociateCardMember(found)
        searching.value = false
      })
    } catch (error) {
      showError(error)
    } finally {
      busy.value = false
    }
  }

  /** Whoever isn't found by his phone number needn't say it again. */
  function register(mobile: string) {
    searching.value = false
    void stack.open('/pages/mobilePOS/memberRegistration/memberRegistration', { handed: { mobile } })
  }

  // Points can't pay more than the goods are worth, nor than their rule allows.
  watch(() => order().payamount, () => {
    const left = automaticMemberCouponIntegralUse(t)
    if (left !== undefined) toast(left ? t('pointsFollow', '使用的积分已随商品调整为 {0}', left.toLocaleString('en')) : t('pointsGone', '应付金额不足，已取消使用积分'))
  })
  // The next customer.
  watch(() => lastSale.value?.id, (id) => id && tapSearchMember())
  return { searching, busy, tapSearchMember, getToMemberBenefits, find, register }
}
