import { changeCart } from './cart'
import { namesItsGoods } from './groupTerms'
import { commodityCalculation } from './price'
import { cart, type CartLine } from '../sale/sale'

const same = (one: string, other: string) => one.toLowerCase() === other.toLowerCase()
const holds = (code: string) => (line: CartLine) =>
  !!line.sdPosOrderUniqueDto?.some((sold) => same(sold.productUniqueCode, code))

/** The line that sells this very piece. */
export const lineOfCode = (code: string) => cart().find(holds(code))

/** Takes one piece off its line by its code. One that comes back, and a group purchase that names its goods, keep their quantity. */
export function deleteUniqueCode(code: string) {
  const keepsQty = namesItsGoods()
  changeCart((lines) => {
    const line = lines.find(holds(code))
    if (!line) return lines
    const rest: CartLine = {
      ...line,
      sdPosOrderUniqueDto: line.sdPosOrderUniqueDto.filter((sold) => !same(sold.productUniqueCode, code)),
    }
    if (!keepsQty && line.qty > 0) rest.qty--
    if (rest.qty) return lines.map((other) => (other === line ? commodityCalculation([rest])[0] : other))
    return lines.filter((other) => other !== line && other.presentFromSeq !== line.seq)
  })
}
