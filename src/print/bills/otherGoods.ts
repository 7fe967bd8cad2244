import { FLOAT_CALC } from '@/common'
import type { PrintColumn, PrintRow } from '../template/columns'
import { numberTexts } from './lineNumbers'
import { asLineColumns, asLines, dateOnly, withDateTexts } from './printRecord'
import type { PrintedBill } from './transferOut'

interface Differences {
  /** The field of the lines with this bill's quantity. */
  qtyKey: string
  /** Whether the bill is a receipt, whose lines have batches. Those of applications have none. */
  isReceipt: boolean
}

const sum = (lines: PrintRow[], field: string) =>
  lines.reduce((total, line) => FLOAT_CALC.add(total, Number(line[field] ?? 0)), 0)

/** The template's values for goods that are moved for other reasons: applications and receipts, in and out. */
export function otherGoodsPrint(
  { header, lines, totals, rules }: PrintedBill<PrintRow>,
  { qtyKey, isReceipt }: Differences,
) {
  const text = numberTexts(rules)
  const isInbound = qtyKey === 'inQty'
  const rows = lines.map((line) => ({
    ...line,
    productionDate: dateOnly(line.productionDate),
    expirationDate: dateOnly(line.expirationDate),
    ...Object.fromEntries(
      ['qty', 'inQty', 'outQty'].filter((field) => field in line).map((field) => [field, text.qty(line[field])]),
    ),
    discount: text.discount(line.discount),
    retailPrice: text.price(line.retailPrice),
    payPrice: text.payPrice(line.payPrice),
    payamount: text.payAmount(line.payamount),
  }))

  const qty: PrintColumn = {
    label: isReceipt || !('inStockId' in header) ? '数量' : '申请数量',
    prop: qtyKey,
    hasTotal: true,
    totalNum: text.qty(totals.qty),
  }
  const amount: PrintColumn = {
    label: '结算金额',
    prop: 'payamount',
    hasTotal: true,
    totalNum: text.payAmount(totals.payamount),
  }
  const [discount, retailPrice, payPrice, fiscalClass]: PrintColumn[] = [
    { label: '折扣', prop: 'discount' },
    { label: '零售价', prop: 'retailPrice' },
    { label: '结算价', prop: 'payPrice' },
    { label: '账务类别', prop: 'fiscalClassName' },
  ]
  const columns: PrintColumn[] = [
    { label: '条码', prop: 'barcode', isTotalText: true },
    { label: 'SKU', prop: 'skuCode' },
    { label: '商品编码', prop: 'productCode' },
    { label: '商品名称', prop: 'productName' },
    { label: '规格', prop: isInbound ? 'specValueName' : 'spec' },
    ...(isReceipt
      ? [
          { label: '单位', prop: isInbound ? 'unitId_UnitName' : 'unit' },
          fiscalClass,
          { label: '批次', prop: 'batchNo' },
          { label: '生产日期', prop: 'productionDate' },
          { label: '有效期至', prop: 'expirationDate' },
          qty,
          discount,
          retailPrice,
          payPrice,
          amount,
          { label: '备注', prop: 'remark' },
        ]
      : [qty, retailPrice, discount, payPrice, fiscalClass, amount]),
  ]
  return {
    record: {
      ...withDateTexts(header),
      billDate: dateOnly(header.billDate),
      checker: header.auditBy,
      ...asLines(rows),
      ...(isInbound && {
        inQty_total: sum(lines, lines.some((line) => 'qty' in line) ? 'qty' : 'inQty'),
        payamount_total: sum(lines, 'payamount'),
      }),
    },
    plugin: asLineColumns(columns),
  }
}
