import { properties, valueId, valuesOf } from '../../bills/purchase/inquiries'
import { among, fitting } from '../../engine/list'
import { propertiesOf } from '../../masterData/properties'
import { goodsProperties } from '../../masterData/dictionaries'
import { paged, service } from '../../service'
import { supplyPropertyTree } from '../../world/shopEquipment'

export default service('everybody', {
  GetAllBasPropertyByCurrent: () => properties.map(({ skuValue: _of, ...property }) => property),
  SearchTree: ({ input }) => supplyPropertyTree.filter(({ propertyCode }) => propertyCode === input.propertyCode),
  GetPropertyByType: ({ input }) => propertiesOf(input.dateType),
  GetListByCondition: ({ input }) => ({
    items: properties
      .filter(({ propertyCode }) => propertyCode === input.propertyCode)
      .map(({ skuValue: _of, ...property }) => property),
  }),
  /** One property or all of them, with the values that goods have. */
  GetListPropertyAndValue({ input, world }) {
    const items = properties
      .filter(({ propertyCode }) => !input.propertyCode || propertyCode === input.propertyCode)
      .map((property) => {
        const { skuValue: _of, ...shown } = property
        return {
          ...shown,
          basPropertyValueList: valuesOf(world, property).map((name) => ({
            id: valueId(world, property, name),
            propertyValueCode: name,
            propertyValueName: name,
          })),
        }
      })
    return { items, totalCount: items.length }
  },
  GetAll: ({ input }) => paged(fitting(goodsProperties, input, { controlType: among('controlType') }), input),
})
