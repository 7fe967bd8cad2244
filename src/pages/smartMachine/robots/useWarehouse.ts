import { ref, shallowRef } from 'vue'
import { showError } from '@/api'
import { mayBeDone, orNothing } from '@/changes'
import { dialogs, pageAddress, usePage, withLoading } from '@/platform'
import { useMachineTexts } from '@/smartMachine'
import { areGoodsShipped, machineParams, sendFrom, stocksOf, type Pending, type Warehouse } from './pending'
import type { Operating } from './useOperating'
import type { LoadedOrder } from './useRobotOrder'

/** A warehouse sends the goods instead of a robot. The order's operation follows once they have left. */
export function useWarehouse(orderId: number, { order, house }: LoadedOrder, { handleInterface }: Operating) {
  const { stack } = usePage()
  const t = useMachineTexts()
  const pending = machineParams.of(String(orderId))
  /**
   * Set while an operation waits for its warehouse. 'unknown': the goods may have left the warehouse. 'gone': the goods
   * have left, but the back end hasn't been told yet. No other operation is allowed until then.
   */
  const pendingShipment = ref<'unknown' | 'gone' | undefined>(pending.get() && 'unknown')
  function setPending(choice?: Pending) {
    pending.set(choice)
    pendingShipment.value = choice && 'unknown'
  }
  const stocks = shallowRef<Warehouse[]>()
  let nextOperateType: 2 | 4 = 2

  async function finish() {
    const keptChoice = pending.get()
    if (!keptChoice || !order.value) return
    const sentAt = order.value.orderStatusName
    // Sent without an answer, but the order has changed since. Sending it again would send another robot.
    const wasTaken = keptChoice.sentAt !== undefined && keptChoice.sentAt !== sentAt
    if (!order.value.isOver && !wasTaken) {
      try {
        pendingShipment.value = (await orNothing(areGoodsShipped(keptChoice))) ? 'gone' : undefined
      } catch (error) {
        // The last known state stays valid.
        showError(error)
      }
      if (pendingShipment.value !== 'gone') return
      pending.set({ ...keptChoice, sentAt })
      await pending.written()
      const isTaken = await handleInterface(keptChoice.operateType)
      if (isTaken === false) pending.set({ ...keptChoice, sentAt: undefined })
      if (!isTaken) return
    }
    setPending()
  }
  let finishing: Promise<void> | undefined
  /** A second tap waits for the first one, so that robots are sent once. */
  const finishPending = () => (finishing ??= finish().finally(() => (finishing = undefined)))

  /** Offers the warehouses that have the goods. */
  async function offerWarehouses(operateType: 2 | 4) {
    nextOperateType = operateType
    await withLoading(t('loading', '加载中'), () => stocksOf(order.value!.orderNo)).then(
      (found) => (stocks.value = found),
      showError,
    )
  }

  /** Assigns the order to the chosen warehouse. Its goods are handed out on the page that reviews deliveries. */
  async function handleReassignment(stock: Warehouse) {
    if (!(await dialogs.confirm(t('sendFromThis', '从 {0} 发货？', stock.stockName ?? '')))) return
    const { id, orderNo } = order.value!
    const choiceBefore = pending.get()
    const choice = { operateType: nextOperateType, orderId: id, ouId: house.value!.id, orderNo }
    try {
      const [deliveryNote] = await withLoading(t('BatchMod_Processing', '处理中'), async () => {
        // The warehouse may send the goods even if no answer arrives.
        setPending(choice)
        await pending.written()
        return sendFrom(orderNo, stock)
      })
      stocks.value = undefined
      if (!deliveryNote) return setPending(choiceBefore)
      setPending({ ...choice, noteId: deliveryNote.id })
      // Goods may leave on the next page, where the app may be killed.
      await pending.written()
      await stack.open(
        pageAddress('/pages/inv/allChannelsInvoiceReview/allChannelsInvoiceReviewModify', {
          id: deliveryNote.id,
          ouId: deliveryNote.ouId,
          pickupCode: deliveryNote.billCode,
        }),
      )
    } catch (error) {
      if (!mayBeDone(error)) setPending(choiceBefore)
      showError(error)
    }
  }

  return { pendingShipment, stocks, finishPending, offerWarehouses, handleReassignment }
}
