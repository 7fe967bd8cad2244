import { findOrder } from '../../bills/onlineOrder'
import { refuse, service } from '../../service'

export default service(['ShopTools', 'APP-SmartVendingMachine'], {
  CancelOrder({ input, user, world }) {
    const order = findOrder(world, user, input.order)
    if (order.isShipped) refuse('这张发货单已经发货')
    if (!order.waybillCode) refuse('这张发货单没有运单号')
    order.waybillCode = ''
  },
  OrderRoute({ input, user, world }) {
    const { waybillCode, soDate, isShipped } = findOrder(world, user, input.order)
    if (!waybillCode) refuse('这张发货单没有运单号')
    const stations = ['运单已生成', ...(isShipped ? ['包裹已揽收', '已到达杭州转运中心', '派送中'] : [])]
    return stations
      .map((remark, at) => ({
        remark,
        acceptTime: new Date(Date.parse(soDate) + (at * 5 + 1) * 3_600_000).toISOString(),
      }))
      .reverse()
  },
})
