/**
 * Shared by the pages about a shop's back room: registering the device, and finding goods.
 */
export { backRoomCalls, inAnyState, notifiedUserFields } from './calls'
export { loadDevice, loadEmployee, rearWarehouse, updateRecordUser, type DeviceUser } from './deviceUser'
export { default as FactList } from './FactList.vue'
export { findGoods, goodsFacts, goodsName, pickerList, purposeName, storageNames, type Goods } from './goods'
export { default as StorageLocationBills, type StoredGoods } from './StorageLocationBills.vue'
