import { ref, shallowRef } from 'vue'
import { showError } from '@/api'
import { mayBeDone } from '@/changes'
import { dialogs, pageAddress, usePage, withLoading } from '@/platform'
import { useMachineTexts } from '@/smartMachine'
import { hasGone, machineParams, sendFrom, stocksOf, type Warehouse } from './pending'
import type { Operating } from './useOperating'
import type { LoadedOrder } from './useRobotOrder'

/** A warehouse sends the goods in place of a robot; the order's operation follows once they have left. */
export function useWarehouse(orderId: number, { order, house }: LoadedOrder, { handleInterface }: Operating) {
  const { stack } = usePage()
  const t = useMachineTexts()
  const pending = machineParams.of(String(orderId))
  /** The goods have left, and the back end doesn't know it yet: nothing else may be done until it does. */
  const owes = ref(false)
  const stocks = shallowRef<Warehouse[]>()
  let wanted: 2 | 4 = 2

  async function finishPending() {
    const kept = pending.get()
    if (!kept || !order.value) return
    const sentAt = order.value.orderStatusName
    // Sent without an answer, and the order has gone on since: a second time would send another robot.
    const wasTaken = kept.sentAt !== undefined && kept.sentAt !== sentAt
    if (!order.value.isOver && !wasTaken) {
      if (!(owes.value = await hasGone(kept).catch(() => owes.value))) return
      pending.set({ ...kept, sentAt })
      await pending.written()
      const isTaken = await handleInterface(kept.operateType)
      if (isTaken === false) pending.set({ ...kept, sentAt: undefined })
      if (!isTaken) return
    }
    pending.remove()
    owes.value = false
  }

  /** Offers the warehouses that have the goods. */
  async function offerWarehouses(operateType: 2 | 4) {
    wanted = operateType
    await withLoading(t('loading', '加载中'), () => stocksOf(order.value!.orderNo)).then(
      (found) => (stocks.value = found),
      showError,
    )
  }

  /** The chosen warehouse gets the order; its goods are handed out on the page that reviews deliveries. */
  async function handleReassignment(stock: Warehouse) {
    if (!(await dialogs.confirm(t('sendFromThis', '从 {0} 发货？', stock.stockName ?? '')))) return
    const { id, orderNo } = order.value!
    const before = pending.get()
    const choice = { operateType: wanted, orderId: id, ouId: house.value!.id, orderNo }
    try {
      const [note] = await withLoading(t('BatchMod_Processing', '处理中'), async () => {
        // The warehouse may send them though no answer comes.
        pending.set(choice)
        await pending.written()
        return sendFrom(orderNo, stock)
      })
      stocks.value = undefined
      if (!note) return pending.set(before)
      pending.set({ ...choice, noteId: note.id })
      // Goods may leave on the next page, and the app may be killed there.
      await pending.written()
      await stack.open(
        pageAddress('/pages/inv/allChannelsInvoiceReview/allChannelsInvoiceReviewModify', {
          id: note.id,
          ouId: note.ouId,
          pickupCode: note.billCode,
        }),
      )
    } catch (error) {
      if (!mayBeDone(error)) pending.set(before)
      showError(error)
    }
  }

  return { owes, stocks, finishPending, offerWarehouses, handleReassignment }
}
