/*
 * Records of the online mall. Only some of their fields are agreed on: the ids, `order_state`, `goods_price` and those of a refund.
 * The others are as in the sandbox's mall; with other names they stay empty.
 */

export interface MallGoods {
  goods_price: string | number
  goods_name?: string
  goods_spec?: string
  goods_num?: string | number
  goods_image_url?: string
}
/** Where a parcel has been: its state, each step, and who carries it. */
export interface Trace {
  state?: string
  data?: { time: string; context: string }[]
  information?: string
}
export interface MallOrder {
  order_id: string
  buyer_id: string
  /** 50 is a presale. */
  order_state: number | string
  extend_order_goods?: MallGoods[] | null
  order_sn?: string
  state_desc?: string
  add_time?: string
  order_amount?: string | number
  buyer_name?: string
  reciver_info?: string
  express?: Trace | null
  deposit_paid?: string | number
  balance_payment_unpaid?: string | number
  can_affordable?: string
  /** 1: the balance isn't due yet; 2: it is due. */
  balance_state?: number | string
}
export interface Refund {
  refund_id: string
  refund_sn: string
  reason_info?: string
  buyer_message?: string
  refund_amount: string | number
  refund_point?: string | number
  seller_state: string
  admin_state?: string
  seller_message?: string
  add_time?: string
  goods_name?: string
  express?: Trace | null
}
