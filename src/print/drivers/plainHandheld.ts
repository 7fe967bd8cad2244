import { rowsOf } from '../paper/block'
import { postageIn, textOf, type PrintValues } from '../paper/template'
import type { HandheldPen } from './handheld'

/** A sales receipt on a handheld, for shops that have designed none. */
export function defaultTemplate(values: PrintValues, { put, space, rule, write }: HandheldPen) {
  const bold = { isBold: true }
  const text = (field: string) => textOf(values[field])
  const drawBoldRule = () => rule(bold)
  put({ content: text('ouName'), offset: 2, fontSize: 6, ...bold })
  space()
  write([[text('shopName')], [text('shopAddress')]], { fontSize: 3, ...bold })
  space()
  write([[`订单号： ${text('billCode')}`], [`日     期： ${text('billDate')}`]], bold)
  drawBoldRule()
  write([['商品', '数量', '零售价', '金额']], bold)
  for (const { skuName, qty, retailPrice, payamount } of rowsOf(values.detailList))
    write([[textOf(skuName)], ['—', textOf(qty), textOf(retailPrice), textOf(payamount)]])
  drawBoldRule()
  write(
    [
      [`合计数量： ${text('qty')}`],
      [`应        付： ￥${text('payamount')}`],
      ...(postageIn(values) ? [[`运        费： ￥${postageIn(values)}`]] : []),
      [`优惠金额： ￥${text('preferentialAmount')}`],
    ],
    bold,
  )
  drawBoldRule()
  write(rowsOf(values.payList).map(({ paymentName, amount }) => [textOf(paymentName), `￥${textOf(amount)}`]))
  drawBoldRule()
  write(
    [
      [`VIP： ${text('mbCardCode')}`],
      [`抵扣积分： ${text('dischargeIntegral')}`],
      [`抵扣金额： ￥${text('dischargeIntegralAmount')}`],
      [`收银员： ${text('employeeName')}`],
    ],
    bold,
  )
  rule({ isUnderLine: false, ...bold })
}
