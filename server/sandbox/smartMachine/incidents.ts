import { billCode } from '../engine/bills'
import { stock } from '../engine/stock'
import { refuse } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import type { Machine } from '../world/machines'
import { machinesOf, qtyIn } from './machines'
import { notify, raise } from './notices'
import { advance, orders, robots, send, withdrawParcel, write } from './robotOrders'

/* What guests do, and what goes wrong: the page at /sandbox/rooms/ has a button for each. */

/** A guest takes goods out of a slot, or has them brought to a room. */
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
      productName: catalogue(world).sku(slot.skuId).productName,
      machine,
      goods,
    })
  stock(world).apply([{ stockId: machine.stockId, skuId: slot.skuId, batchNo: '', codes: [], qty: -qty }], {
    by: { billCode: billCode(world, 'ZS'), kind: 'vendor' },
  })
}

/** Stops a robot in front of the lift, or lets it go on. */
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
    msgContent: `${order.productName || order.to} 没有送到：${reason}`,
    moduleUrl: 'AppAuvDelivery',
    businessId: order.id,
  })
}

/** Breaks a machine, or repairs it. */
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
