import { isSame, orNothing, useAttempt } from '@/changes'
import { toast } from '@/platform'
import { allOrders, useMachineTexts } from '@/smartMachine'
import { delivery, robotCalls, type Task } from './newTask'
import { orderList } from './orders'

/** Identifies a new robot's order, by the orders that existed before it and by its content. */
interface Sent {
  ouId: number
  /** Missing if the service refuses to list all orders. In that case the new order can't be searched for. */
  known?: number[]
  own: object
}
const ordersOf = async (ouId: number) => (await orderList(ouId, allOrders, { skip: 0, take: 25 })).items

/** Sends a robot, once. Returns whether it has left; if not, the user has been informed. */
export function useSending() {
  const t = useMachineTexts()
  let own = {}
  let house = 0
  const sending = useAttempt<Sent, unknown>({
    // A different task isn't a second try.
    name: () => `robotTask:${house}:${JSON.stringify(own)}`,
    async find({ ouId, known, own: sent }) {
      if (!known) return 'missing'
      const others = (await ordersOf(ouId)).filter(({ id }) => !known.includes(id))
      const made = others.find((order) => isSame({ ...order, ...sent }, order))
      return made ? { result: made.id } : 'missing'
    },
    t,
    texts: { doing: ['creating', '正在创建'] },
  })

  return async (task: Partial<Task>, destinationCoordinateAlias: string) => {
    const ouId = (house = Number(task.ouId))
    const productName = task.missionType === delivery ? task.productName : ''
    own = { orderSource: 3, destinationCoordinateAlias, productName }
    const before = async () => ({ ouId, own, known: (await orNothing(ordersOf(ouId)))?.map(({ id }) => id) })
    let isEarlier = false
    const made = await sending.run(
      before,
      () => robotCalls.create(task),
      ({ isRecent }) => (isEarlier = isRecent),
    )
    if (made && !isEarlier) toast(t('CreateSuccess', '創建成功'))
    return !!made
  }
}
