import { retailInquiry } from '../../../../../book/inquiries'
import { inWarehouse, shopIds } from '../../../../../book/warehouse'
import { service } from '../../../../../service'

export default service({ ShopIds: inWarehouse(shopIds), retailInquiry: inWarehouse(retailInquiry) })
