import { bill } from '../../book/bills'
import { service } from '../../service'

export default service({ Get: bill })
