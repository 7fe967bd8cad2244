import { properties } from '../../bills/purchase/inquiries'
import { propertiesOf } from '../../masterData/properties'
import { goodsProperties } from '../../masterData/dictionaries'
import { paged, service } from '../../service'
import { catalogue } from '../../world/catalogue'
import { supplyPropertyTree } from '../../world/supplies'

export default service({
  GetAllBasPropertyByCurrent: () => properties.map(({ of: _of, ...property }) => property),
  SearchTree: ({ input }) => supplyPropertyTree.filter(({ propertyCode }) => propertyCode === input.propertyCode),
  GetPropertyByType: ({ input }) => propertiesOf(input.dateType),
  GetListByCondition: ({ input }) => ({
    items: properties
      .filter(({ propertyCode }) => propertyCode === input.propertyCode)
      .map(({ of: _of, ...property }) => property),
  }),
  /** One property with the values that goods have of it. */
  GetListPropertyAndValue({ input, world }) {
    const items = properties
      .filter(({ propertyCode }) => propertyCode === input.propertyCode)
      .map(({ of, ...property }) => {
        const values = [...new Set(catalogue(world).skus.map(of))].filter(Boolean)
        return {
          ...property,
          basPropertyValueList: values.map((name, index) => ({
            id: property.id * 100 + index,
            propertyValueCode: name,
            propertyValueName: name,
          })),
        }
      })
    return { items, totalCount: items.length }
  },
  GetAll: ({ input }) => paged(goodsProperties, input),
})
