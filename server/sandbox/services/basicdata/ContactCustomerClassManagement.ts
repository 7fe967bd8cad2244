import { contactClasses } from '../../masterData/places'
import { service } from '../../service'

export default service('everybody', { GetTreeList: () => contactClasses })
