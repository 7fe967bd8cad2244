import { shopsAsked, spanAsked } from '../../book/requestedShops'
import { bill } from '../../book/bills'
import { like } from '../../engine/list'
import { paged, refuse, service, type Request } from '../../service'
import { orders } from '../../till/orders'
import { deliverySale } from '../../till/saleTypes'

/** Sold goods that were not in stock. */
function backorders(request: Request) {
  const shops = new Set(shopsAsked(request).map(({ id }) => id))
  return orders(request.world).filter(
    (order) => Number(order.saleTypeId) === deliverySale && shops.has(Number(order.shopID)),
  )
}

export default service(['Report'], {
  GetAll(request) {
    const { input } = request
    const { from, until } = spanAsked(input)
    const matchingOrders = backorders(request).filter(
      (order) =>
        Date.parse(order.billDate) >= from &&
        Date.parse(order.billDate) <= until &&
        like('billCode', 'memberName', 'memberMobile')(order, input.searchKey ?? ''),
    )
    return paged(
      matchingOrders.reverse().map(({ id, billCode, billDate, shopName, memberName, payamount, qty }) => ({
        id,
        billCode,
        billDate,
        shopName,
        memberName,
        payamount,
        qty,
      })),
      input,
    )
  },
  GetSdPosBackorderById(request) {
    const { id } =
      backorders({ ...request, input: {} }).find((order) => order.id === Number(request.input.sdPosBackorderId)) ??
      refuse('订单不存在')
    return { ...bill({ ...request, input: { id } }), payInfo: {}, sdGroupReqList: null }
  },
})
