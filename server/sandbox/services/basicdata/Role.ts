import { fitting, like } from '../../engine/list'
import { allRoles } from '../../masterData/people'
import { paged, service } from '../../service'

export default service(['APP-BasicData'], {
  GetAll: ({ input }) => paged(fitting(allRoles, input, { searchKey: like('roleCode', 'displayName') }), input),
})
