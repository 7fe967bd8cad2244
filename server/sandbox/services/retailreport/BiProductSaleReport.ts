import { goodsTable } from '../../book/analysis'
import { service } from '../../service'

export default service(['APPBI'], { GetProductInfoList: goodsTable })
