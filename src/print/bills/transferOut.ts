import { dateText } from '@/common'
import type { PrintColumn, PrintRecord, PrintRow } from '../template/columns'
import { numberTexts, type NumberRules } from './lineNumbers'
import { asLineColumns, asLines, dateOnly, withDateTexts } from './printRecord'
import { byProduct, sizeMatrix, sizesOf, sum, type SizedLine } from './sizeMatrix'

export interface PrintedBill<Line = SizedLine> {
  header: PrintRecord
  lines: Line[]
  totals: PrintRecord
  rules: NumberRules
}

/** Numeric sizes by their value, then the others in their original order: "28\3, 30\2, 均码\1". */
function sizeText(sizes: Record<string, number>) {
  const isNumber = (size: string) => /^\d+$/.test(size)
  const names = Object.keys(sizes)
  const sorted = [
    ...names.filter(isNumber).sort((one, other) => Number(one) - Number(other)),
    ...names.filter((name) => !isNumber(name)),
  ]
  return sorted.map((size) => `${size}\\${sizes[size]}`).join(', ')
}

function productSizes(lines: SizedLine[]): PrintRow[] {
  return byProduct(lines).map((productLines) => {
    const sizeQtyObj = sizesOf(productLines, 'outQty')
    const [{ productCode, productName, retailPrice }] = productLines
    return {
      productCode,
      productName,
      retailPrice,
      sizeQtyObj,
      sizeQtyStr: sizeText(sizeQtyObj),
      qty: sum(productLines, 'outQty'),
      outAmount: sum(productLines, 'outAmount'),
    }
  })
}

const productSizeColumns: PrintColumn[] = [
  { label: '商品代码', prop: 'productCode' },
  { label: '商品名称', prop: 'productName' },
  { label: '尺码/数量', prop: 'sizeQtyStr' },
  { label: '数量', prop: 'qty' },
  { label: '标准价', prop: 'retailPrice' },
  { label: '标准金额', prop: 'outAmount' },
]

/** The values of a transfer-out bill for its template. */
export function transferOutPrint({ header, lines, totals, rules }: PrintedBill) {
  const text = numberTexts(rules)
  const rows = lines.map((line) => ({
    ...line,
    productionDate: dateOnly(line.productionDate),
    expirationDate: dateOnly(line.expirationDate),
    outQty: text.qty(line.outQty),
    outAmount: text.amount(line.outAmount),
  }))
  const columns: PrintColumn[] = [
    { label: '条码', prop: 'barcode', isTotalText: true },
    { label: 'SKU', prop: 'skuCode' },
    { label: '商品编码', prop: 'productCode' },
    { label: '商品名称', prop: 'productName' },
    { label: '商品规格', prop: 'specValueName' },
    { label: '单位', prop: 'unitId_UnitName' },
    { label: '批次', prop: 'batchNo' },
    { label: '生产日期', prop: 'productionDate' },
    { label: '有效期至', prop: 'expirationDate' },
    { label: '调出数量', prop: 'outQty', hasTotal: true, totalNum: text.qty(totals.outQty) },
    { label: '零售价', prop: 'retailPrice' },
    { label: '调出金额', prop: 'outAmount', hasTotal: true, totalNum: text.amount(totals.outAmount) },
  ]
  const { sizeMatrixData, sizeMatrixDataColumn } = sizeMatrix(lines, 'outQty')
  return {
    record: {
      ...withDateTexts(header),
      ...Object.fromEntries(Object.entries(totals).map(([name, total]) => [`${name}_total`, total])),
      indate: dateOnly(header.indate),
      outdate: dateOnly(header.outdate),
      createdTime: header.createdTime ? dateText(header.createdTime as string, 'Y年n月j日') : '',
      totalCount: totals.outQty,
      ...asLines(rows),
      productSizeData: productSizes(lines),
      sizeMatrixData,
    },
    plugin: { ...asLineColumns(columns), productSizeDataColumn: productSizeColumns, sizeMatrixDataColumn },
  }
}
