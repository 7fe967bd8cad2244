/**
 * What the pages around a shop's back room share: how the device is registered, and how goods are looked up.
 */
export { backRoomCalls } from './calls'
export { loadEmployee, rearWarehouse, updateRecordUser, type DeviceUser } from './deviceUser'
export { default as FactList } from './FactList.vue'
export { findGoods, goodsFacts, goodsName, pickerList, purposeName, storageNames, type Goods } from './goods'
export { default as StorageLocationBills, type StoredGoods } from './StorageLocationBills.vue'
