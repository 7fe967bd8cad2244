import { billCode, next } from '../engine/bills'
import { stock } from '../engine/stock'
import { refuse } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { onlineOrders } from '../bills/onlineOrder'
import { fields, floors, machinesOf, qtyIn, type Machine } from './fields'
import { notify, raise } from './notices'

interface Robot {
  id: number
  ouId: number
  name: string
  /** Cabins; 3 serves meals. */
  doorNum: 1 | 2 | 3
  isBlocked: boolean
}
export interface Point {
  id: number
  ouId: number
  coordinateName: string
  coordinateAlias: string
  coordinateTypeStr: string
  floorName: string
}
type State = 'waiting' | 'moving' | 'blocked' | 'byHand' | 'done' | 'cancelled'
interface Entry {
  createdTime: string
  content: string
}
/** What a robot brings, or where it goes. */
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
  what: string
  /** Out of a machine's slot. */
  machine?: Machine
  goods: { skuId: number; locationCode: string; qty: number }[]
  state: State
  robot?: Robot
  /** Robots that have failed with it. */
  without: number[]
  createdTime: string
  startedAt: number
  /** Until then the staff is content to wait. */
  quietUntil: number
  reason: string
  log: Entry[]
  track: Entry[]
  /** A warehouse's goods have taken the place of the machine's. */
  isSupplied?: boolean
}

const names: Record<State, string> = {
  waiting: '等待机器人',
  moving: '配送中',
  blocked: '异常',
  byHand: '人工配送中',
  done: '已完成',
  cancelled: '已取消',
}
/** Seconds after the start, what is written down then, and where the robot is. */
const stages: [after: number, content: string, place: (order: RobotOrder) => string][] = [
  [0, '机器人出发', ({ from }) => from],
  [6, '已取物', ({ from }) => from],
  [11, '乘坐电梯', () => '电梯'],
  [18, '已到达', ({ to }) => to],
]
const arrival = 18_000
export const waitingMinutes = 5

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

/** Rooms and desks, and what robots alone need to know of: lifts, chargers and waiting places. */
export const points = (ouId: unknown): Point[] => {
  const field = fields.find(({ id }) => id === Number(ouId))
  const on = (floorName: string, index: number) => {
    const rooms = [1, 2, 3, 4, 5, 6, 7, 8].map((room) => ({
      coordinateName: `RM${index + 1}${String(room).padStart(2, '0')}`,
      coordinateAlias: `${index + 1}${String(room).padStart(2, '0')} 房`,
      coordinateTypeStr: 'Location',
    }))
    const others = [
      { coordinateName: `EV${index + 1}`, coordinateAlias: `${floorName} 电梯`, coordinateTypeStr: 'Location' },
      { coordinateName: `CH${index + 1}`, coordinateAlias: '充电桩', coordinateTypeStr: 'Charger' },
    ]
    return [
      ...(index
        ? []
        : [
            { coordinateName: 'DESK', coordinateAlias: '前台', coordinateTypeStr: 'Location' },
            { coordinateName: 'LINEN', coordinateAlias: '布草间', coordinateTypeStr: 'Location' },
          ]),
      ...rooms,
      ...others,
    ].map((point) => ({ ...point, floorName }))
  }
  return field
    ? floors.flatMap(on).map((point, index) => ({ ...point, id: field.id * 1000 + index, ouId: field.id }))
    : []
}

const isOpen = ({ state }: RobotOrder) => state !== 'done' && state !== 'cancelled'
const write = (order: RobotOrder, content: string, time = Date.now()) =>
  void order.log.push({ createdTime: new Date(time).toISOString(), content })
const moveGoods = (world: World, { machine, goods, orderNo }: RobotOrder, sign: 1 | -1) =>
  machine &&
  stock(world).apply(
    goods.map(({ skuId, qty }) => ({ stockId: machine.stockId, skuId, batchNo: '', codes: [], qty: sign * qty })),
    { by: { billCode: orderNo, kind: 'robotOrder' } },
  )

/** The goods that a warehouse sends in place of the machine's. */
const parcelOf = (world: World, { orderNo }: RobotOrder) =>
  onlineOrders(world).find(({ transCode }) => transCode === orderNo)
