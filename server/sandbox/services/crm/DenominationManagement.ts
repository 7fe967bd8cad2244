import { service } from '../../service'
import { atTill } from '../../till/access'

export default service(atTill(), {
  GetRechargeDenomination: () =>
    [500, 100, 200, 1000, 300, 2000, 5000].map((denomination, index) => ({ id: index + 1, denomination })),
})
