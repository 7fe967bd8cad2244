import { featureOf } from '../../masterData/features'
import { service } from '../../service'

export default service(['APP-BasicData', 'goodsProductApprove'], {
  GetCategoryFeature: ({ input }) => featureOf(input.categoryID),
})
