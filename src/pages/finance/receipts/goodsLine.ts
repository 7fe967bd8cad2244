/** One line of a delivery. */
export interface GoodsLine {
  billno: string
  /** The id of the confirmation of its bill, found by `billno` where the service doesn't return it. */
  saleBillConfirmId: number
  shortname: string
  checkdate: string
  confirmUserName?: string | null
  orderNum: number
  cardname: string
  materialcode: string
  materialshortname: string
  unitname: string
  sizename: string
  qty: number
}
