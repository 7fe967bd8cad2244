import { fitting, like } from '../../engine/list'
import { paged, service } from '../../service'
import { brands } from '../../world/goods'

export default service({
  /** Those that may be chosen for an organisation and a shop. */
  GetAllForSelectPost: ({ input }) => paged(fitting(brands, input, { searchKey: like('brandCode', 'brandName') }), input),
  GetListByCondition: ({ input }) =>
    paged(fitting(brands, input, { brandCode: like('brandCode'), brandName: like('brandName'), searchKey: like('brandCode', 'brandName') }), input),
})
