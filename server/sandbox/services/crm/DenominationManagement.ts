import { service } from '../../service'

export default service({
  GetRechargeDenomination: () =>
    [500, 100, 200, 1000, 300, 2000, 5000].map((denomination, index) => ({ id: index + 1, denomination })),
})
