import { billDetail, billList } from '../../guide/soldBills'
import { service } from '../../service'

export default service({ QueryOrderList: billList, GetOrderDetail: billDetail })
