export { paraCodes, type ParameterCode, type Parameters } from './parameters'
export { currentShop, forgetCurrentShop, currentShopIndex, setCurrentShop, type Shop } from './currentShop'
export type { ContactDetail, CurrentShop, Environment, GuideRecord, TillLogin, UserContact, UserInfo } from './kept'
export { kept } from './kept'
export { perUser } from './perUser'
export { keptDownload, recallDownload } from './downloads'
export type { DownloadTask, DownloadTasks } from './offline'
export type { Currency, Employee, PaymentMethod, PrintConfig, ShopRecord } from './posSignIn'
export type { ButtonPermission } from './rights'
export { customersOf, useScope, type Scope } from './scope'
export {
  forgetUser,
  login,
  logout,
  SET_SYSTEM_PARAS,
  setBuyerTempFilePath,
  setButtonPermission,
  setData,
  setSkuList,
  setZoneData,
  state,
  type AppState,
} from './state'
export { today, todayOnline, updateToday } from './today'
