import { contactClasses } from '../../masterData/contactOptions'
import { service } from '../../service'

export default service('everybody', { GetTreeList: () => contactClasses })
