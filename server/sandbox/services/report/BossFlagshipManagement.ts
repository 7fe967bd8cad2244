import { retailOverview } from '../../book/companyReport'
import { service } from '../../service'

export default service({ SearchFlagShipProfile: retailOverview })
