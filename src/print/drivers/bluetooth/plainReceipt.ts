import { dateText, FLOAT_CALC } from '@/common'
import { PrinterJobBuilder } from './escPos'
import { rowsOf } from '../../paper/block'
import { postageIn, textOf, type PrintValues } from '../../paper/template'
import { layout } from './receipt'

const { inline, inlinefour, fillLine } = layout

/** A sales receipt for shops that have designed none. */
export function BluetoothPrinting(values: PrintValues): Uint8Array {
  const text = (field: string) => textOf(values[field])
  const [points, usedPoints] = [Number(values.availableIntegral) || 0, Number(values.dischargeIntegral) || 0]
  const job = new PrinterJobBuilder().setAlign('ct')
  const printLeft = (...lines: string[]) => {
    job.setAlign('lt').setSize(1, 1)
    for (const line of lines) job.print(line)
  }
  job.print('一年之内，质量问题，以旧换新').println().setSize(1, 1).print(text('ouName'))
  printLeft(
    `会员号:${text('mbCardCode')}`,
    `会员卡原有积分:${FLOAT_CALC.add(points, usedPoints)}`,
    `会员卡本次使用积分:${usedPoints}`,
    fillLine(),
  )
  printLeft(
    `店铺地址:${text('shopAddress')}`,
    `店铺电话:${text('shopPhone')}`,
    `服务导购:${text('employeeName')}`,
    fillLine(),
  )
  printLeft(inlinefour('商品', ' ', '数量', '金额'))
  for (const { skuName, qty, payamount } of rowsOf(values.detailList))
    printLeft(textOf(skuName), inlinefour('-', ' ', textOf(qty), `${textOf(payamount)}元`))
  printLeft(fillLine(), inline('合   计', `￥${text('payamount')}`), fillLine())
  job
    .setAlign('rt')
    .print(`原价金额:￥${text('retailAmount')}`)
    .print(`活动优惠:￥${text('preferentialAmount')}`)
    .print(`应收金额:￥${text('payamount')}`)
  if (postageIn(values)) job.print(`运费:￥${postageIn(values)}`)
  printLeft(
    fillLine(),
    '收款方式:',
    ...rowsOf(values.payList).map(({ paymentName, amount }) => inline(textOf(paymentName), `￥${textOf(amount)}`)),
    fillLine(),
  )
  printLeft(
    `单号:${text('billCode')}`,
    `日期:${values.billDate ? dateText(text('billDate'), 'Y-m-d H:i:s') : ''}`,
    '谢谢惠顾，欢迎下次光临！',
  )
  return job.println().println().println().buffer()
}
