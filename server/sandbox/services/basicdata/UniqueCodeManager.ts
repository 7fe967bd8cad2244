import { changeStatus, changeStock, codeLog, codeRecords } from '../../inventory/codes'
import { service } from '../../service'

export default service(['ShopTools', 'MPOS', 'Report'], {
  GetAll: codeRecords,
  UpdateStatus: changeStatus,
  UpdateStock: changeStock,
  GetUniqueCodeLogList: codeLog,
})
