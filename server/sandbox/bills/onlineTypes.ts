import type { Fields } from '../service'

export interface CountedBatch {
  id: number
  batchNo: string
  checkQty: number
}

export interface OnlineLine {
  seq: number
  skuId: number
  qty: number
  /** What has been counted for the parcel, with the codes and batches among it. */
  checkQty: number
  codes: string[]
  batches: CountedBatch[]
  payPrice: number
  location: string
}

/** An order from a mall or a platform, which a shop or a warehouse hands out. */
export interface OnlineOrder {
  id: number
  billCode: string
  billTypeId: number
  soDate: string
  /** 0 is the retailer's own mall. */
  platformId: number
  /** The platform's numbers, joined by ";". */
  transCode: string
  /** Whether the platform shows the receiver's data. */
  reveals: boolean
  receiver: { name: string; mobile: string; address: string }
  shopId: number
  deliveryStockId: number
  /** 1 by a carrier, 2 by the shop's own people, 3 fetched. */
  distributionModeid: number
  /** 1 offered, 2 accepted, 3 rejected. */
  dispatchStatus: number
  isReviewed: boolean
  isShipped: boolean
  /** When the order was shipped. */
  doDate?: string
  /** The card of the member who has ordered it. */
  memberCode?: string
  isCancelled: boolean
  waybillCode: string
  logisticsId: number | ''
  deliverer: string | null
  pickupCode: string
  certificates: Fields[]
  printCount: number
  /** The order goes to a guest whom no robot can reach. */
  isHouses?: boolean
  lines: OnlineLine[]
}
