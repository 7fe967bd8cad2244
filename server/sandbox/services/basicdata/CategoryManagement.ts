import { fitting, like } from '../../engine/list'
import { paged, Plain, service } from '../../service'
import { categories } from '../../world/goods'

export default service({
  GetListByCondition: ({ input }) => paged(fitting(categories, input, { searchKey: like('categoryCode', 'categoryName') }), input),
  /** The tree below one root, which stands for all goods. */
  GetCategoryTree: () => new Plain([{ id: 0, categoryName: '全部商品', childNodes: categories.map((category) => ({ ...category, childNodes: [] })) }]),
})
