import { paymentDates, tracking, trackingDetails } from '../../book/buyOutReport'
import { service } from '../../service'

export default service(['Report'], {
  GetProductOrder: tracking,
  GetProductOrderDtl: trackingDetails,
  GetDateTimeQuery: paymentDates,
})
