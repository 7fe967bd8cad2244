import { among, fitting, from, like, newestFirst, pageOf, until } from '../../engine/list'
import {
  businessStatusOf,
  delivers,
  findOrder,
  deliveryNoteId,
  onlineOrders,
  findOpenOrder,
  orderRow,
  orderView,
} from '../../bills/onlineOrder'
import { deliver } from '../../bills/onlineReview'
import { refuse, service } from '../../service'
import { printTemplates } from '../../world/printTemplates'

export default service(['ShopTools', 'APP-SmartVendingMachine'], {
  DnOmniResult({ input, user, world }) {
    const ownOrders = onlineOrders(world).filter((order) => delivers({ world, user }, order))
    const rows = ownOrders.map((order) => ({
      order,
      createdTime: order.soDate,
      ...orderRow(world, order),
      plain: order.receiver,
      pickupCode: order.pickupCode,
      doDate: order.doDate,
      memberCode: order.memberCode,
      businessStatus: businessStatusOf(order),
      checkStatus: order.isReviewed ? 2 : 1,
    }))
    const matchingRows = fitting(rows, input, {
      billCode: like('billCode'),
      soDateStart: from('soDate'),
      soDateEnd: until('soDate'),
      doDateStart: from('doDate'),
      doDateEnd: until('doDate'),
      memberCode: like('memberCode'),
      dispatchStatus: among('dispatchStatus'),
      transCode: like('transCode'),
      businessStatusList: among('businessStatus'),
      checkStatus: among('checkStatus'),
      deliveryOuId: among('deliveryOuId'),
      deliveryShopId: among('deliveryShopId'),
      deliveryStockId: among('deliveryStockId'),
      waybillCode: like('waybillCode'),
      pickupCode: among('pickupCode'),
      ouId: among('ouId'),
      shopId: among('shopId'),
      consignee: (row, asked) => row.plain.name.includes(String(asked)),
      consigneeMobile: (row, asked) => row.plain.mobile.includes(String(asked)),
    })
    return pageOf(newestFirst(matchingRows), input, ({ order }) => orderRow(world, order))
  },
  GetDnOmniResultDtl: ({ input, user, world }) => orderView(world, findOrder(world, user, input.id)),

  ChangeOrder({ input, user, world }) {
    const { waybillCode, logisticsId, deliverer } = input
    Object.assign(findOpenOrder(world, user, input.id), {
      waybillCode: waybillCode ?? '',
      logisticsId: Number(logisticsId) || '',
      deliverer,
    })
  },
  GetCourierNumber({ input, user, world }) {
    const order = findOpenOrder(world, user, input.soId)
    if (order.dispatchStatus !== 2) refuse('请先接单')
    if (!order.logisticsId) refuse('请先选择物流公司')
    if (order.logisticsId === 802) refuse('同城快运没有返回运单号，请换一家物流公司或手工填写')
    return (order.waybillCode ||= `XD${order.id}${String(order.lines.length).padStart(4, '0')}`)
  },
  QueryProductStorage: () => true,
  Deliver: ({ input, user, world }) =>
    deliver(world, findOpenOrder(world, user, deliveryNoteId(input.soId)), {
      isHandSend: !!input.isHandSend,
      selfCode: String(input.selfCode ?? '').trim(),
    }),

  Print: () => printTemplates.delivery,
  DnOmniPrint({ input, user, world }) {
    return (input.ids as number[]).map((id) => {
      const order = findOrder(world, user, id)
      const { soExtDto: _ext, ...view } = orderView(world, order)
      const { name, mobile, address } = order.receiver
      // The printed paper is for the receiver, so it shows the full address.
      return { ...view, ...(order.reveals && { consignee: name, consigneeMobile: mobile, completeAddress: address }) }
    })
  },
  PintCountUpdate({ body, user, world }) {
    for (const { id, count } of body as { id: number; count: number }[])
      findOrder(world, user, id).printCount += Number(count)
  },
})
