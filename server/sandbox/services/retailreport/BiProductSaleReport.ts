import { goodsTable } from '../../book/productAnalysis'
import { service } from '../../service'

export default service(['APPBI'], { GetProductInfoList: goodsTable })