/** They have gone, and the order doesn't know of them yet. */
const isOwed = (world: World, order: RobotOrder) => !!parcelOf(world, order)?.isShipped && !order.isSupplied
/** Nobody sends them any more once a robot is under way or the order has ended: the guest would get them twice. */
function withdrawParcel(world: World, order: RobotOrder) {
  const parcel = parcelOf(world, order)
  if (parcel && !parcel.isShipped) parcel.isCancelled = true
}

/** What has happened since somebody last looked: robots take what waits, and those under way get on. */
export function advance(world: World) {
  const now = Date.now()
  for (const order of orders(world)) {
    if (order.state === 'waiting' && !isOwed(world, order)) {
      const busy = orders(world)
        .filter((other) => other.state === 'moving' || other.state === 'blocked')
        .map(({ robot }) => robot?.id)
      const free = robots(world).find(
        ({ id, ouId, isBlocked }) =>
          ouId === order.ouId && !isBlocked && !busy.includes(id) && !order.without.includes(id),
      )
      if (free) {
        withdrawParcel(world, order)
        Object.assign(order, { robot: free, state: 'moving', startedAt: now })
      }
    }
    if (order.state !== 'moving') continue
    const written = order.track.length
    for (const [after, content, place] of stages.slice(written)) {
      const time = order.startedAt + after * 1000
      if (time > now) break
      write(order, `${order.robot!.name} ${content}`, time)
      order.track.push({ createdTime: new Date(time).toISOString(), content: place(order) })
    }
    if (now - order.startedAt >= arrival) order.state = 'done'
  }
}

