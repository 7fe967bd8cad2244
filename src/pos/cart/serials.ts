import { kept } from '@/store'
import { changeCart, removeLine, withQty } from './cart'
import { namesItsGoods } from './groupTerms'
import { isLocked } from '../sale/checkout'
import { cart, till, type CartLine } from '../sale/sale'

const same = (one: string, other: string) => one.toLowerCase() === other.toLowerCase()
const holds = (code: string) => (line: CartLine) =>
  !!line.sdPosOrderUniqueDto?.some((sold) => same(sold.productUniqueCode, code))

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
  const keepsQty = line.qty < 0 || namesItsGoods()
  if (!keepsQty && line.qty === 1) return removeLine(line)
  const rest: CartLine = {
    ...line,
    sdPosOrderUniqueDto: line.sdPosOrderUniqueDto.filter((sold) => !same(sold.productUniqueCode, code)),
  }
  const now = keepsQty ? rest : withQty(rest, line.qty - 1)
  changeCart((lines) => lines.map((other) => (other === line ? now : other)))
}
