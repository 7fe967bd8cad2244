import { labelLines } from '../../masterData/labels'
import { service } from '../../service'

export default service(['APP-BasicData'], { QueryPrintBarCodeData: labelLines })
