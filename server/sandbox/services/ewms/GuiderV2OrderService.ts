import { billDetail, billList } from '../../guide/soldBills'
import { service } from '../../service'

export default service(['guider'], { QueryOrderList: billList, GetOrderDetail: billDetail })
