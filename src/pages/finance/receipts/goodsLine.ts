/** One line of a delivery, as the receipt service has it. */
export interface GoodsLine {
  billno: string
  /** The confirmation of its bill. */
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
