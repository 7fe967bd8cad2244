import { among, fitting, like, pageOf, type Rule } from '../../engine/list'
import { service } from '../../service'
import { catalogue } from '../../world/catalogue'
import { goods, type UniqueCode } from '../../world/goods'

export default service({
  GetAll({ input, world }) {
    const { sku } = catalogue(world)
    const ofSku =
      (field: 'barcode' | 'skuCode' | 'productCode'): Rule<UniqueCode> =>
      (code, asked) =>
        like(field)(sku(code.skuId), asked)
    const found = fitting(goods(world).uniqueCodes, input, {
      productUniqueCode: (code, asked) => code.productUniqueCode.toLowerCase() === String(asked).toLowerCase(),
      productUniqueCodes: (code, asked) => (asked as string[]).some((one) => one.toLowerCase() === code.productUniqueCode.toLowerCase()),
      stockIds: among('stockId'), inventoryStatuss: among('inventoryStatus'), inventoryStatus: among('inventoryStatus'),
      barCode: ofSku('barcode'), skuCode: ofSku('skuCode'), productCode: ofSku('productCode'),
    })
    return pageOf(found, input, (code) => {
      const { barcode, skuCode, productName } = sku(code.skuId)
      return { ...code, groupId: world.group.groupId, ouId: world.group.ouId, barCode: barcode, skuCode, productName }
    })
  },
})
