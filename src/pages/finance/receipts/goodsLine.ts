/** One line of a delivery. */
export interface GoodsLine {
  billno: string
  /** The confirmation of its bill: known by `billno` where the service doesn't name it. */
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
