import { properties } from '../../bills/purchase/inquiries'
import { propertiesOf } from '../../masterData/properties'
import { goodsProperties } from '../../masterData/dictionaries'
import { paged, service } from '../../service'

export default service({
  GetAllBasPropertyByCurrent: () => properties.map(({ of: _of, ...property }) => property),
  GetPropertyByType: ({ input }) => propertiesOf(input.dateType),
  GetAll: ({ input }) => paged(goodsProperties, input),
})
