import { add, reduce as subtract } from '@/common/posArithmetic'
import { orderMoney } from '../cart/price'
import { DigitalTypeParameters } from '../counter/parameters'
import type { CartLine } from '../sale/sale'
import type { SoldOrder } from './soldOrder'

const sum = <Row>(rows: Row[], of: (row: Row) => number) => rows.reduce((total, row) => add(total, of(row)), 0)
const money = (lines: { payamount: number }[]) => Number(orderMoney(sum(lines, ({ payamount }) => payamount)))

/** Of what was paid for an order's goods, what hasn't gone back yet. */
const leftOf = ({ detailList, payList }: SoldOrder) =>
  subtract(
    money(detailList.filter(({ showQty }) => showQty > 0)),
    sum(payList, ({ orgAmount, amount }) => subtract(orgAmount, amount)),
  )

/** Nothing of it stays unreturned. */
const isEmptied = ({ detailList }: SoldOrder, lines: CartLine[]) =>
  detailList.every(({ seq, showQty, rejQty }) => {
    const back = sum(
      lines.filter((line) => line.qty < 0 && line.sourceSeq === seq),
      ({ qty }) => -qty,
    )
    return showQty <= 0 || add(back, Math.abs(rejQty ?? 0)) >= showQty
  })

/**
 * An order's total, rounded as a whole, in the two parts that it is the difference of: what is sold, and what comes back.
 * Where totals are rounded and lines aren't, parts of an order don't add up to it: no more goes back than was paid, and with
 * the last piece all that is left.
 */
export function worthOf(source: SoldOrder, lines: CartLine[]) {
  const sold = money(lines.filter(({ qty }) => qty > 0))
  const returned = subtract(sold, money(lines))
  if (DigitalTypeParameters('SD0027') >= DigitalTypeParameters('SD0028')) return { sold, returned }
  const left = leftOf(source)
  return { sold, returned: isEmptied(source, lines) ? left : Math.min(returned, left) }
}
