import { settingCalls } from '../../../../../../chain/settings'
import { service } from '../../../../../../service'

export default service(['quickSettings'], { query: settingCalls.ofShops })
