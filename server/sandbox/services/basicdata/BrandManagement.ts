import { fitting, like } from '../../engine/list'
import { paged, service } from '../../service'
import { brands } from '../../world/goods'

export default service({
  GetListByCondition: ({ input }) =>
    paged(fitting(brands, input, { brandCode: like('brandCode'), brandName: like('brandName'), searchKey: like('brandCode', 'brandName') }), input),
})
