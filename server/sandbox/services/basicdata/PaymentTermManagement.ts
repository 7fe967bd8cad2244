import { fitting, like } from '../../engine/list'
import { paymentTerms } from '../../masterData/contactOptions'
import { paged, service } from '../../service'

export default service('everybody', {
  GetAll: ({ input }) => paged(fitting(paymentTerms, input, { searchKey: like('termName') }), input),
})
