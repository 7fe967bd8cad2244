import { propertiesOf, specsOf } from '../../masterData/features'
import { service } from '../../service'

export default service(['APP-BasicData', 'goodsProductApprove'], {
  GetAllItem: ({ input }) => (Number(input.itemType) === 1 ? propertiesOf : specsOf)(input.categoryID),
})
