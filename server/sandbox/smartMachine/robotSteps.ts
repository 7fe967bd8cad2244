import { refuse } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import {
  advance,
  findOrder,
  isOpen,
  hasUnrecordedParcel,
  moveGoods,
  stateNames,
  withdrawParcel,
  write,
  type RobotOrder,
} from './robotOrders'

export const waitingMinutes = 5

/** The actions that the staff may take now. */
export function buttonsOf({ state, orderSource, quietUntil }: RobotOrder) {
  if (quietUntil > Date.now()) return []
  const ofGuest = orderSource !== 3
  if (state === 'waiting') return ofGuest ? [1, 2, 21] : [8, 21]
  if (state === 'blocked') return ofGuest ? [42, 2, 3, 22] : [41, 32, 3, 22]
  return []
}

export function operate(world: World, orderId: unknown, type: number) {
  advance(world)
  const order = findOrder(world, orderId)
  const fromWarehouse = type === 2 || type === 4
  const owed = hasUnrecordedParcel(world, order)
  if (!isOpen(order) || (!buttonsOf(order).includes(type) && !(fromWarehouse && owed)))
    refuse(`订单${stateNames[order.state]}，不能这样处理`)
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
    // The robot returns its goods to the machine, since the guest gets others.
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
  if (!isOpen(order)) refuse(`订单${stateNames[order.state]}`)
  // The guest has the warehouse's goods, so those of the machine are returned to it.
  if (hasUnrecordedParcel(world, order)) moveGoods(world, order, 1)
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
    productName,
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
    orderStatusName: stateNames[state],
    operateButtonTypeIds: buttonsOf(order),
    createdTime,
    exceptionReason: reason,
    coordinateAlias: missionType === 2 ? from : '',
    destinationCoordinateAlias: to,
    productName,
    robotName: robot?.name ?? '',
    isOver: !isOpen(order),
    details: goods.length
      ? goods.map(({ skuId, locationCode, qty }) => ({
          tacticName: sku(skuId).productName,
          locationCode,
          goodsNum: qty,
        }))
      : productName
        ? [{ tacticName: productName }]
        : [],
  }
}
