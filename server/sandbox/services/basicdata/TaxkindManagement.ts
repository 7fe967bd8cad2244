import { paged, service } from '../../service'
import { taxKinds } from '../../till/taxKinds'

export default service(['MPOS', 'APP-BasicData'], { GetAll: ({ input }) => paged(taxKinds, input) })
