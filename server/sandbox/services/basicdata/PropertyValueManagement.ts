import { asValues, goodsClasses, styles } from '../../chain/goodsKinds'
import { among, fitting, like } from '../../engine/list'
import { dictionaryCalls, entriesOf, propertyValueBook } from '../../masterData/dictionaries'
import { valuesOf } from '../../masterData/properties'
import { paged, service } from '../../service'
import { planValues } from '../../styleSelection/plan'
import { supplyPropertyValues } from '../../world/shopEquipment'

/** The properties by which the chain sorts its goods, by their ids in both installations. */
const ofChain: Record<number, object[] | undefined> = {
  1702: asValues(goodsClasses),
  1707: asValues(goodsClasses),
  1662: asValues(styles),
  1630: asValues(styles),
}

export default service('everybody', {
  /** The values of a property of records or of goods: one page, or without a page number all. */
  GetValueList({ input, world }) {
    const ofGoods = () =>
      propertyValueBook
        .rows(world)
        .filter(({ propertyId, status }) => Number(propertyId) === Number(input.propertyId) && Number(status))
    const found = fitting([...valuesOf(input.propertyId), ...ofGoods()], input, {
      searchKey: like('propertyValueCode', 'propertyValueName'),
    })
    return input.maxResultCount ? paged(found, input) : found
  },
  GetSysProValueByCode: ({ input }) => paged(planValues[input.propertyCode] ?? [], input),
  GetPropertyValueList: ({ input }) => supplyPropertyValues(input.propertyId),
  GetPropertyId(request) {
    const values = ofChain[Number(request.input.propertyId)]
    if (values)
      return paged(
        fitting(values, request.input, { searchKey: like('propertyValueCode', 'propertyValueName') }),
        request.input,
      )
    return entriesOf(propertyValueBook, request, { propertyId: among('propertyId') })
  },
  ...dictionaryCalls(propertyValueBook),
})
