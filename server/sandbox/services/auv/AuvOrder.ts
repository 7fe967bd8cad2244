import { among, fitting, newestFirst } from '../../engine/list'
import { paged, refuse } from '../../service'
import { homeFigures } from '../../smartMachine/figures'
import { advance, findOrder, orders, robots, send } from '../../smartMachine/robotOrders'
import { complete, operate, orderRow } from '../../smartMachine/robotSteps'
import { points } from '../../smartMachine/robotPoints'
import { machineService } from '../../smartMachine/staff'

export default machineService({
  GetAppHome: ({ input, world }) => homeFigures(world, input),
  TriggerCreateOrder({ input, world }) {
    const ouId = Number(input.ouId)
    if (!robots(world).some((robot) => robot.ouId === ouId)) refuse('场域没有机器人')
    const place = (id: unknown) =>
      points(ouId).find((point) => point.id === Number(id))?.coordinateAlias ?? refuse('点位不存在')
    const missionType = Number(input.missionType) === 4 ? 4 : 2
    const from = missionType === 2 ? place(input.coordinateId) : '待命点'
    return send(world, {
      ouId,
      orderSource: 3,
      missionType,
      priority: Number(input.priority),
      from,
      to: place(input.destinationCoordinateId),
      productName: String(input.productName ?? ''),
    }).id
  },
  GetOrderList({ input, world }) {
    advance(world)
    const rows = orders(world)
      .filter(({ ouId }) => ouId === Number(input.ouId))
      .map((order) => orderRow(world, order))
    return paged(
      newestFirst(
        fitting(rows, input, {
          orderIds: among('id'),
          missionType: among('missionType'),
          orderStatus: among('orderStatus'),
        }),
      ),
      input,
    )
  },
  GetOrderLogList: ({ input, world }) => paged([...findOrder(world, input.orderId).log].reverse(), input),
  GetOrderTrackList: ({ input, world }) => paged([...findOrder(world, input.orderId).track].reverse(), input),
  AbnormalOperation: ({ input, world }) => operate(world, input.orderId, Number(input.operateType)),
  UpdateOrderStatus({ input, world }) {
    if (input.newStatus !== 'Completed') refuse('状态不正确')
    complete(world, input.orderId)
  },
})
