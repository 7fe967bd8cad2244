import { ref, shallowRef } from 'vue'
import { call, showError } from '@/api'
import { useSeen } from '@/changes'
import { usePagedList } from '@/components'
import { useHouse, useMachineTexts, type RobotEntry, type RobotOrder } from '@/smartMachine'
import { robotCalls } from './newTask'
import { orderList } from './orders'

const entries = (name: string, orderId: number) =>
  usePagedList<RobotEntry>({
    pageSize: 10,
    fetch: ({ skip, take, signal }) =>
      call.post('auv', `AuvOrder/${name}`, { orderId, skipCount: skip, maxResultCount: take }, { signal }),
  })

/** The order as it is now, with its log and its track. `begin` runs once the user's house is known. */
export function useRobotOrder(orderId: number, begin: () => unknown) {
  const t = useMachineTexts()
  const order = shallowRef<RobotOrder>()
  const isGone = ref(false)
  const taskTimeoutMinutes = ref(0)
  const [log, track] = [entries('GetOrderLogList', orderId), entries('GetOrderTrackList', orderId)]
  const { house } = useHouse(begin, () => (isGone.value = true))

  const seen = useSeen<RobotOrder>(({ orderStatusName, exceptionReason, robotName }) => [
    { key: 'status', label: t('Status', '状态'), text: orderStatusName ?? '' },
    { key: 'reason', label: t('abnormalStatus', '异常原因'), text: exceptionReason ?? '' },
    { key: 'robot', label: t('robot', '机器人'), text: robotName ?? '' },
  ])
  const fetchOrder = async () => (await orderList(house.value!.id, [orderId], { skip: 0, take: 10 })).items[0]

  /** Returns whether the request for the order succeeded. The order itself may be gone. */
  async function load() {
    if (!house.value?.id) return false
    try {
      order.value = await fetchOrder()
      isGone.value = !order.value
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

  return { order, isGone, taskTimeoutMinutes, log, track, house, seen, ask: fetchOrder, load }
}
export type LoadedOrder = ReturnType<typeof useRobotOrder>
