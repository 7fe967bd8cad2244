import { onlineOrders } from '../bills/onlineOrder'
import { billCode, next } from '../engine/bills'
import { stock } from '../engine/stock'
import { refuse } from '../service'
import type { World } from '../world'
import { fields, type Machine } from '../world/machines'

interface Robot {
  id: number
  ouId: number
  name: string
  /** The number of cabins; 3 is a robot for meals. */
  doorNum: 1 | 2 | 3
  isBlocked: boolean
}

type State = 'waiting' | 'moving' | 'blocked' | 'byHand' | 'done' | 'cancelled'
interface Entry {
  createdTime: string
  content: string
}
/** A delivery by a robot, or the place where it is sent. */
export interface RobotOrder {
  id: number
  ouId: number
  orderNo: string
  /** 1 bought at a machine, 2 ordered to a room, 3 sent by the staff. */
  orderSource: 1 | 2 | 3
  missionType: 2 | 4
  priority: number
  from: string
  to: string
  productName: string
  /** The machine that has the goods. */
  machine?: Machine
  goods: { skuId: number; locationCode: string; qty: number }[]
  state: State
  robot?: Robot
  /** Robots that have failed with this order. */
  without: number[]
  createdTime: string
  startedAt: number
  /** The time until which the staff wants no alarm for this order. */
  quietUntil: number
  reason: string
  log: Entry[]
  track: Entry[]
  /** A warehouse has sent the goods instead of the machine. */
  isSupplied?: boolean
}

export const stateNames: Record<State, string> = {
  waiting: '等待机器人',
  moving: '配送中',
  blocked: '异常',
  byHand: '人工配送中',
  done: '已完成',
  cancelled: '已取消',
}
/** Seconds after the start, the log entry, and the place of the robot. */
const stages: [after: number, content: string, place: (order: RobotOrder) => string][] = [
  [0, '机器人出发', ({ from }) => from],
  [6, '已取物', ({ from }) => from],
  [11, '乘坐电梯', () => '电梯'],
  [18, '已到达', ({ to }) => to],
]
const arrival = 18_000

export const robots = (world: World) =>
  world.keep('robots', () =>
    fields.flatMap(({ id: ouId }): Robot[] =>
      ([1, 2, 3] as const).map((doorNum) => ({
        id: ouId * 10 + doorNum,
        ouId,
        name: `小步 ${doorNum} 号`,
        doorNum,
        isBlocked: false,
      })),
    ),
  )
export const orders = (world: World) => world.keep('robotOrders', () => [] as RobotOrder[])

export const isOpen = ({ state }: RobotOrder) => state !== 'done' && state !== 'cancelled'
export const write = (order: RobotOrder, content: string, time = Date.now()) =>
  void order.log.push({ createdTime: new Date(time).toISOString(), content })
export const moveGoods = (world: World, { machine, goods, orderNo }: RobotOrder, sign: 1 | -1) =>
  machine &&
  stock(world).apply(
    goods.map(({ skuId, qty }) => ({ stockId: machine.stockId, skuId, batchNo: '', codes: [], qty: sign * qty })),
    { by: { billCode: orderNo, kind: 'robotOrder' } },
  )

/** The parcel that a warehouse sends instead of the machine's goods. */
const parcelOf = (world: World, { orderNo }: RobotOrder) =>
  onlineOrders(world).find(({ transCode }) => transCode === orderNo)
/** Whether the warehouse has sent its goods, but the order doesn't say so yet. */
export const hasUnrecordedParcel = (world: World, order: RobotOrder) =>
  !!parcelOf(world, order)?.isShipped && !order.isSupplied
/** Stops the warehouse once a robot is under way or the order has ended, so that the guest doesn't get goods twice. */
export function withdrawParcel(world: World, order: RobotOrder) {
  const parcel = parcelOf(world, order)
  if (parcel && !parcel.isShipped) parcel.isCancelled = true
}

/** Simulates the time since the last call: robots take waiting orders, and go on with those under way. */
export function advance(world: World) {
  const now = Date.now()
  for (const order of orders(world)) {
    if (order.state === 'waiting' && !hasUnrecordedParcel(world, order)) {
      const busyRobotIds = orders(world)
        .filter((other) => other.state === 'moving' || other.state === 'blocked')
        .map(({ robot }) => robot?.id)
      const freeRobot = robots(world).find(
        ({ id, ouId, isBlocked }) =>
          ouId === order.ouId && !isBlocked && !busyRobotIds.includes(id) && !order.without.includes(id),
      )
      if (freeRobot) {
        withdrawParcel(world, order)
        Object.assign(order, { robot: freeRobot, state: 'moving', startedAt: now })
      }
    }
    if (order.state !== 'moving') continue
    const trackLength = order.track.length
    for (const [seconds, content, place] of stages.slice(trackLength)) {
      const time = order.startedAt + seconds * 1000
      if (time > now) break
      write(order, `${order.robot!.name} ${content}`, time)
      order.track.push({ createdTime: new Date(time).toISOString(), content: place(order) })
    }
    if (now - order.startedAt >= arrival) order.state = 'done'
  }
}

type Wanted = Pick<RobotOrder, 'ouId' | 'orderSource' | 'missionType' | 'from' | 'to' | 'productName'> &
  Partial<RobotOrder>
export function send(world: World, orderFields: Wanted) {
  const order: RobotOrder = {
    priority: 2,
    goods: [],
    without: [],
    reason: '',
    log: [],
    track: [],
    startedAt: 0,
    quietUntil: 0,
    ...orderFields,
    id: next(world, 'robotOrder', 601),
    orderNo: billCode(world, 'RW'),
    state: 'waiting',
    createdTime: new Date().toISOString(),
  }
  moveGoods(world, order, -1)
  orders(world).push(order)
  write(order, '订单已创建')
  advance(world)
  return order
}

export const findOrder = (world: World, id: unknown) =>
  orders(world).find((order) => order.id === Number(id)) ?? refuse('订单不存在')
