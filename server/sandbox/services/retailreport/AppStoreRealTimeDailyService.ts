import { receiptKinds, receiptRows, receiptTotal } from '../../book/receipts'
import { service } from '../../service'

export default service(['Report'], {
  GetStoreRealTimeDailyAllSum: receiptRows,
  GetTotaleAmount: receiptTotal,
  GetSingerStoreRealTimeDaily: receiptKinds,
})
