import { among, fitting, pageOf } from '../../engine/list'
import { shopsAsked } from '../../book/requestedShops'
import { service } from '../../service'
import { suppliesAsked } from '../../storeTerminal/requestedSupplies'
import { materialLimit, supplies } from '../../world/shopEquipment'

/** The materials that a shop may have, and how many. */
export default service(['APP-StoreTerminal'], {
  GetShopMatDtlNoPage: ({ input }) =>
    (input.skuIds as unknown[]).flatMap((id) => {
      const qty = materialLimit(input.shopId, Number(id))
      return qty === undefined ? [] : [{ skuId: Number(id), qty }]
    }),
  QueryMatProduct: ({ input }) => pageOf(suppliesAsked(input), input, (supply) => ({ ...supply, id: supply.skuId })),
  QueryShopMatDtl(request) {
    const materials = fitting(supplies, request.input, { skuId: among('skuId') })
    const rows = shopsAsked(request).flatMap((shop) =>
      materials.flatMap(({ skuId, productName, productCode, unitName, specName, basProductPropertyRpcDtos }) => {
        const qty = materialLimit(shop.id, skuId)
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
    const wantedIds = [input.productIds ?? []].flat().map(Number)
    const refusedSupplies = supplies.filter(
      ({ skuId, productId, notFor }) =>
        (wantedIds.includes(skuId) || wantedIds.includes(productId)) && notFor.includes(Number(input.shopId)),
    )
    return {
      status: refusedSupplies.length > 0,
      message: refusedSupplies.length ? '以下商品不适用于该店铺，请删除后再提交' : '',
      productCodes: refusedSupplies.map(({ productCode }) => productCode),
    }
  },
})
