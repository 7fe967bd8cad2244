import { fitting, like } from '../../engine/list'
import { paged, service } from '../../service'
import { categories } from '../../world/goods'

export default service({
  GetListByCondition: ({ input }) => paged(fitting(categories, input, { searchKey: like('categoryCode', 'categoryName') }), input),
})
