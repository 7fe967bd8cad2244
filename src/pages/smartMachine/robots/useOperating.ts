import { call } from '@/api'
import { refreshSet, useAttempt } from '@/changes'
import { toast } from '@/platform'
import { useMachineTexts } from '@/smartMachine'
import type { RobotOrder } from '@/smartMachine'
import type { LoadedOrder } from './useRobotOrder'

/** The state of the order. If it has changed, the operation was carried out. */
const stateOf = ({ operateButtonTypeIds, orderStatusName }: RobotOrder) =>
  `${operateButtonTypeIds ?? ''} ${orderStatusName ?? ''}`

/** Operations on an order. Each is sent only once, because a second request would send another robot. */
export function useOperating(orderId: number, { order, ask: fetchOrder, load: loadOrder }: LoadedOrder) {
  const t = useMachineTexts()
  const operating = useAttempt<{ operateType: number; stood: string }, unknown>({
    name: `robotOrder:${orderId}`,
    // If there was no answer, the order's state shows the outcome.
    async find({ stood }) {
      const orderNow = await fetchOrder()
      return orderNow && stateOf(orderNow) !== stood ? { result: true } : 'missing'
    },
    t,
    texts: { doing: ['BatchMod_Processing', '处理中'] },
  })

  /** Loads the present order. If it has changed since an operation was sent, the operation was carried out. */
  async function load() {
    if (!(await loadOrder())) return false
    const openAttempt = operating.open.value
    if (openAttempt && order.value && stateOf(order.value) !== openAttempt.note.stood) operating.forget()
    return true
  }

  /** Returns whether the back end has accepted the operation, or undefined when that isn't known. */
  async function handleInterface(operateType: number) {
    const earlierOutcome = await operating.settle()
    if (earlierOutcome === 'open') return undefined
    if (earlierOutcome === 'missing') {
      const outcome = await operating.send(
        () => ({ operateType, stood: stateOf(order.value!) }),
        () => call.post('auv', 'AuvOrder/AbnormalOperation', { orderId, operateType }),
      )
      if (!outcome) {
        await load()
        return operating.open.value ? undefined : false
      }
    }
    toast(t('ReplenishmentSheet5', '操作成功'))
    refreshSet()
    await load()
    return earlierOutcome === 'missing' || earlierOutcome.note.operateType === operateType
  }

  return { load, handleInterface }
}
export type Operating = ReturnType<typeof useOperating>
