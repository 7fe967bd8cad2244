import { pickUpsOf, settingCalls } from '../../chain/settings'
import { service } from '../../service'

/** The settings of the shops. */
export default service(['quickSettings'], {
  'basicdata/para/setting/query': settingCalls.list,
  'basicdata/para/setting/dtl/query': settingCalls.parameters,
  'basicdata/para/setting/shop/config/query': settingCalls.ofShops,
  'basicdata/para/setting/ou/config/query': settingCalls.ofOrganisation,
  'basicdata/para/setting/ou/shops/advanceReceipts/config/query': pickUpsOf,
  'basicdata/para/setting/log/query': settingCalls.changes,
})
