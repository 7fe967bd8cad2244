import { kept } from '@/store'
import { changeCart, removeLine, withQty } from './cart'
import { isLimitedToAgreedGoods } from './groupTerms'
import { isLocked } from '../sale/checkout'
import { cart, till, type CartLine } from '../sale/sale'

const isSameCode = (one: string, other: string) => one.toLowerCase() === other.toLowerCase()
const holds = (code: string) => (line: CartLine) =>
  !!line.sdPosOrderUniqueDto?.some((sold) => isSameCode(sold.productUniqueCode, code))

/** The code of a single piece as an order has it: without its SKU it could end up booked to no goods. */
export const uniqueCode = (skuID: number, productUniqueCode: string) => ({
  groupId: kept.USER_INFO.get()?.groupId ?? 0,
  ouId: till().ouId,
  posOrderID: 0,
  seq: 1,
  skuID,
  productUniqueCode,
})

/** The line that sells this very piece. */
export const lineOfCode = (code: string) => cart().find(holds(code))

/**
 * Takes one piece off its line by its code. The quantity stays for returned pieces, and in a group purchase with agreed
 * goods.
 */
export function deleteUniqueCode(code: string) {
  const line = lineOfCode(code)
  if (!line || isLocked()) return
  const keepsQty = line.qty < 0 || isLimitedToAgreedGoods()
  if (!keepsQty && line.qty === 1) return removeLine(line)
  const lineWithoutCode: CartLine = {
    ...line,
    sdPosOrderUniqueDto: line.sdPosOrderUniqueDto.filter((sold) => !isSameCode(sold.productUniqueCode, code)),
  }
  const changedLine = keepsQty ? lineWithoutCode : withQty(lineWithoutCode, line.qty - 1)
  changeCart((lines) => lines.map((other) => (other === line ? changedLine : other)))
}
