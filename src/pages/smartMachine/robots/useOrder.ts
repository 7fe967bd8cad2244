import { computed } from 'vue'
import { call, showError } from '@/api'
import { refreshSet } from '@/changes'
import { dialogs, usePage, withLoading } from '@/platform'
import { useMachineTexts } from '@/smartMachine'
import { dialogOf, offered, operations, type Operation } from './operations'
import { useOperating } from './useOperating'
import { useRobotOrder } from './useRobotOrder'
import { useWarehouse } from './useWarehouse'

/** One order of the robots, and what staff do instead when a robot can't. */
export function useOrder() {
  const { query } = usePage()
  const t = useMachineTexts()
  const orderId = query.number('orderId') || 0
  const loadedOrder = useRobotOrder(orderId, () => goOn())
  const operating = useOperating(orderId, loadedOrder)
  const { pendingShipment, stocks, finishPending, offerWarehouses, handleReassignment } = useWarehouse(
    orderId,
    loadedOrder,
    operating,
  )
  const { order, isGone, log, track, seen, taskTimeoutMinutes } = loadedOrder

  /** Continues with an order that has waited for a warehouse, if its present state could be loaded. */
  async function goOn() {
    if (!(await operating.load())) return
    if (order.value) seen.show(order.value)
    await finishPending()
  }
  /**
   * Whether the user has seen the order's present state, since robots continue by themselves and colleagues help them.
   */
  const isRead = async (action: string) =>
    (await withLoading(t('loading', '加载中'), operating.load)) && !!order.value && seen.accepts(order.value, action, t)

  async function clickOperate(operation: Operation, destroys = false) {
    const name = t(...operations.find(({ value }) => value === operation)!.text)
    if (!(await isRead(name))) return
    const allowedButtons = order.value?.operateButtonTypeIds ?? []
    if (!offered(allowedButtons).some(({ value }) => value === operation)) return
    const { title, text, sends, fromWarehouse } = dialogOf(operation, allowedButtons, taskTimeoutMinutes.value, t)
    const buttons = destroys && { destroys, confirmText: name, cancelText: t('goBack', '返回') }
    if (!(await dialogs.confirm({ title, content: text, ...buttons }))) return
    if (fromWarehouse) await offerWarehouses(fromWarehouse)
    else await operating.handleInterface(sends!)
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
    await operating.load()
  }

  return {
    t,
    order,
    isGone,
    log,
    track,
    pendingShipment,
    stocks,
    goOn,
    clickOperate,
    handleReassignment,
    handleConfirm,
    operations: computed(() => (pendingShipment.value ? [] : offered(order.value?.operateButtonTypeIds ?? []))),
  }
}
