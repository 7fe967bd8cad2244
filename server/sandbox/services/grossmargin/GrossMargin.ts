import { marginData } from '../../book/marginData'
import { service } from '../../service'

export default service(['GrossMargin'], { Query: marginData })
