import { computed, ref, shallowRef } from 'vue'
import { call, isUnanswered, showError } from '@/api'
import { usePagedList } from '@/components'
import { refreshSet } from '@/lists'
import { dialogs, pageAddress, toast, usePage, withLoading } from '@/platform'
import { useField, useRoomTexts } from '@/roomService'
import { robotCalls } from './newTask'
import { askedOf, offered, type Operation } from './operations'
import { orderList, type RobotOrder } from './orders'
import { hasGone, machineParams, sendFrom, stocksOf, type Warehouse } from './pending'

interface Entry {
  createdTime?: string
  content?: string
}
const entries = (name: string, orderId: number) =>
  usePagedList<Entry>({
    pageSize: 10,
    fetch: ({ skip, take, signal }) =>
      call.post('auv', `AuvOrder/${name}`, { orderId, skipCount: skip, maxResultCount: take }, { signal }),
  })

/** One order of the robots, and what its staff does when a robot can't. */
export function useOrder() {
  const { query, stack } = usePage()
  const t = useRoomTexts()
  const orderId = query.number('orderId') || 0
  const order = shallowRef<RobotOrder>()
  const isGone = ref(false)
  const taskTimeoutMinutes = ref(0)
  const [log, track] = [entries('GetOrderLogList', orderId), entries('GetOrderTrackList', orderId)]
  /** The goods have gone, and the back end hasn't heard of it: nothing else may be done until it has. */
  const owes = ref(false)
  const pending = machineParams.of(String(orderId))

  async function load() {
    const ouId = field.value?.id
    if (!ouId) return false
    try {
      const { items } = await orderList(ouId, [orderId], { skip: 0, take: 10 })
      order.value = items[0]
      isGone.value = !items[0]
    } catch (error) {
      showError(error)
      return false
    }
    void log.refresh()
    void track.refresh()
    if (order.value && !taskTimeoutMinutes.value)
      robotCalls.config(order.value.fieldId).then(
        (found) => (taskTimeoutMinutes.value = found?.taskTimeoutMinutes ?? 0),
        (error) => console.warn('waiting time:', error),
      )
    return true
  }
  /** What has waited for a warehouse goes out, if the order is known as it stands now. */
  const goOn = async () => void ((await load()) && (await finishPending()))
  const { field } = useField(goOn, () => (isGone.value = true))

  const isSame = (before: RobotOrder, now?: RobotOrder) =>
    `${before.operateButtonTypeIds}` === `${now?.operateButtonTypeIds}` &&
    before.orderStatusName === now?.orderStatusName
  /** Answers whether the back end has taken it, and nothing when nobody knows. Without an answer the order itself says so. */
  async function handleInterface(operateType: number) {
    const before = order.value!
    try {
      await withLoading(t('BatchMod_Processing', '处理中'), () =>
        call.post('auv', 'AuvOrder/AbnormalOperation', { orderId: before.id, operateType }),
      )
    } catch (error) {
      await load()
      if (!isUnanswered(error) || isSame(before, order.value)) {
        showError(error)
        return isUnanswered(error) ? undefined : false
      }
    }
    toast(t('ReplenishmentSheet5', '操作成功'))
    refreshSet()
    await load()
    return true
  }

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

  const stocks = shallowRef<Warehouse[]>()
  let wanted: 2 | 4 = 2
  async function clickOperate(operation: Operation, destroys = false) {
    const { title, text, sends, fromWarehouse } = askedOf(
      operation,
      order.value?.operateButtonTypeIds ?? [],
      taskTimeoutMinutes.value,
      t,
    )
    if (!(await dialogs.confirm({ title, content: text, destroys }))) return
    if (!fromWarehouse) return void (await handleInterface(sends!))
    wanted = fromWarehouse
    await withLoading(t('loading', '加载中'), () => stocksOf(order.value!.orderNo)).then(
      (found) => (stocks.value = found ?? []),
      showError,
    )
  }
  /** The chosen warehouse gets the order; its goods are handed out on the page that reviews deliveries. */
  async function handleReassignment(stock: Warehouse) {
    if (!(await dialogs.confirm(t('sendFromThis', '从 {0} 发货？', stock.stockName ?? '')))) return
    const { id, orderNo } = order.value!
    const before = pending.get()
    const choice = { operateType: wanted, orderId: id, ouId: field.value!.id, orderNo }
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
      if (!isUnanswered(error)) pending.set(before)
      showError(error)
    }
  }

  async function handleConfirm() {
    if (!(await dialogs.confirm(t('sureComplete', '确认订单已完成吗？')))) return
    try {
      await withLoading(t('BatchMod_Processing', '处理中'), () =>
        call.post('auv', 'AuvOrder/UpdateOrderStatus', { orderId: order.value!.id, newStatus: 'Completed' }),
      )
      refreshSet()
    } catch (error) {
      showError(error)
    }
    await load()
  }

  return {
    t,
    order,
    isGone,
    log,
    track,
    owes,
    stocks,
    goOn,
    clickOperate,
    handleReassignment,
    handleConfirm,
    operations: computed(() => (owes.value ? [] : offered(order.value?.operateButtonTypeIds ?? []))),
  }
}
