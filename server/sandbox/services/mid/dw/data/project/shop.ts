import { infiltration, memberChance, memberData, milkInfo, ofShop, performance } from '../../../../../dashboards/store'
import { service } from '../../../../../service'

export default service(['chain', 'Report'], {
  performance: ofShop(performance),
  memberData: ofShop(memberData),
  memberChance: ofShop(memberChance),
  infiltration: ofShop(infiltration('ouInfiltration')),
  milkInfo: ofShop(milkInfo),
})
