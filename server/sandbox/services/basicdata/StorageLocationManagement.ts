import { storageLocations } from '../../bills/storageLocations'
import { among, fitting, like } from '../../engine/list'
import { paged, service } from '../../service'

export default service(['ShopTools'], {
  GetAll({ input, world }) {
    const rules = { stockIds: among('stockId'), locationCode: like('locationCode') }
    return paged(fitting(storageLocations(world), input, rules), input)
  },
})
