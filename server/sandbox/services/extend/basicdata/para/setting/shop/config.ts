import { settingCalls } from '../../../../../../chain/settings'
import { service } from '../../../../../../service'

export default service({ query: settingCalls.ofShops })
