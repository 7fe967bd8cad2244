import { formatTime, serverTime } from '@/common'
import { createLayout } from '../../paper/layout'
import type { BluetoothKind } from '../../keys'
import { buildLabel, labelDesign, notSentText, printGoodsLabels } from './labels'
import { PrinterJobBuilder } from './escPos'
import { withPrinter } from './withPrinter'
import { writeInChunks } from './connection'

const layout = createLayout(32)

/** A receipt that shows each text size and alignment. */
function posCommand() {
  const timeText = formatTime(serverTime())
  const job = new PrinterJobBuilder().print(timeText).print(layout.fillLine())
  job.setAlign('ct').setSize(2, 2).setSize(1, 1).print('示例门店').setSize(2, 2).print('在线支付(已支付)')
  job.setSize(1, 1).print('订单号：5415221202244734').print(`下单时间：${timeText}`)
  job
    .setAlign('lt')
    .print(layout.fillAround('饮品牛奶', '-'))
    .print(layout.inline('纯牛奶 * 1', '79'))
    .print(layout.fillLine())
  return job.setAlign('rt').print('原价：￥79').print('总价：￥79').setAlign('lt').println().buffer()
}

export const printSampleReceipt = (kind: BluetoothKind) =>
  withPrinter(kind, (write) => writeInChunks(write, posCommand(), { size: 20, pause: 20 }))

const label = (brandName: string, productName: string, property: string, productCode: string, barcode: string) => ({
  brandName,
  productCode,
  barcode,
  productName,
  '01': property,
})
const samples = [
  label('品牌甲', '面霜', '保湿', '0003421', '202409191431'),
  label('品牌乙', '维C精华', 'VC', '00034210909890', '2024091914314354624'),
  label('品牌丙', '胶囊', '甘油', '0003423423567', '2024102814314354624'),
]
/** The design of the test label. */
const designId = 598

export async function printSampleLabels(kind: BluetoothKind) {
  const content = await labelDesign(designId)
  const sent = await printGoodsLabels(
    kind,
    samples.map((record) => buildLabel(content, record, 1)),
    { every: 2000 },
  )
  if (sent.length < samples.length) throw new Error(notSentText)
}
