import { computed, ref, shallowRef } from 'vue'
import { call, showError } from '@/api'
import { usePagedList } from '@/components'
import { isOpen, refreshSet, useAttempt, useSeen } from '@/changes'
import { dialogs, pageAddress, toast, usePage, withLoading } from '@/platform'
import { useField, useMachineTexts } from '@/smartMachine'
import { robotCalls } from './newTask'
import { askedOf, offered, operations, type Operation } from './operations'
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

/** An operation has gone through once the order stands otherwise than before. */
const standOf = ({ operateButtonTypeIds, orderStatusName }: RobotOrder) =>
  `${operateButtonTypeIds ?? ''} ${orderStatusName ?? ''}`

/** One order of the robots, and what its staff does when a robot can't. */
export function useOrder() {
  const { query, stack } = usePage()
  const t = useMachineTexts()
  const orderId = query.number('orderId') || 0
  const order = shallowRef<RobotOrder>()
  const isGone = ref(false)
  const taskTimeoutMinutes = ref(0)
  const [log, track] = [entries('GetOrderLogList', orderId), entries('GetOrderTrackList', orderId)]
  /** The goods have gone, and the back end hasn't heard of it: nothing else may be done until it has. */
  const owes = ref(false)
  const pending = machineParams.of(String(orderId))

  const seen = useSeen<RobotOrder>(({ orderStatusName, exceptionReason, robotName }) => [
    { key: 'status', label: t('Status', '状态'), text: orderStatusName ?? '' },
    { key: 'reason', label: t('abnormalStatus', '异常原因'), text: exceptionReason ?? '' },
    { key: 'robot', label: t('robot', '机器人'), text: robotName ?? '' },
  ])
  /** What is done twice sends two robots. Without an answer the order itself tells. */
  const operating = useAttempt<{ operateType: number; stood: string }, unknown>({
    name: `robotOrder:${orderId}`,
    async find({ stood }) {
      const now = await ask()
      return now && standOf(now) !== stood ? { result: true } : 'missing'
    },
    t,
    texts: { doing: t('BatchMod_Processing', '处理中') },
  })
  const ask = async () => (await orderList(field.value!.id, [orderId], { skip: 0, take: 10 })).items[0]

  async function load() {
    const ouId = field.value?.id
    if (!ouId) return false
    try {
      order.value = await ask()
      isGone.value = !order.value
      const open = operating.open.value
      if (open && order.value && standOf(order.value) !== open.note.stood) operating.forget()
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
  async function goOn() {
    if (!(await load())) return
    if (order.value) seen.show(order.value)
    await finishPending()
  }
  /** Whether the user decides on the order as it stands: robots go on by themselves, and colleagues help them. */
  const isRead = async (deed: string) => (await load()) && !!order.value && seen.accepts(order.value, deed, t)
  const { field } = useField(goOn, () => (isGone.value = true))

  /** Answers whether the back end has taken it, and nothing when nobody knows. */
  async function handleInterface(operateType: number) {
    const earlier = await operating.settle()
    if (earlier === 'open') return undefined
    if (earlier === 'missing') {
      const made = await operating.send(
        () => ({ operateType, stood: standOf(order.value!) }),
        () => call.post('auv', 'AuvOrder/AbnormalOperation', { orderId, operateType }),
      )
      if (!made) {
        await load()
        return operating.open.value ? undefined : false
      }
    }
    toast(t('ReplenishmentSheet5', '操作成功'))
    refreshSet()
    await load()
    return earlier === 'missing' || earlier.note.operateType === operateType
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
    if (!(await isRead(t(...operations.find(({ value }) => value === operation)!.text)))) return
    const held = order.value?.operateButtonTypeIds ?? []
    if (!offered(held).some(({ value }) => value === operation)) return
    const { title, text, sends, fromWarehouse } = askedOf(operation, held, taskTimeoutMinutes.value, t)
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
      if (!isOpen(error)) pending.set(before)
      showError(error)
    }
  }

  async function handleConfirm() {
    if (!(await dialogs.confirm(t('sureComplete', '确认订单已完成吗？')))) return
    if (!(await isRead(t('complete', '完成')))) return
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
