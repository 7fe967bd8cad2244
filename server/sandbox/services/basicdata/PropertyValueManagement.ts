import { among, fitting, like } from '../../engine/list'
import { dictionaryCalls, entriesOf, propertyValueBook } from '../../masterData/dictionaries'
import { valuesOf } from '../../masterData/properties'
import { paged, service } from '../../service'
import { supplyPropertyValues } from '../../world/supplies'

export default service({
  GetValueList: ({ input }) => paged(fitting(valuesOf(input.propertyId), input, { searchKey: like('propertyValueCode', 'propertyValueName') }), input),
  GetPropertyValueList: ({ input }) => supplyPropertyValues(input.propertyId),
  GetPropertyId: (request) => entriesOf(propertyValueBook, request, { propertyId: among('propertyId') }),
  ...dictionaryCalls(propertyValueBook),
})
