import { among, fitting, like } from '../../engine/list'
import { dictionaryCalls, entriesOf, propertyValueBook } from '../../masterData/dictionaries'
import { valuesOf } from '../../masterData/properties'
import { paged, service } from '../../service'
import { supplyPropertyValues } from '../../world/supplies'

export default service({
  /** Those of a record's property, or of one of goods: a page of them, or without a number all. */
  GetValueList({ input, world }) {
    const ofGoods = () => propertyValueBook.rows(world).filter(({ propertyId, status }) => Number(propertyId) === Number(input.propertyId) && Number(status))
    const found = fitting([...valuesOf(input.propertyId), ...ofGoods()], input, { searchKey: like('propertyValueCode', 'propertyValueName') })
    return input.maxResultCount ? paged(found, input) : found
  },
  GetPropertyValueList: ({ input }) => supplyPropertyValues(input.propertyId),
  GetPropertyId: (request) => entriesOf(propertyValueBook, request, { propertyId: among('propertyId') }),
  ...dictionaryCalls(propertyValueBook),
})
