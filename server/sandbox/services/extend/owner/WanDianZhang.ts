import { partnerToken } from '../../../chain/sites'
import { Plain, service } from '../../../service'

export default service(['chainPages'], {
  getToken: ({ world }) => new Plain({ code: 200, message: '', data: partnerToken(world) }),
})
