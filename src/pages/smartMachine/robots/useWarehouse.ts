import { ref, shallowRef } from 'vue'
import { showError } from '@/api'
import { mayBeDone, orNothing } from '@/changes'
import { dialogs, pageAddress, usePage, withLoading } from '@/platform'
import { useMachineTexts } from '@/smartMachine'
import { hasGone, machineParams, sendFrom, stocksOf, type Pending, type Warehouse } from './pending'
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
  const owes = ref<'unknown' | 'gone' | undefined>(pending.get() && 'unknown')
  function note(choice?: Pending) {
    pending.set(choice)
    owes.value = choice && 'unknown'
  }
  const stocks = shallowRef<Warehouse[]>()
  let wanted: 2 | 4 = 2

  async function finish() {
    const kept = pending.get()
    if (!kept || !order.value) return
    const sentAt = order.value.orderStatusName
    // Sent without an answer, but the order has changed since. Sending it again would send another robot.
    const wasTaken = kept.sentAt !== undefined && kept.sentAt !== sentAt
    if (!order.value.isOver && !wasTaken) {
      try {
        owes.value = (await orNothing(hasGone(kept))) ? 'gone' : undefined
      } catch (error) {
        // The last known state stays valid.
        showError(error)
      }
      if (owes.value !== 'gone') return
      pending.set({ ...kept, sentAt })
      await pending.written()
      const isTaken = await handleInterface(kept.operateType)
      if (isTaken === false) pending.set({ ...kept, sentAt: undefined })
      if (!isTaken) return
    }
    note()
  }
  let finishing: Promise<void> | undefined
  /** A second tap waits for the first one, so that robots are sent once. */
  const finishPending = () => (finishing ??= finish().finally(() => (finishing = undefined)))

  /** Offers the warehouses that have the goods. */
  async function offerWarehouses(operateType: 2 | 4) {
    wanted = operateType
    await withLoading(t('loading', '加载中'), () => stocksOf(order.value!.orderNo)).then(
      (found) => (stocks.value = found),
      showError,
    )
  }

  /** Assigns the order to the chosen warehouse. Its goods are handed out on the page that reviews deliveries. */
  async function handleReassignment(stock: Warehouse) {
    if (!(await dialogs.confirm(t('sendFromThis', '从 {0} 发货？', stock.stockName ?? '')))) return
    const { id, orderNo } = order.value!
    const before = pending.get()
    const choice = { operateType: wanted, orderId: id, ouId: house.value!.id, orderNo }
    try {
      const [made] = await withLoading(t('BatchMod_Processing', '处理中'), async () => {
        // The warehouse may send the goods even if no answer arrives.
        note(choice)
        await pending.written()
        return sendFrom(orderNo, stock)
      })
      stocks.value = undefined
      if (!made) return note(before)
      note({ ...choice, noteId: made.id })
      // Goods may leave on the next page, where the app may be killed.
      await pending.written()
      await stack.open(
        pageAddress('/pages/inv/allChannelsInvoiceReview/allChannelsInvoiceReviewModify', {
          id: made.id,
          ouId: made.ouId,
          pickupCode: made.billCode,
        }),
      )
    } catch (error) {
      if (!mayBeDone(error)) note(before)
      showError(error)
    }
  }

  return { owes, stocks, finishPending, offerWarehouses, handleReassignment }
}
