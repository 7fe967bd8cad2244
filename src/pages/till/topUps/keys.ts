export interface Activity {
  activityId: number
  activityName: string
  persentNote?: string
  persentAmount?: number
  persentIntegral?: number
  presentCouponAndCountList?: { couponId: number; couponQty: number }[]
}

/** The top-up as the member system gets it. */
export interface RechargeRequest {
  memberId: number
  rechargeAmount: number
  personnelId: number
  personnelName: string
  createBy: string
  presentForActivityRecharge: Activity | null
  rechargeTypes: { payTypeId: number; paymentId: number | string; payAmount: number }[]
}

/** A top-up between its confirmation and its receipt. */
export interface TopUp {
  request: RechargeRequest
  cardCode: string
  memberName: string
  /** The card's records before the top-up: any new one with the same amount belongs to it. */
  known: string[]
}
