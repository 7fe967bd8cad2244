import { homePages } from '../../../../dashboards/homes'
import { Plain, service } from '../../../../service'

/** The chain home's pages for a user. */
export default service('everybody', {
  query: (request) => new Plain({ code: 200, message: '', data: { data: homePages(request) } }),
})
