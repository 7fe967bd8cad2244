import { Plain, service } from '../../../../service'

/** The chain home's pages for a user; the demo retailer has set up none. */
export default service({
  query: () => new Plain({ code: 200, message: '', data: { data: [] } }),
})
