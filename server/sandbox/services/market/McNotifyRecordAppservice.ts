import { service } from '../../service'
import { unconfirmedNotices, seen } from '../../till/promotions/notices'
import { atTill } from '../../till/access'

export default service(atTill(), {
  Notify({ input, world }) {
    const notices = unconfirmedNotices(world, Number(input.employeeId))
    return {
      totalCount: notices.length,
      items: notices.slice(Number(input.skipCount), Number(input.skipCount) + Number(input.maxResultCount)),
    }
  },
  ConfirmNotify({ input, world }) {
    seen(world).add(`${input.id}/${input.employeeId}`)
    return true
  },
  QueryPgroup: () => [],
})
