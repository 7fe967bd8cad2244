import { releaseGoods } from '../../chain/goodsApplications'
import { pageOf, sorted } from '../../engine/list'
import { finds } from '../../engine/menus'
import { asked, asSeenBy } from '../../engine/products'
import { stock } from '../../engine/stock'
import { forOffice } from '../../masterData/engine'
import { saveGoods } from '../../masterData/saveGoods'
import { goodsRecord } from '../../masterData/goodsRecord'
import { anyCase, refuse, service, type Method, type Request } from '../../service'
import { pictureOf } from '../../world/goodsPictures'
import { catalogue } from '../../world/catalogue'
import { stocks } from '../../world/stocks'

/** All SKUs of the named products. */
function skusOf({ body, world }: Request) {
  const ids = new Set((body as { id: number }[]).map(({ id }) => id))
  return catalogue(world).skus.filter(({ productId }) => ids.has(productId))
}
const setStatus = (status: number): Method =>
  forOffice((request) => {
    // SKUs that were disabled one by one stay disabled.
    for (const sku of skusOf(request))
      Object.assign(sku, { status: sku.saved?.status === 0 ? 0 : status, modifiedTime: new Date().toISOString() })
  })

export default service('everybody', {
  /** Costs are only for the office. */
  Get(request) {
    const record = goodsRecord(request.world, request.input.id)
    if (finds(request, ['APP-BasicData'])) return record
    const {
      id,
      productCode,
      productName,
      unitId,
      unitName,
      multiUnitEnabled,
      factoryProductCode,
      categoryId_CategoryName,
      brandId_BrandName,
      saleDate,
    } = record
    return {
      id,
      productCode,
      productName,
      unitId,
      unitName,
      multiUnitEnabled,
      factoryProductCode,
      categoryId_CategoryName,
      brandId_BrandName,
      saleDate,
    }
  },
  /** Products with at least one SKU that fits. */
  GetListByCondition(request) {
    releaseGoods(request)
    const { input, user, world } = request
    const skus = asked(
      world,
      anyCase({
        ...input,
        barCode: input.skuBarCode,
        searchKey: input.searchKey || input.productNameOrCode,
        skuCode: '',
      }),
    )
    const ous: number[] = (input.ouIdList ?? []).map(Number)
    const fits = (ouIds: number[]) =>
      !ous.length ||
      (input.matchAllOuIds ? ous.every((id) => ouIds.includes(id)) : ous.some((id) => ouIds.includes(id)))
    const products = new Map(skus.filter((sku) => fits(sku.ouIds)).map((sku) => [sku.productId, sku]))
    return pageOf(
      sorted([...products.values()], input.sorting),
      input,
      ({
        productId,
        productCode,
        productName,
        retailPrice,
        brandId,
        brandName,
        categoryId,
        categoryName,
        unitName,
        status,
      }) =>
        asSeenBy(user, {
          id: productId,
          productId,
          ouId: 3,
          productCode,
          productName,
          retailPrice,
          brandId,
          brandName,
          categoryId,
          categoryName,
          unitName,
          status: !!status,
          statusTValue: status ? '启用' : '停用',
          mainPicture: input.isContansMainPicture ? pictureOf(productId) : '',
        }),
    )
  },
  Create: forOffice((request) => saveGoods(request)),
  Update: forOffice((request) => saveGoods(request, Number(request.input.id))),
  AuditCheck: setStatus(1),
  UnAuditCheck: setStatus(0),
  /** Deletes all named products or none. */
  BatchDelete: forOffice((request) => {
    const { world } = request
    const skus = skusOf(request)
    const held = skus.find(({ skuId }) => stocks(world).some(({ id }) => stock(world).qty(id, skuId)))
    if (held) refuse(`${held.productName}还有库存，不能删除`)
    catalogue(world).remove(skus)
  }),
})
