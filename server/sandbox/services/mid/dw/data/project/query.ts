import { retailInquiry } from '../../../../../book/inquiries'
import { inWarehouse, shopIds } from '../../../../../book/warehouse'
import { findGoods } from '../../../../../inventory/goodsQuery'
import { service } from '../../../../../service'

export default service(['chain', 'Report'], {
  ShopIds: inWarehouse(shopIds),
  retailInquiry: inWarehouse(retailInquiry),
  productQuery: findGoods,
})
