import type { ServicePrefix } from '@/api'

/** Calls that may have other names in some installations. Change them here for all pages. */
export const backRoomCalls = {
  locations: ['basicPort', 'StorageLocationManagement/GetAll'],
  bindings: ['basicPort', 'ProductStorageLocationManagement/GetAll'],
  bind: ['basicPort', 'ProductStorageLocationManagement/Create'],
  unbind: ['basicPort', 'ProductStorageLocationManagement/Delete'],
  stock: ['invrePort', 'InventoryOccupyReportManagement/InvReoprt'],
  batchStock: ['invrePort', 'BatchInventoryReportManagement/GetAll'],
} satisfies Record<string, [ServicePrefix, string]>

/** Requests moves in every state. If 0 is a state itself, moves in other states aren't listed. */
export const inAnyState = { billStatus: 0, stockUpStatus: 0 }

/**
 * The assumed fields with the names and ids of users who can be notified of a move. If the list names them differently,
 * nobody can be chosen.
 */
export const notifiedUserFields = { leftProp: 'employeeName', selectKey: 'userId' }

/*
 * Scanned goods are asked for with `InvMoveRecordManagment/GetProductDetail`, whose `BarCode` is assumed to find the label of a piece or a batch,
 * too. Otherwise these are "没有找到该商品", and `findGoods` has to ask `scanCode` first.
 */
