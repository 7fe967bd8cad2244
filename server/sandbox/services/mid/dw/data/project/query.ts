import { retailInquiry } from '../../../../../book/inquiries'
import { inDataEnvelope, shopIds } from '../../../../../book/dataWarehouse'
import { findGoods } from '../../../../../inventory/goodsQuery'
import { service } from '../../../../../service'

export default service(['chain', 'Report'], {
  ShopIds: inDataEnvelope(shopIds),
  retailInquiry: inDataEnvelope(retailInquiry),
  productQuery: findGoods,
})
