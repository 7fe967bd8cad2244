import { paymentDates, tracking, trackingDetails } from '../../book/buyOutReport'
import { service } from '../../service'

export default service({
  GetProductOrder: tracking,
  GetProductOrderDtl: trackingDetails,
  GetDateTimeQuery: paymentDates,
})
