import { call } from '@/api'
import { refreshSet, useAttempt } from '@/changes'
import { toast } from '@/platform'
import { useMachineTexts } from '@/smartMachine'
import type { RobotOrder } from '@/smartMachine'
import type { LoadedOrder } from './useRobotOrder'

/** An operation has gone through once these have changed. */
const stateOf = ({ operateButtonTypeIds, orderStatusName }: RobotOrder) =>
  `${operateButtonTypeIds ?? ''} ${orderStatusName ?? ''}`

/** Operations on an order, each sent once: what is done twice sends two robots. */
export function useOperating(orderId: number, { order, ask, load: loadOrder }: LoadedOrder) {
  const t = useMachineTexts()
  const operating = useAttempt<{ operateType: number; stood: string }, unknown>({
    name: `robotOrder:${orderId}`,
    // Without an answer the order itself shows it.
    async find({ stood }) {
      const now = await ask()
      return now && stateOf(now) !== stood ? { result: true } : 'missing'
    },
    t,
    texts: { doing: ['BatchMod_Processing', '处理中'] },
  })

  /** The order as it is now. One that has changed since an operation has taken it. */
  async function load() {
    if (!(await loadOrder())) return false
    const open = operating.open.value
    if (open && order.value && stateOf(order.value) !== open.note.stood) operating.forget()
    return true
  }

  /** Answers whether the back end has taken it, and nothing when nobody knows. */
  async function handleInterface(operateType: number) {
    const earlier = await operating.settle()
    if (earlier === 'open') return undefined
    if (earlier === 'missing') {
      const made = await operating.send(
        () => ({ operateType, stood: stateOf(order.value!) }),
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

  return { load, handleInterface }
}
export type Operating = ReturnType<typeof useOperating>
