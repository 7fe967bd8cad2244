import { pageOf } from '../../engine/list'
import { asked } from '../../engine/products'
import { anyCase, service } from '../../service'

export default service({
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
