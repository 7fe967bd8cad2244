import { infiltration, memberChance, memberData, milkInfo, ofClerk, performance } from '../../../../../dashboards/store'
import { service } from '../../../../../service'

export default service({
  performance: ofClerk(performance),
  memberData: ofClerk(memberData),
  memberChance: ofClerk(memberChance),
  infiltration: ofClerk(infiltration('ouInfiltrationFirst')),
  milkInfo: ofClerk(milkInfo),
})
