/**
 * What the pages around a shop's back room share: how the device is registered, how goods are looked up, and the
 * screen on which codes are scanned. What a scan means is each page's own.
 */
export { loadEmployee, rearWarehouse, updateRecordUser, type DeviceUser } from './deviceUser'
export { default as FactList } from './FactList.vue'
export { findGoods, goodsFacts, goodsName, pickerList, purposeName, storageNames, type Goods } from './goods'
export { default as ScanDesk } from './ScanDesk.vue'
export { default as StorageLocationBills } from './StorageLocationBills.vue'
export { useCodes, type ScanAnswer } from './useCodes'
