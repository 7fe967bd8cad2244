import { labelLines } from '../../masterData/labels'
import { service } from '../../service'

export default service({ QueryPrintBarCodeData: labelLines })
