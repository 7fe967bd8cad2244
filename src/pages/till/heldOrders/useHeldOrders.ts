import { ref } from 'vue'
import { showError } from '@/api'
import { momentText, moneyText, serverTime } from '@/common'
import { usePagedList } from '@/components'
import type { Member } from '@/members'
import { dialogs, shownToast, toast, usePage, withLoading } from '@/platform'
import { ParameterHandle, useOpenTill, useTillTexts } from '@/pos/counter'
import {
  dropBenefits,
  hasBenefits,
  member,
  removeMembers,
  returnAssociateCardMember,
  memberInPerson,
  usedBenefits,
} from '@/pos/members'
import { deleteHeldOrder, heldOrders, hold, holdRefusal, OrderCollectionSaleType, type HeldOrder } from '@/pos/orders'
import { offerFreedBenefits } from '@/pos/payment'
import { offerAgain } from '@/pos/promotions'
import { cart, order, sale } from '@/pos/sale'

/** The orders on hold, and what can be done with one. */
export function useHeldOrders(focus: () => void, askFoodCode: () => Promise<boolean>) {
  const { stack } = usePage()
  const t = useTillTexts()
  const searchKey = ref('')
  const searchText = () => searchKey.value.trim().toLowerCase()

  const codeText = (code: string) => `${t('GetfoodCode', '取餐码')} ${code}`
  type Waiting = Pick<HeldOrder, 'billCode' | 'billDate' | 'ticketNo' | 'mbCardCode' | 'payamount' | 'qty'>
  /** All orders on hold, whatever is searched for. */
  let ordersOnHold: Waiting[] = []
  /** Leaves out the order that is in the cart now. */
  const isFound = (order: HeldOrder) =>
    order.id !== sale.sdPosCacheorder?.id &&
    [order.billCode, order.ticketNo, order.mbName, order.mbCardCode].some((text) =>
      String(text ?? '')
        .toLowerCase()
        .includes(searchText()),
    )
  /** Orders on hold are few and loaded together, so they are searched on the device, by any of these texts. */
  const list = usePagedList<HeldOrder, string>({
    query: () => searchKey.value,
    async fetch() {
      const held = await heldOrders()
      ordersOnHold = held
      const found = held.filter(isFound)
      // A code is short, and also occurs in the numbers of many other orders.
      const hasCode = ({ ticketNo }: HeldOrder) => String(ticketNo ?? '').toLowerCase() === searchText()
      const items = searchText() ? [...found.filter(hasCode), ...found.filter((one) => !hasCode(one))] : found
      return { items, totalCount: items.length }
    },
  })
  const fetchData = () => list.refresh()
  useOpenTill(() => {
    focus()
    return fetchData()
  })

  /** The card that was taken off the goods at the till, for the order that is taken next. */
  let cardForNext: Member | null = null

  /** Puts the sale in the cart on hold, to make room for a returning customer's order. */
  async function makeRoom() {
    const why = holdRefusal(t)
    if (why) {
      toast(why)
      return false
    }
    if (!cart().length) return true
    // The card may have been added to a wrong order, which goes back unchanged. If goods were added, the order was the
    // right one.
    const isAsHeld = ordersOnHold.some(
      ({ billCode, qty }) => billCode === sale.sdPosCacheorder?.billCode && Number(qty) === Number(order().qty),
    )
    const card = isAsHeld ? memberInPerson() : null
    // A card that was shown before 取单 is usually for the order that is taken next, and any other for the one in the
    // cart.
    const cameFirst = !!card?.cameFirst
    const whichOrder = [t('orderTakenNext', '新取的单'), t('orderPutBack', '放回的单')]
    const [confirmText, cancelText] = cameFirst ? whichOrder : whichOrder.reverse()
    const content = [
      card
        ? t('whoseCard', '收银台的单会先放回挂单。{0} 的会员卡用于哪一单？', card.memberName)
        : t('holdFirst', '收银台还有 {0} 行商品。先挂单，再取这一单？', cart().length),
      hasBenefits(usedBenefits()) && t('benefitsEndOnHold', '优惠券和积分会释放，取单后请重新选择'),
    ]
    const answer = await dialogs.choose({
      content: content.filter(Boolean).join('\n'),
      ...(card ? { confirmText, cancelText } : { confirmText: t('holdAndTake', '挂单并取单') }),
    })
    if (card ? answer === undefined : !answer) return false
    const placesOrder = ParameterHandle('SD0122')
    if (placesOrder && !(await askFoodCode())) return false
    if (card && answer === cameFirst) {
      dropBenefits()
      cardForNext = member()
      removeMembers()
    }
    const orderToHold: Waiting = {
      billCode: (sale.sdPosCacheorder ?? order()).billCode,
      billDate: serverTime().toISOString(),
      ticketNo: sale.storemainPageGetfoodCode,
      mbCardCode: member()?.cardCode,
      payamount: order().payamount,
      qty: order().qty,
    }
    const needsPlacing = await withLoading(t('holding', '正在挂单'), () => hold(placesOrder, t))
    ordersOnHold = [...ordersOnHold.filter(({ billCode }) => billCode !== orderToHold.billCode), orderToHold]
    if (needsPlacing) toast(t('isOnHoldUnplaced', '已挂单，没有下单：本设备没有可用的后厨打印机。请在收银台取单后下单'))
    return true
  }

  /** Brings an order back for the customer who has shown a card already, unless it has a member of its own. */
  async function bring(order: HeldOrder) {
    const customer = cardForNext ?? memberInPerson()
    if (!(await OrderCollectionSaleType(order))) return false
    if (!customer || member()) return true
    // If the card can't be checked, the order is in the cart all the same, and the card is asked for again.
    await returnAssociateCardMember({ ...customer, cameFirst: true }).then(() => offerAgain(t), showError)
    return true
  }

  /** Names other orders on hold for the same table or member: they are paid separately, and could be forgotten. */
  function nameOthers() {
    const { sdPosCacheorder: orderInCart, storemainPageGetfoodCode: code } = sale
    const card = member()
    const otherOrders = ordersOnHold.filter(
      ({ billCode, ticketNo, mbCardCode }) =>
        billCode !== orderInCart?.billCode &&
        (code ? String(ticketNo) === String(code) : !!card && mbCardCode === card.cardCode),
    )
    if (!orderInCart || !otherOrders.length) return
    // Messages about the goods go first.
    if (shownToast.now) return void setTimeout(nameOthers, 500)
    const customerText = code ? codeText(code) : card!.memberName
    // The time tells it from an order of earlier guests.
    const sums = otherOrders
      .map(({ billDate, payamount }) => `${momentText(billDate)} ${moneyText(payamount)}`)
      .join('、')
    toast(t('othersOnHold', '{0} 还有 {1} 张挂单：{2}', customerText, otherOrders.length, sums))
  }

  async function clickSourceBill(order: HeldOrder) {
    try {
      if (!(await makeRoom())) return
      if (await withLoading(t('LoadingText', '加载中'), () => bring(order))) {
        await stack.back()
        return nameOthers()
      }
      toast(t('heldOrderGone', '该挂单已结算或删除'))
      await fetchData()
    } catch (error) {
      showError(error)
      offerFreedBenefits(t).catch(showError)
    }
  }

  async function deletes(order: HeldOrder) {
    const { billCode, ticketNo, mbName, payamount } = order
    const which = [ticketNo ? codeText(ticketNo) : billCode, mbName, moneyText(payamount)].filter(Boolean).join(' · ')
    if (!(await dialogs.destroy(`${t('checkDel', '是否确认删除？')}\n${which}`, t('Delete', '删除')))) return
    try {
      await withLoading(t('PendingDeletion', '删除中'), () => deleteHeldOrder(order.id))
      await fetchData()
    } catch (error) {
      showError(error)
    }
  }
  return { searchKey, list, fetchData, clickSourceBill, deletes }
}
