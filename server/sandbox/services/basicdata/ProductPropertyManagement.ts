import { propertyValueBook } from '../../masterData/dictionaries'
import { propertiesOf } from '../../masterData/features'
import { skusOf, tableOf } from '../../masterData/savedGoods'
import { service } from '../../service'

export default service('everybody', {
  GetProductPropertys: () => ({}),
  /** The properties of the category, with the product's values. */
  GetProductPropertyList({ input, world }) {
    const [sku] = skusOf(world, input.productID)
    const savedProperties = tableOf(world, input.productID, 'productProperty_ChildTable')
    return propertiesOf(sku?.categoryId).map(
      ({ itemSourceId, propertyCode, propertyName, controlType, dataSource }) => {
        const productValue =
          savedProperties?.find(({ propertyId }) => Number(propertyId) === itemSourceId) ??
          sku?.basProductPropertyRpcDtos.find((property) => property.propertyId_PropertyName === propertyName)
        // The demo's goods only store the name of the value.
        const code =
          propertyValueBook
            .rows(world)
            .find(({ propertyValueName }) => propertyValueName === productValue?.propertyValueName)
            ?.propertyValueCode ?? ''
        return {
          id: 0,
          propertyValueCode: code,
          propertyValueName: '',
          ...productValue,
          propertyId: itemSourceId,
          propertyId_PropertyCode: propertyCode,
          propertyId_PropertyName: propertyName,
          controlType,
          dataSource,
          productId: Number(input.productID),
        }
      },
    )
  },
  /** Care instructions, for goods that have any. */
  GetProductPropertyAndAttachmentList: ({ input }) => ({
    productAttachmentList: [1004, 1011].includes(Number(input.productID))
      ? [{ fileName: '洗涤说明.txt', fileUrl: 'goods/care.txt' }]
      : [],
  }),
})
