import { call, showError } from '@/api'
import { dialogs, toast, usePage, withLoading } from '@/platform'
import { maySell, useTillTexts } from '@/pos/counter'
import { cloudScheme } from '@/pos/delivery'
import { clearSale, mayTakeMember, member, returnAssociateCardMember, memberInPerson } from '@/pos/members'
import { holdRefusal } from '@/pos/orders'
import { atCounter, cart, mustBeFinished, sale, saleTypes, sellAs, setSalesman, till } from '@/pos/sale'
import { closeScreen, openWithUrl } from '@/pos/shift'
import type { Tile, TillFunction } from './otherFunctions'

interface Host {
  /** Opens a popup of the cashier screen. */
  openPopup: (what: 'smallTicketNo' | 'status' | 'salesman' | 'hold' | 'wish' | 'refund') => void
  /**
   * Asks whether cashier and shift are still the same when a new day or shift has begun. Returns false when somebody
   * signs in again instead.
   */
  mayMoveMoney: () => Promise<boolean>
  /** Signs in anew, for another shift or cashier. */
  signInAgain: () => unknown
  toHeldOrders: () => unknown
}

/** Does what was chosen in the till's menu. */
export function useOtherFunctions({ openPopup, mayMoveMoney, signInAgain, toHeldOrders }: Host) {
  const { stack } = usePage()
  const t = useTillTexts()

  /** Empties the cart only after a question, and never while an order has no answer yet. */
  async function emptyCart(question: string, action: string, leavingCard = memberInPerson()) {
    if (mustBeFinished()) {
      toast(t('orderStillOpen', '上一单的结果还没有确认，请先完成收款'))
      return false
    }
    const heldOrderQuestion = leavingCard
      ? t('heldOrderStaysAlone', '{0}挂单会保留，新加的商品和会员卡不会', question)
      : t('heldOrderStays', '{0}挂单会保留，新加的商品不会', question)
    const content = sale.sdPosCacheorder ? heldOrderQuestion : question
    if (cart().length && !(await dialogs.destroy(content, action))) return false
    clearSale()
    return true
  }

  const functions: Record<TillFunction, () => unknown> = {
    smallTicketNo: () => openPopup('smallTicketNo'),
    salesman: () => openPopup('salesman'),
    SystemFunctionStatus: () => openPopup('status'),
    clear: () => emptyCart(t('clearCartSure', '清空全部 {0} 行商品？', cart().length), t('clearCart', '清空商品')),
    hangingOrder() {
      const why = holdRefusal(t)
      if (why) toast(why)
      else if (cart().length) openPopup('hold')
    },
    takeOrder: toHeldOrders,
    customerScreen: () => (atCounter.isopenScreen ? closeScreen() : openWithUrl()),
    shortageRegistration: () => openPopup('wish'),
    abnormalRefund: () => openPopup('refund'),
    async shiftSwitching() {
      if (
        !(await emptyCart(
          t('ConfirmShiftSwitching', '切换班次将清空当前商品，确定切换班次？'),
          t('shiftSwitching', '切换班次'),
        ))
      )
        return
      setSalesman()
      await signInAgain()
    },
    async BusinessHoursEnded() {
      const content = t('SoldOuWillResetBusinessHours', '结束营业后会重置沽清商品，扫码点餐无法下单，确认结束营业？')
      if (!(await dialogs.confirm({ content, confirmText: t('BusinessHoursEnded', '结束营业') }))) return
      const { ouId, shopId, counterId } = till()
      await withLoading('LOADING...', () =>
        call.post('retailPort', 'SdSoldout/ClosingBusiness', { ouId, shopId, counterId }),
      )
      toast(t('businessHasEnded', '今天的营业已结束'), { icon: 'success' })
    },
  }

  async function changeType(type: number, name: string, right?: string) {
    if (right && !maySell(right)) return toast(t('noRight', '没有权限'))
    if (type === saleTypes.delivery && !(await withLoading(t('LoadingText', '加载中'), cloudScheme)))
      return toast(t('noCloudScheme', '本店没有可以调货的店铺'))
    // A customer who has shown a card is still there. The member of a held or returned order may not be.
    const customer = mayTakeMember() && (cart().length ? memberInPerson() : member())
    if (
      type === sale.currentSalesType ||
      !(await emptyCart(t('salesTypeClears', '切换销售类型将清空商品和已选优惠，确定切换？'), name, null))
    )
      return
    sellAs(type, name)
    if (customer && mayTakeMember()) await returnAssociateCardMember(customer)
  }

  return async function returnSalesOther({ page, salesType, does, text, right, movesMoney }: Tile) {
    try {
      if (movesMoney && !(await mayMoveMoney())) return
      if (page) await stack.open(`/${page}`)
      else if (salesType) await changeType(salesType, t(...text), right)
      else await functions[does!]()
    } catch (error) {
      showError(error)
    }
  }
}
