import { call } from '@/api'
import { deviceId } from '@/scan'
import { kept, useScope } from '@/store'

/** How a device is registered for a user. The back end makes the record when it is first asked for. */
export interface DeviceUser {
  ouId: number
  groupId: number
  stockId: number
  stockName: string
  employeeId: number
  employeeName: string
  /** 0 stands in the front store, 1 in the back room. */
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

/** A store user's device goes with him to the shop that he has chosen. */
export async function loadEmployee(): Promise<DeviceUser> {
  const user = await call.post<DeviceUser>(
    'inventoryPort',
    'InvMoveRecordManagment/InitOrQueryUser',
    await registration(),
  )
  const { shop, ouId } = useScope()
  if (!shop?.stockId || shop.stockId === user.stockId) return user
  const moved = { typeId: user.typeId, stockId: shop.stockId, ouId }
  await updateRecordUser(moved)
  return { ...user, ...moved, stockName: shop.stockName ?? '' }
}
