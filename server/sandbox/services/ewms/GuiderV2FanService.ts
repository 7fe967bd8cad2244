import { fanOf, fansAsked } from '../../guider/customers'
import { guideOf } from '../../guider/guides'
import { paged, service } from '../../service'

export default service(['guider'], {
  Search: (request) => paged(fansAsked(request.world, guideOf(request).id, request.input).map(fanOf), request.input),
})
