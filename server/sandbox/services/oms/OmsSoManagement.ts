import { delivers, findOrder, onlineOrders, findOpenOrder } from '../../bills/onlineOrder'
import type { OnlineOrder } from '../../bills/onlineTypes'
import { next } from '../../engine/bills'
import { refuse, service, type Fields, type Method, type Request } from '../../service'

const withCode = (orders: OnlineOrder[], code: unknown) =>
  code ? orders.find(({ transCode }) => transCode.split(';')[0] === code) : undefined
const ownOrders = (request: Request) => onlineOrders(request.world).filter((order) => delivers(request, order))

/** Returns one hidden value, if the platform allows it. */
const reveal =
  (field: keyof OnlineOrder['receiver']): Method =>
  (request) => {
    const order = withCode(ownOrders(request), request.input.transCode) ?? refuse('平台订单不存在')
    return order.reveals ? order.receiver[field] : refuse('平台不允许查看这张订单的收件信息')
  }

/** The values that lists hide until the user opens them. */
const sensitive: Method = (request) => ({
  douYinOrderinfoInputDto: (request.input.douYinOrderinfoInputDto as Fields[]).flatMap(({ orderId }) => {
    const { receiver } = withCode(ownOrders(request), orderId) ?? {}
    if (!receiver) return []
    const { name, mobile, address } = receiver
    return { orderId, receiverName: name, receiverMobile: mobile, receiverAddress: address }
  }),
})

export default service(['ShopTools', 'APP-SmartVendingMachine'], {
  ReceiverNameDecrypt: reveal('name'),
  ReceiverMobileDecrypt: reveal('mobile'),
  ReceiverAddressDecrypt: reveal('address'),
  KuaiShouBatchSensitive: sensitive,
  DouyinBatchSensitive: sensitive,

  RefAndAcc({ input, user, world }) {
    for (const id of input.soId as number[]) {
      const order = findOpenOrder(world, user, id)
      if (order.dispatchStatus !== 1) refuse('这张发货单已经被接单')
      if (!input.isRef && !input.rejectReasonId) refuse('请选择拒单原因')
      order.dispatchStatus = input.isRef ? 2 : 3
    }
  },
  QueryCertificate: ({ input, user, world }) => findOrder(world, user, input.soId).certificates,
  CreateOrUpdateCertificate({ input, user, world }) {
    const order = findOpenOrder(world, user, input.soId)
    const certificates = order.certificates.filter(({ id }) => !(input.deltedIds ?? []).map(Number).includes(id))
    for (const row of input.certificateList ?? []) {
      const { certificateType, certificateTypeName, certificateCode, certificateName, certificateMobile } = row
      const fields = { certificateType, certificateTypeName, certificateCode, certificateName, certificateMobile }
      const known = certificates.find(({ id }) => id === Number(row.id))
      if (known) Object.assign(known, fields)
      else certificates.push({ id: next(world, 'line', 70_001), soId: order.id, ...fields })
    }
    order.certificates = certificates
  },
})
