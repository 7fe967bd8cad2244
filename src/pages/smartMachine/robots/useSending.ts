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
  let taskFields = {}
  let houseId = 0
  const sending = useAttempt<Sent, unknown>({
    // A different task isn't a second try.
    name: () => `robotTask:${houseId}:${JSON.stringify(taskFields)}`,
    async find({ ouId, known, own: sentFields }) {
      if (!known) return 'missing'
      const newOrders = (await ordersOf(ouId)).filter(({ id }) => !known.includes(id))
      const matchingOrder = newOrders.find((order) => isSame({ ...order, ...sentFields }, order))
      return matchingOrder ? { result: matchingOrder.id } : 'missing'
    },
    t,
    texts: { doing: ['creating', '正在创建'] },
  })

  return async (task: Partial<Task>, destinationCoordinateAlias: string) => {
    const ouId = (houseId = Number(task.ouId))
    const productName = task.missionType === delivery ? task.productName : ''
    taskFields = { orderSource: 3, destinationCoordinateAlias, productName }
    const makeNote = async () => ({
      ouId,
      own: taskFields,
      known: (await orNothing(ordersOf(ouId)))?.map(({ id }) => id),
    })
    let isEarlier = false
    const outcome = await sending.run(
      makeNote,
      () => robotCalls.create(task),
      ({ isRecent }) => (isEarlier = isRecent),
    )
    if (outcome && !isEarlier) toast(t('CreateSuccess', '創建成功'))
    return !!outcome
  }
}
