import { featureOf } from '../../masterData/features'
import { service } from '../../service'

export default service({ GetCategoryFeature: ({ input }) => featureOf(input.categoryID) })
