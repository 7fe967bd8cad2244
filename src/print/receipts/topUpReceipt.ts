import type { PosPrinterModule } from '../drivers/plugIns'

/**
 * A member's top-up, as the member system stores it. The field named by a payment method's number has the amount paid
 * with it.
 */
export type TopUpRecord = Record<string, unknown>

const labels = [
  ['小票号', 'billNo'],
  ['日期', 'rechargeTime'],
  ['营业员', 'personnelName'],
  ['收银员', 'createBy'],
  ['会员卡号', 'cardCode'],
  ['会员姓名', 'memberName'],
  ['会员手机号', 'moblie'],
  ['本次余额', 'amount'],
  ['上次余额', 'orgAmount'],
]
const sums = [
  ['充值', 'rechargeAmount'],
  ['赠送', 'presentAmount'],
]

interface Receipt {
  record: TopUpRecord
  shopName: string
  /** The payment methods that may have been used: their numbers, and their names on the receipt. */
  columns: { key: string; value: string }[]
}

/** Writes the receipt on a terminal's own printer. */
function drawTopUp(printer: PosPrinterModule, { record, shopName, columns }: Receipt) {
  const kind = 'SunMiPrinter'
  const write = (text: string, align: 0 | 1 | 2, size: number) =>
    printer.PrintText(text, false, align, size, 0, 0, kind)
  const rule = () => printer.PrintDividingLine(1, 2, kind)
  const feed = () => printer.AddFeedLine(20, kind)
  const rows = (fields: string[][], align: 0 | 1) =>
    fields.forEach(([label, field]) => write(`${label} :${String(record[field] || '')}\n\n`, align, 20))
  write('会员充值\n', 1, 34)
  feed()
  rule()
  feed()
  write(`店铺名称 :${shopName}\n\n`, 1, 24)
  feed()
  rule()
  feed()
  rows(labels, 0)
  feed()
  rule()
  rows(sums, 1)
  feed()
  rule()
  write('支付明细\n', 0, 20)
  for (const { key, value } of columns)
    if (/^\d+$/.test(key) && Number(record[key])) write(`${value} :${String(record[key])}\n`, 2, 20)
  rule()
  printer.AddCutterPaperFeeding(1, 10, kind)
  printer.StartPrint(kind)
}

/**
 * Prints the receipt when the printer is free. It gives up early, because many tills have no built-in printer, and all
 * other papers would have to wait.
 */
export async function printTopUp(receipt: Receipt) {
  const { withPosPrinter } = await import('../drivers/posPrinter/connect')
  return withPosPrinter({ printerType: 7, ip: '' }, (printer) => drawTopUp(printer, receipt), 3)
}
