import type { Translate } from '@/api'
import type { PrintColumn, PrintRow } from '../template/columns'
import { numberTexts } from './lineNumbers'
import { asLineColumns, asLines, dateOnly, withDateTexts } from './printRecord'
import type { PrintedBill } from './transferOut'

/** The values of an allocation request for its template. The texts are those of its page. */
export function allocationPrint({ header, lines, totals, rules }: PrintedBill<PrintRow>, t: Translate) {
  const text = numberTexts(rules)
  const rows = lines.map((line) => ({
    ...line,
    invQty: text.qty(line.invQty),
    qty: text.qty(line.qty),
    outQty: text.qty(line.outQty),
    retailPrice: text.price(line.retailPrice),
    retailAmount: text.amount(line.retailAmount),
    moveReasonName: line.moveReason || '',
  }))
  const columns: PrintColumn[] = [
    { label: t('BarCode', '条码'), prop: 'barcode', isTotalText: true },
    { label: t('SKU', 'SKU'), prop: 'skuCode' },
    { label: t('ProductCode', '商品编码'), prop: 'productCode' },
    { label: t('ProductName', '商品名称'), prop: 'productName' },
    { label: t('specification', '规格'), prop: 'spec' },
    { label: t('applyQty', '申请数量'), prop: 'qty', hasTotal: true, totalNum: text.qty(totals.qty) },
    { label: t('RetailPrice', '零售价'), prop: 'retailPrice' },
    {
      label: t('reqAmount', '申请金额'),
      prop: 'retailAmount',
      hasTotal: true,
      totalNum: text.amount(totals.retailAmount),
    },
  ]
  const dates = ['billDate', 'preOutDate', 'billDateStr', 'preOutDateStr'].map((name) => [name, dateOnly(header[name])])
  return {
    record: { ...withDateTexts(header), ...Object.fromEntries(dates), ...asLines(rows) },
    plugin: asLineColumns(columns),
  }
}
