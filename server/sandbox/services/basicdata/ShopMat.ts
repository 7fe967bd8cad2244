import { among, fitting, pageOf } from '../../engine/list'
import { shopsAsked } from '../../book/asked'
import { service } from '../../service'
import { suppliesAsked } from '../../storeTerminal/asked'
import { allowedIn, supplies } from '../../world/shopEquipment'

/** The materials that a shop may have, and how many. */
export default service(['APP-StoreTerminal'], {
  GetShopMatDtlNoPage: ({ input }) =>
    (input.skuIds as unknown[]).flatMap((id) => {
      const qty = allowedIn(input.shopId, Number(id))
      return qty === undefined ? [] : [{ skuId: Number(id), qty }]
    }),
  QueryMatProduct: ({ input }) => pageOf(suppliesAsked(input), input, (supply) => ({ ...supply, id: supply.skuId })),
  QueryShopMatDtl(request) {
    const materials = fitting(supplies, request.input, { skuId: among('skuId') })
    const rows = shopsAsked(request).flatMap((shop) =>
      materials.flatMap(({ skuId, productName, productCode, unitName, specName, basProductPropertyRpcDtos }) => {
        const qty = allowedIn(shop.id, skuId)
        return qty === undefined
          ? []
          : [
              {
                id: shop.id * 100_000 + skuId,
                shopId: shop.id,
                shopName: shop.shopName,
                skuId,
                productName,
                productCode,
                unitName,
                specName,
                qty,
                productPropertys: basProductPropertyRpcDtos,
              },
            ]
      }),
    )
    return pageOf(rows, request.input, (row) => row)
  },
  CheckProductRestrict({ input }) {
    const wanted = [input.productIds ?? []].flat().map(Number)
    const refused = supplies.filter(
      ({ skuId, productId, notFor }) =>
        (wanted.includes(skuId) || wanted.includes(productId)) && notFor.includes(Number(input.shopId)),
    )
    return {
      status: refused.length > 0,
      message: refused.length ? '以下商品不适用于该店铺，请删除后再提交' : '',
      productCodes: refused.map(({ productCode }) => productCode),
    }
  },
})
