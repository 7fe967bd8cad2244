import { paged, service } from '../../service'
import { taxKinds } from '../../till/taxKinds'

export default service({ GetAll: ({ input }) => paged(taxKinds, input) })