type Wanted = Pick<RobotOrder, 'ouId' | 'orderSource' | 'missionType' | 'from' | 'to' | 'what'> & Partial<RobotOrder>
export function send(world: World, wanted: Wanted) {
  const order: RobotOrder = {
    priority: 2,
    goods: [],
    without: [],
    reason: '',
    log: [],
    track: [],
    startedAt: 0,
    quietUntil: 0,
    ...wanted,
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

/** A guest takes goods out of a slot himself, or has them brought to his room. */
export function buy(world: World, machine: Machine, slotId: number, qty: number, room?: string) {
  const slot = machine.slots.find(({ id }) => id === slotId) ?? refuse('货道不存在')
  if (machine.connStatus !== 1) refuse('智贩机离线')
  if (qty > qtyIn(world, machine, slot.skuId)) refuse('货道没有这么多')
  const goods = [{ skuId: slot.skuId, locationCode: slot.locationCode, qty }]
  if (room)
    return send(world, {
      ouId: machine.ouId,
      orderSource: 2,
      missionType: 2,
      from: machine.mapName,
      to: room,
      what: catalogue(world).sku(slot.skuId).productName,
      machine,
      goods,
    })
  stock(world).apply([{ stockId: machine.stockId, skuId: slot.skuId, batchNo: '', codes: [], qty: -qty }], {
    by: { billCode: billCode(world, 'ZS'), kind: 'vendor' },
  })
}

export function block(world: World, robotId: number) {
  const robot = robots(world).find(({ id }) => id === robotId) ?? refuse('机器人不存在')
  advance(world)
  robot.isBlocked = !robot.isBlocked
  const order = orders(world).find(
    (other) => other.robot?.id === robotId && (other.state === 'moving' || other.state === 'blocked'),
  )
  if (!robot.isBlocked) {
    if (order) withdrawParcel(world, order)
    if (order)
      Object.assign(order, { state: 'moving', startedAt: Date.now() - (order.track.length - 1) * 6000, reason: '' })
    return
  }
  const reason = '机器人卡在电梯口'
  raise(world, {
    ouId: robot.ouId,
    deviceCode: `RB${robot.id}`,
    deviceName: robot.name,
    amhsTypeName: '配送机器人',
    location: order?.track.at(-1)?.content ?? '待命点',
    exceptionReason: reason,
  })
  if (!order) return
  Object.assign(order, { state: 'blocked', reason, quietUntil: 0 })
  write(order, reason)
  notify(world, {
    ouId: order.ouId,
    billNo: order.orderNo,
    billName: '配送异常',
    msgContent: `${order.what || order.to} 没有送到：${reason}`,
    moduleUrl: 'AppAuvDelivery',
    businessId: order.id,
  })
}
export function breakMachine(world: World, machineId: number) {
  const machine = machinesOf(world).find(({ id }) => id === machineId) ?? refuse('智贩机不存在')
  machine.connStatus = machine.connStatus === 1 ? 2 : 1
  if (machine.connStatus === 1) return
  raise(world, {
    ouId: machine.ouId,
    deviceCode: machine.vendorCode,
    deviceName: `智贩机 ${machine.vendorCode}`,
    amhsTypeName: '智贩机',
    location: machine.mapName,
    exceptionReason: '货道电机不转',
  })
  notify(world, {
    ouId: machine.ouId,
    billNo: machine.vendorCode,
    billName: '智贩机异常',
    msgContent: `${machine.mapName} 的智贩机 ${machine.vendorCode}：货道电机不转`,
    moduleUrl: 'AppAuvVendor',
    businessId: machine.id,
  })
}

/** What the staff may do now. */
export function buttonsOf({ state, orderSource, quietUntil }: RobotOrder) {
  if (quietUntil > Date.now()) return []
  const ofGuest = orderSource !== 3
  if (state === 'waiting') return ofGuest ? [1, 2, 21] : [8, 21]
  if (state === 'blocked') return ofGuest ? [42, 2, 3, 22] : [41, 32, 3, 22]
  return []
}
export const findOrder = (world: World, id: unknown) =>
  orders(world).find((order) => order.id === Number(id)) ?? refuse('订单不存在')

export function operate(world: World, orderId: unknown, type: number) {
  advance(world)
  const order = findOrder(world, orderId)
  const fromWarehouse = type === 2 || type === 4
  const owed = isOwed(world, order)
  if (!isOpen(order) || (!buttonsOf(order).includes(type) && !(fromWarehouse && owed)))
    refuse(`订单${names[order.state]}，不能这样处理`)
  if (fromWarehouse && !owed) refuse('仓库还没有发货')
  if (!fromWarehouse && owed) refuse('商品已经从仓库发出')
  const freed = () => void (order.robot && (order.robot.isBlocked = false))
  if ([5, 6, 7, 8, 41, 1, 11, 42].includes(type)) {
    if (type > 40) freed()
    moveGoods(world, order, 1)
    order.state = 'cancelled'
    withdrawParcel(world, order)
    return write(order, '已取消')
  }
  if (fromWarehouse) {
    // What the robot carries comes back into its slot: the guest gets others.
    moveGoods(world, order, 1)
    Object.assign(order, { machine: undefined, isSupplied: true })
    order.state = type === 2 ? 'done' : 'waiting'
    return write(order, type === 2 ? '仓库发货，人工送达' : '仓库发货，等待机器人')
  }
  if ([3, 13].includes(type)) {
    Object.assign(order, {
      state: 'waiting',
      without: [...order.without, order.robot?.id],
      robot: undefined,
      track: [],
    })
    return write(order, '改派机器人')
  }
  if (type > 20 && type < 30) {
    order.quietUntil = Date.now() + waitingMinutes * 60_000
    return write(order, `继续等待 ${waitingMinutes} 分钟`)
  }
  if (type === 33) freed()
  order.state = 'byHand'
  write(order, '改为人工配送')
}
export function complete(world: World, orderId: unknown) {
  const order = findOrder(world, orderId)
  if (!isOpen(order)) refuse(`订单${names[order.state]}`)
  // The warehouse's goods have arrived: the machine's come back.
  if (isOwed(world, order)) moveGoods(world, order, 1)
  order.state = 'done'
  withdrawParcel(world, order)
  write(order, '已确认完成')
}

export function orderRow(world: World, order: RobotOrder) {
  const { sku } = catalogue(world)
  const {
    id,
    ouId,
    orderNo,
    orderSource,
    missionType,
    priority,
    from,
    to,
    what,
    state,
    robot,
    createdTime,
    reason,
    goods,
  } = order
  return {
    id,
    orderNo,
    orderSource,
    missionType,
    priority,
    fieldId: ouId,
    orderStatus: state,
    orderStatusName: names[state],
    operateButtonTypeIds: buttonsOf(order),
    createdTime,
    exceptionReason: reason,
    coordinateAlias: missionType === 2 ? from : '',
    destinationCoordinateAlias: to,
    productName: what,
    robotName: robot?.name ?? '',
    isOver: !isOpen(order),
    details: goods.length
      ? goods.map(({ skuId, locationCode, qty }) => ({
          tacticName: sku(skuId).productName,
          locationCode,
          goodsNum: qty,
        }))
      : what
        ? [{ tacticName: what }]
        : [],
  }
}
