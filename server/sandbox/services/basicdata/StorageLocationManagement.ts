import { storageLocations } from '../../bills/storage'
import { among, fitting } from '../../engine/list'
import { paged, service } from '../../service'

export default service(['ShopTools'], {
  GetAll({ input, world }) {
    const code = String(input.locationCode ?? '')
      .trim()
      .toLowerCase()
    const found = fitting(storageLocations(world), input, { stockIds: among('stockId') })
    return paged(
      found.filter(({ locationCode }) => !code || locationCode.toLowerCase() === code),
      input,
    )
  },
})
