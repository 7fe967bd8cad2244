/**
 * Requests and fields that the pages need and that nobody has agreed on with their services yet. The sandbox
 * serves them as they stand here.
 */
import { call } from '@/api'

/** What devices have reported and nobody has handled. */
export interface DeviceException {
  id: number
  deviceName: string
  deviceCode: string
  isHandled: boolean
  location: string
  amhsTypeName: string
  createdTime: string
  exceptionReason: string
}
export const openExceptions = (ouId: number) =>
  call
    .post<{ items: DeviceException[] }>('auv', 'AuvDeviceException/GetAll', {
      ouIds: [ouId],
      isHandled: false,
      skipCount: 0,
      maxResultCount: 25,
    })
    .then(({ items }) => items)

/** Days that messages can be narrowed to, by the number that the service knows them by. */
export const messageDays = [
  { value: 0, language: 'all', label: '全部' },
  { value: 1, language: 'today', label: '今天' },
  { value: 2, language: 'last7Days', label: '近7天' },
  { value: 3, language: 'last30Days', label: '近30天' },
]
/** Marks as read what was there when the list was made, and nothing that has come since. */
export const markAllRead = (ouId: number, until: string) =>
  call.post('messagePort', 'MsgBillconfig/SetAllMsgStatus', { ouId, sysId: 15, status: 2, until })

export interface Refill {
  ouId: number
  /** The field's supply stock. */
  outStockId: number
  machineStockId: number
  goods: { skuId: number; productId: number; qty: number }[]
}
/** Fills a machine: the bill of a return, the other way round. Answers its number. */
export const fillMachine = ({ ouId, outStockId, machineStockId, goods }: Refill) => {
  const now = new Date()
  return call.post<number>('inventoryPort', 'InvMoveInoutManagement/ConfirmWithdrawalWarehouse', {
    outdate: now,
    indate: now,
    outOuId: ouId,
    inOuId: ouId,
    outStockId,
    inStockId: machineStockId,
    remark: '智贩机补货',
    inoutDtlCreatList: goods.map(({ skuId, productId, qty }) => ({ skuId, productId, outQty: qty, inQty: qty })),
    locationDtlList: [],
  })
}

/** Of a robot's order. Without it an ended one looks as if it ran, and a delivery that waits for it is still sent. */
export interface Ended {
  /** Completed or cancelled. */
  isOver?: boolean
}

/** Of the home's figures. Without them it shows "-" in their place, and no ranking of goods. */
export interface HomeTotals {
  orderTotal?: number
  orderCompletedRate?: number
  goodsRankTop?: { goodsName?: string; goodsNum?: number }[] | null
}
