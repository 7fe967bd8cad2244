/**
 * Requests and fields that the pages need and that still have to be agreed on with their services. The sandbox serves them as
 * they are written here.
 */
import { call, rowsFrom } from '@/api'
import { serverTime } from '@/common'

/** Problems that devices have reported and nobody has handled. */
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
export const loadOpenExceptions = async (ouId: number) =>
  rowsFrom<DeviceException>(
    await call.post('auv', 'AuvDeviceException/GetAll', {
      ouIds: [ouId],
      isHandled: false,
      skipCount: 0,
      maxResultCount: 25,
    }),
  )

/**
 * The periods by which messages can be filtered, with the service's numbers for them. Without a filter, no number is
 * sent.
 */
export const messageDays = [
  { value: 0, language: 'all', label: '全部' },
  { value: 1, language: 'today', label: '今天' },
  { value: 2, language: 'last7Days', label: '近7天' },
  { value: 3, language: 'last30Days', label: '近30天' },
]

/*
 * Goods in the stock report have a `productId`, and their place as `storageLocationId` or `locationId`. A return lacks what is
 * missing there.
 */

export interface Refill {
  ouId: number
  /** The supply stock of the house. */
  outStockId: number
  machineStockId: number
  goods: { skuId: number; productId: number; qty: number }[]
}
/** Fills a machine, by the bill of a return in the opposite direction. Returns its id. */
export const fillMachine = ({ ouId, outStockId, machineStockId, goods }: Refill) => {
  const now = serverTime()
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

/** A robot's order. Its ids, its source, its buttons and where it goes are agreed on. */
export interface RobotOrder {
  id: number
  orderNo: string
  /** 1 and 2 take goods out of a machine's slot, 3 was sent by the staff. */
  orderSource: number
  operateButtonTypeIds: number[] | null
  fieldId: number
  details: { tacticName?: string; locationCode?: string; goodsNum?: number }[] | null
  orderStatusName?: string
  coordinateAlias?: string
  destinationCoordinateAlias?: string
  productName?: string
  robotName?: string
  createdTime?: string
  exceptionReason?: string
  priority?: number
  /** Completed or cancelled. Without it a finished order looks active, and a delivery that waits for it is still sent. */
  isOver?: boolean
}

/**
 * The ids with which `AuvOrder/GetOrderList` answers all orders of a house. Otherwise the list of tasks is empty, and a second
 * robot may set out after a try without an answer.
 */
export const allOrders: number[] = []

/** The goods in a slot of a machine, as `AuvVendor/GetAll` names them. Without them no machine can be filled. */
export interface SlotGoods {
  skuId: number
  productId: number
}

/** A line of a robot's log or track. Only the lists and their number are agreed on. */
export interface RobotEntry {
  createdTime?: string
  content?: string
}

/** For the figures of the home page. Without them it shows "-", and no ranking of goods. */
export interface HomeTotals {
  orderCompletedRate?: number
  goodsRankTop?: { goodsName?: string; goodsNum?: number }[] | null
}
