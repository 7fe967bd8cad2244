import { homePage } from '../../guide/figures'
import { service } from '../../service'

export default service({ HomePage: homePage })
