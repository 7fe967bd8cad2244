import { AMONTDECIMAL } from '@/common'
import { add, subtract } from '@/common/posArithmetic'
import { roundOrderAmount } from './price'
import { DigitalTypeParameters } from '../counter/parameters'
import type { ShopSetting } from '../counter/settings'
import type { CartLine } from '../sale/sale'
import type { SoldOrder } from '../returns/soldOrder'

const sum = <Row>(rows: Row[], of: (row: Row) => number) => rows.reduce((total, row) => add(total, of(row)), 0)
const amountOf = (lines: { payamount: number }[]) => sum(lines, ({ payamount }) => payamount)
const money = (lines: { payamount: number }[]) => Number(roundOrderAmount(amountOf(lines)))

/**
 * How a sold order was rounded, whatever the chain's settings are now. A 0 counts: it stands for a total without
 * decimals.
 */
export function roundingOf({ extInfo }: SoldOrder) {
  const readSetting = (name: string, code: ShopSetting) => Number(extInfo?.[name] ?? DigitalTypeParameters(code))
  return {
    decimals: readSetting('interDigitMum', 'SD0027'),
    style: readSetting('interStyle', 'SD0026'),
    lineDecimals: readSetting('roundDigitNum', 'SD0028'),
    lineStyle: readSetting('roundStyle', 'SD0025'),
  }
}

/** The part of what was paid for an order's goods that hasn't been refunded yet. */
function leftOf(source: SoldOrder) {
  const { decimals, style } = roundingOf(source)
  const goods = source.detailList.filter(({ showQty }) => showQty > 0)
  return subtract(
    Number(AMONTDECIMAL(amountOf(goods), decimals, style)),
    sum(source.payList, ({ orgAmount, amount }) => subtract(orgAmount, amount)),
  )
}

/** Whether the whole order has come back with these lines. */
const isEmptied = ({ detailList }: SoldOrder, lines: CartLine[]) =>
  detailList.every(({ seq, showQty, rejQty }) => {
    const returnedQty = sum(
      lines.filter((line) => line.qty < 0 && line.sourceSeq === seq),
      ({ qty }) => -qty,
    )
    return showQty <= 0 || add(returnedQty, Math.abs(rejQty ?? 0)) >= showQty
  })

/**
 * Splits an order's total, rounded as a whole, into what is sold and what is returned. Where totals are rounded and
 * lines aren't, the parts of an order don't add up to it: no more is paid back than was paid, and with the last piece
 * all that is left.
 */
export function worthOf(source: SoldOrder, lines: CartLine[]) {
  const sold = money(lines.filter(({ qty }) => qty > 0))
  const returned = subtract(sold, money(lines))
  const { decimals, lineDecimals } = roundingOf(source)
  if (decimals >= lineDecimals) return { sold, returned }
  const left = leftOf(source)
  const worth = isEmptied(source, lines) ? left : Math.min(returned, left)
  // Another size costs exactly what the returned size is worth, to the last cent.
  return { sold: lines.some(({ takesOver }) => takesOver) ? worth : sold, returned: worth }
}
