import { billDetail, billList } from '../../guider/soldBills'
import { service } from '../../service'

export default service(['guider'], { QueryOrderList: billList, GetOrderDetail: billDetail })
