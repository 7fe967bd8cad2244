import { among, fitting, like, pageOf } from '../../engine/list'
import { owns } from '../../engine/ownership'
import { service } from '../../service'
import { atTill } from '../../till/access'
import { returnStates } from '../../till/inquiry'
import { orders } from '../../till/orders'
import { remoteReturns } from '../../till/remoteReturns'

export default service(atTill(), {
  GetAll(request) {
    const { input, world } = request
    const ownReturns = remoteReturns(world).filter((row) => owns(request, row))
    const stateOf = returnStates(world)
    const isOpen = (code: string) => orders(world).some((order) => order.billCode === code && stateOf(order) < 3)
    const matchingReturns = fitting(ownReturns, input, {
      shopIds: among('shopId'),
      status: among('status'),
      // Only returns that a till can still accept.
      isReferenced: ({ sourceBillNo }) => isOpen(sourceBillNo),
      searchKey: like('billCode', 'sourceBillNo', 'customer', 'customerPhone'),
    })
    return { pagedResultDtoList: pageOf(matchingReturns, input, (row) => row) }
  },
})
