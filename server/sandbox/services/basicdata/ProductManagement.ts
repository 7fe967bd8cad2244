import { pageOf } from '../../engine/list'
import { asked } from '../../engine/products'
import { anyCase, refuse, service } from '../../service'
import { catalogue } from '../../world/catalogue'

export default service({
  Get({ input, world }) {
    const { productId, productCode, productName, unitId, unitName } = catalogue(world).skus.find((sku) => sku.productId === Number(input.id)) ?? refuse('商品不存在')
    return { id: productId, productCode, productName, unitId, unitName, multiUnitEnabled: false }
  },
  /** Products by their SKUs: one that has a SKU which fits. */
  GetListByCondition({ input, world }) {
    const skus = asked(world, anyCase({ ...input, barCode: input.skuBarCode, searchKey: input.searchKey || input.productNameOrCode, skuCode: '' }))
    const ous: number[] = (input.ouIdList ?? []).map(Number)
    const fits = (own: number[]) => !ous.length || (input.matchAllOuIds ? ous.every((id) => own.includes(id)) : ous.some((id) => own.includes(id)))
    const products = new Map(skus.filter((sku) => fits(sku.ouIds)).map((sku) => [sku.productId, sku]))
    return pageOf([...products.values()], input, ({ productId, productCode, productName, retailPrice, brandId, categoryId, unitName }) => ({
      id: productId, productId, productCode, productName, retailPrice, brandId, categoryId, unitName, mainPicture: '',
    }))
  },
})
