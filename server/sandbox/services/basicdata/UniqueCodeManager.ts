import { changeStatus, changeStock, codeLog, codeRecords } from '../../inventory/codes'
import { service } from '../../service'

export default service({
  GetAll: codeRecords,
  UpdateStatus: changeStatus,
  UpdateStock: changeStock,
  GetUniqueCodeLogList: codeLog,
})
