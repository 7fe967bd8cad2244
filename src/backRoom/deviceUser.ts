import { call } from '@/api'
import { BlockedError } from '@/components'
import { noWarehouse } from '@/lists'
import { deviceId } from '@/scan'
import { kept, useScope } from '@/store'

/** How a device is registered for a user. The back end creates the record with the first request. */
export interface DeviceUser {
  ouId: number
  groupId: number
  stockId: number
  stockName: string
  employeeId: number
  employeeName: string
  /** 0 for the front store, 1 for the back room. */
  typeId: number
  userId: number
}

export const rearWarehouse = 1

const registration = async () => ({
  equipmentCode: await deviceId(),
  userId: Number(kept.userId.get()),
  groupId: kept.USER_INFO.get()?.groupId,
})

export const updateRecordUser = async (choice: { typeId: number; stockId: number | ''; ouId: number | '' }) =>
  call.put('inventoryPort', 'InvMoveRecordManagment/UpdateRecordUser', { ...(await registration()), ...choice })

/** When a store user chooses another shop, the device is registered there. An office user's new one has no warehouse yet. */
export async function loadDevice(): Promise<DeviceUser> {
  const { shop, ouId } = useScope()
  // The device may still be registered for the warehouse of another shop.
  if (shop && !shop.stockId) throw new BlockedError(noWarehouse)
  const user = await call.post<DeviceUser>(
    'inventoryPort',
    'InvMoveRecordManagment/InitOrQueryUser',
    await registration(),
  )
  if (!shop?.stockId || shop.stockId === user.stockId) return user
  const moved = { typeId: user.typeId, stockId: shop.stockId, ouId }
  await updateRecordUser(moved)
  return { ...user, ...moved, stockName: shop.stockName ?? '' }
}

/** The device for work in its warehouse. */
export async function loadEmployee(): Promise<DeviceUser> {
  const user = await loadDevice()
  if (user.stockId) return user
  throw new BlockedError(['deviceLacksWarehouse', '本机还没有仓库，请先在“前后仓设置”中选择'], 'back')
}
