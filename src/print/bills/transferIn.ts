import type { PrintColumn } from '../template/columns'
import { numberTexts } from './lineNumbers'
import { asLineColumns, asLines, dateOnly, withDateTexts } from './printRecord'
import { sizeMatrix } from './sizeMatrix'
import type { PrintedBill } from './transferOut'

/** The values of a transfer receipt for its template: what came in. */
export function transferInPrint({ header, lines, totals, rules }: PrintedBill) {
  const text = numberTexts(rules)
  const rows = lines.map((line) => ({
    ...line,
    retailPrice: text.price(line.retailPrice),
    outQty: text.qty(line.outQty),
    diffQty: text.qty(line.diffQty),
    inQty: text.qty(line.inQty),
    outAmount: text.amount(line.outAmount),
    inAmount: text.amount(line.inAmount),
  }))
  const columns: PrintColumn[] = [
    { label: '条码', prop: 'barcode', isTotalText: true },
    { label: 'SKU', prop: 'skuCode' },
    { label: '商品编码', prop: 'productCode' },
    { label: '商品名称', prop: 'productName' },
    { label: '规格', prop: 'specValueName' },
    { label: '调出批次', prop: 'batchNo' },
    { label: '调入批次', prop: 'inBatchNo' },
    { label: '调入数量', prop: 'inQty', hasTotal: true, totalNum: text.qty(totals.inQty) },
    { label: '零售价', prop: 'retailPrice' },
    { label: '调入金额', prop: 'inAmount', hasTotal: true, totalNum: text.amount(totals.inAmount) },
  ]
  const { sizeMatrixData, sizeMatrixDataColumn } = sizeMatrix(lines, 'inQty')
  return {
    record: {
      ...withDateTexts(header),
      indate: dateOnly(header.indate),
      inChecker: header.auditBy,
      ...asLines(rows),
      sizeMatrixData,
    },
    plugin: { ...asLineColumns(columns), sizeMatrixDataColumn },
  }
}
