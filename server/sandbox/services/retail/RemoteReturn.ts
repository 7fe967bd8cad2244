import { among, fitting, like, pageOf } from '../../engine/list'
import { isHis } from '../../engine/own'
import { service } from '../../service'
import { remoteReturns } from '../../till/remoteReturns'
import { atTill } from '../../till/access'

export default service(atTill(), {
  GetAll(request) {
    const { input, world } = request
    const own = remoteReturns(world).filter((row) => isHis(request, row))
    const found = fitting(own, input, {
      shopIds: among('shopId'),
      status: among('status'),
      searchKey: like('billCode', 'sourceBillNo', 'customer', 'customerPhone'),
    })
    return { pagedResultDtoList: pageOf(found, input, (row) => row) }
  },
})
