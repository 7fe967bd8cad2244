import { among, fitting, like, pageOf } from '../../engine/list'
import { service } from '../../service'
import { remoteReturns } from '../../till/remoteReturns'

export default service({
  GetAll({ input, world }) {
    const found = fitting(remoteReturns(world), input, {
      shopIds: among('shopId'),
      status: among('status'),
      searchKey: like('billCode', 'sourceBillNo', 'customer', 'customerPhone'),
    })
    return { pagedResultDtoList: pageOf(found, input, (row) => row) }
  },
})
