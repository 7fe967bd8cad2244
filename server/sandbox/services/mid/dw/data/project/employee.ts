import { infiltration, memberChance, memberData, milkInfo, ofClerk, performance } from '../../../../../dashboards/store'
import { service } from '../../../../../service'

export default service(['chain', 'Report'], {
  performance: ofClerk(performance),
  memberData: ofClerk(memberData),
  memberChance: ofClerk(memberChance),
  infiltration: ofClerk(infiltration('ouInfiltrationFirst')),
  milkInfo: ofClerk(milkInfo),
})
