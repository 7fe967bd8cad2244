import { fitting, like } from '../../engine/list'
import { valuesOf } from '../../masterData/properties'
import { paged, service } from '../../service'

export default service({
  GetValueList: ({ input }) => paged(fitting(valuesOf(input.propertyId), input, { searchKey: like('propertyValueCode', 'propertyValueName') }), input),
})
