import { shopsAsked } from '../../book/asked'
import { refuse, service } from '../../service'

export default service({
  /** A shop of the user's own, and who runs it. */
  GetShopDetails(request) {
    const [shop] = Number(request.input.shopId) ? shopsAsked(request) : []
    return shop ? { shopId: shop.id, customerId: shop.customerId || shop.customerSupplierId } : refuse('店铺不存在')
  },
})
