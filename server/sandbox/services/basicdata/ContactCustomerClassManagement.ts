import { contactClasses } from '../../masterData/places'
import { service } from '../../service'

export default service({ GetTreeList: () => contactClasses })
