import { locationBindings, locationOf } from '../../bills/storageLocations'
import { next } from '../../engine/bills'
import { among, fitting, pageOf } from '../../engine/list'
import { mustWorkFor, worksFor } from '../../engine/ownership'
import { goodsOf } from '../../engine/views'
import { refuse, service } from '../../service'

export default service(['ShopTools'], {
  GetAll(request) {
    const { input, world } = request
    const ownBindings = locationBindings(world).filter(({ stockId }) => worksFor(request, [stockId]))
    const rows = ownBindings.map((binding) => {
      const { barCode, productCode } = goodsOf(world, binding)
      return { binding, stockId: binding.stockId, locationId: binding.locationId, barCode, productCode }
    })
    const found = fitting(rows, input, {
      stockIds: among('stockId'),
      locationIds: among('locationId'),
      barCodes: among('barCode'),
      productCode: among('productCode'),
    })
    return pageOf(
      found.filter(({ binding }) => typeof input.isMain !== 'boolean' || binding.isMain === input.isMain),
      input,
      ({ binding }) => ({
        ...goodsOf(world, binding),
        ...binding,
        locationCode: locationOf(world, binding.locationId).locationCode,
      }),
    )
  },
  Create({ input, user, world }) {
    const location = locationOf(world, Number(input.locationId))
    mustWorkFor({ user, world }, location.stockId)
    const { skuId } = goodsOf(world, { skuId: Number(input.skuId) })
    const skuBindings = locationBindings(world).filter(
      (binding) => binding.skuId === skuId && binding.stockId === location.stockId,
    )
    if (skuBindings.some(({ locationId }) => locationId === location.id))
      refuse(`商品已在储位 ${location.locationCode}`)
    locationBindings(world).push({
      id: next(world, 'binding', 80_001),
      skuId,
      stockId: location.stockId,
      locationId: location.id,
      isMain: !skuBindings.length,
    })
  },
  Delete({ input, user, world }) {
    const at = locationBindings(world).findIndex(({ id }) => id === Number(input.id))
    if (at < 0) refuse('商品已不在这个储位')
    mustWorkFor({ user, world }, locationBindings(world)[at].stockId)
    locationBindings(world).splice(at, 1)
  },
})
